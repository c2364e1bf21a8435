import { type Component, defineComponent, h, shallowRef } from 'vue'
import { translate } from '@/locale'
import { singleFlight } from '@/utils/async'
import { showToast } from '@/utils/toast'

type Methods = Record<string, (...args: unknown[]) => unknown>

let parts = 0

/** A part of a page whose code comes once the rest is drawn. What is asked of it meanwhile waits for it. */
export const latePart = (load: () => Promise<{ default: Component }>) => {
  const flight = `part ${++parts}`
  const Part = shallowRef<Component>()
  const come = () => singleFlight(flight, async () => { Part.value ??= (await load()).default })

  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots, expose }) {
      let drawn = (_: Methods) => {}
      const methods = new Promise<Methods>((resolve) => { drawn = resolve })
      const fail = () => showToast(translate('requestFail'))

      const ask = (name: string) => async (...args: unknown[]) => {
        try {
          await come()
        } catch {
          return fail()
        }
        return (await methods)[name]!(...args)
      }
      const isMethod = (name: string | symbol): name is string => typeof name === 'string' && !/^(\$|__|then$)/.test(name)
      expose(new Proxy({}, {
        has: (_, name) => isMethod(name),
        get: (_, name) => (isMethod(name) ? ask(name) : undefined),
      }))

      return () => {
        // As functions of its own: the framework would take those of the page for settled, and change only half of them later.
        const filled = Object.fromEntries(Object.entries(slots).map(([name, fill]) => [name, (...values: unknown[]) => fill!(...values)]))
        if (Part.value) return h(Part.value, { ...attrs, ref: part => part && drawn(part as never) }, filled)
        // Whoever opens a sheet that didn't come asks for it again.
        come().catch(() => attrs.modelValue && fail())
      }
    },
  })
}
