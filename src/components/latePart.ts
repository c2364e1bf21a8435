import { type Component, defineComponent, h, shallowRef } from 'vue'
import { translate } from '@/locale'
import { showToast } from '@/utils/toast'

type Methods = Record<string, (...args: unknown[]) => unknown>

const RETRY_MS = 2000

/** A part of a page whose code comes once the rest is drawn. What is asked of it meanwhile waits for it, also while the line is down. */
export function latePart(load: () => Promise<{ default: Component }>) {
  const Part = shallowRef<Component>()
  let isWanted = false
  let isComing = false

  async function come() {
    if (isComing) return
    isComing = true
    try {
      Part.value = (await load()).default
    } catch {
      if (isWanted) showToast(translate('requestFail'))
      setTimeout(come, RETRY_MS)
    }
    isComing = false
  }

  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots, expose }) {
      let drawn = (_: Methods) => {}
      const methods = new Promise<Methods>((resolve) => { drawn = resolve })
      const isMethod = (name: string | symbol): name is string => typeof name === 'string' && !/^(\$|__|then$)/.test(name)
      expose(new Proxy({}, {
        has: (_, name) => isMethod(name),
        get: (_, name) => (isMethod(name)
          ? async (...args: unknown[]) => {
            isWanted = true
            return (await methods)[name]!(...args)
          }
          : undefined),
      }))

      if (!Part.value) void come()
      return () => {
        if (!Part.value) {
          isWanted ||= !!attrs.modelValue
          return
        }
        // As functions of its own: the framework would take those of the page for settled, and later change only half of what they draw.
        const filled = Object.fromEntries(Object.entries(slots).map(([name, fill]) => [name, (...values: unknown[]) => fill!(...values)]))
        return h(Part.value, { ...attrs, ref: (part: unknown) => part && drawn(part as Methods) }, filled)
      }
    },
  })
}
