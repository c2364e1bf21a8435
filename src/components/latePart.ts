import { type Component, defineComponent, h, ref, shallowRef } from 'vue'
import { countOverlay } from '@/hooks/useOverlay'
import { translate } from '@/locale'
import { showToast } from '@/utils/toast'

type Load = () => Promise<{ default: Component }>
type Method = (...args: unknown[]) => unknown
type Exposed = Record<string, unknown>

/** So long a sheet keeps out of the way of the page that is being drawn, unless somebody asks for it. */
const SHEET_MS = 1000
const RETRY_MS = 2000

/** A part of a page whose code comes when the part is to be seen. */
export const latePart = (load: Load) => late(load, 0)

/** A sheet whose code comes once the page is drawn. What is asked of it meanwhile waits for it, also while the line is down. */
export const lateSheet = (load: Load) => late(load, SHEET_MS)

function late(load: Load, wait: number) {
  const Part = shallowRef<Component>()
  let isWanted = false
  let isComing = false

  async function come() {
    if (isComing || Part.value) return
    isComing = true
    try {
      Part.value = (await load()).default
    } catch {
      if (isWanted) showToast(translate('requestFail'))
      isWanted = false
      setTimeout(come, RETRY_MS)
    }
    isComing = false
  }
  function want() {
    isWanted = true
    void come()
  }

  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots, expose }) {
      /** It counts as open from the tap on, but the way back stays free until it shows. */
      const isOpening = ref(false)
      countOverlay(isOpening)
      const drawn = shallowRef<Exposed>()
      let arrive = (_: Exposed) => {}
      const arrival = new Promise<Exposed>((resolve) => { arrive = resolve })
      const isExposed = (name: string | symbol): name is string => typeof name === 'string' && !/^(\$|__|then$)/.test(name)
      expose(new Proxy({}, {
        has: (_, name) => isExposed(name),
        get(_, name) {
          if (!isExposed(name)) return
          // What it tells about itself isn't there before it.
          if (!/^(open|load)/.test(name)) return drawn.value?.[name]
          return async (...args: unknown[]) => {
            // What the page prepares by itself can wait.
            if (name.startsWith('open')) {
              isOpening.value = true
              want()
            }
            const part = await arrival
            isOpening.value = false
            return (part[name] as Method)(...args)
          }
        },
      }))

      function keep(part: unknown) {
        if (!part) return
        drawn.value = part as Exposed
        arrive(part as Exposed)
      }

      setTimeout(come, wait)
      return () => {
        if (!Part.value) {
          if (attrs.modelValue || attrs.visible || attrs.open) want()
          return
        }
        return h(Part.value, { ...attrs, ref: keep }, slots)
      }
    },
  })
}
