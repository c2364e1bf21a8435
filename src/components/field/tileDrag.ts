import { getCurrentInstance, ref } from 'vue'
import { vibrate } from '@/platform/vibration'

/** px: less is a slip of the finger. */
const SLIP = 8

interface TouchPoint { clientX: number; clientY: number }

/** Lets a component's tiles be dragged, each to the place of another; `swap` hears which two change places. */
export function useTileDrag(tiles: string, swap: (one: number, other: number) => void) {
  const self = getCurrentInstance()!.proxy!
  /** The tile under the finger and how far it was dragged, in px. */
  const dragged = ref<{ place: number; x: number; y: number }>()
  let touched: { place: number; from: TouchPoint } | undefined
  let boxes: UniApp.NodeInfo[] = []

  function start(place: number, { touches: [from] }: { touches: TouchPoint[] }) {
    touched = { place, from }
    vibrate('light')
    uni.createSelectorQuery().in(self).selectAll(tiles).boundingClientRect((found) => { boxes = found as UniApp.NodeInfo[] }).exec()
  }

  function move({ touches: [{ clientX, clientY }] }: { touches: TouchPoint[] }) {
    if (!touched) return
    const { place, from } = touched
    const [x, y] = [clientX - from.clientX, clientY - from.clientY]
    if (!dragged.value) {
      if (Math.hypot(x, y) <= SLIP) return
      vibrate('medium')
    }
    dragged.value = { place, x, y }
  }

  /** The other tile is the one that the dragged one's middle lies on. */
  function end() {
    if (dragged.value) {
      const { place, x, y } = dragged.value
      const { left = 0, top = 0, width = 0, height = 0 } = boxes[place] ?? {}
      const [middle, centre] = [left + width / 2 + x, top + height / 2 + y]
      const other = boxes.findIndex(box => middle >= box.left! && middle < box.right! && centre >= box.top! && centre < box.bottom!)
      if (other >= 0 && other !== place) {
        swap(place, other)
        vibrate('medium')
      }
      vibrate('light')
    }
    touched = dragged.value = undefined
  }

  return { dragged, start, move, end }
}
