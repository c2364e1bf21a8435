/*
 * Two overlays on one page check that a press of the back key shuts just the topmost open sheet,
 * that a busy sheet swallows the press without closing, and that a press with nothing open is left
 * to the page.
 */
import { nextTick, ref } from 'vue'
import { expect, it } from 'vitest'
import { isCovered, useOverlay } from '@/hooks/useOverlay'
import { openPage } from './support/framework'

it('the back key closes one sheet at a time, the topmost first, and then leaves the page', async () => {
  const [below, above, busy] = [ref(false), ref(false), ref(false)]
  const { fire, close } = openPage(() => {
    // Which one asks first for the key says nothing about which one lies on top.
    useOverlay(above, () => busy.value, () => {})
    useOverlay(below, () => false, () => {})
  })
  const press = async () => {
    const keeps = fire('onBackPress', { from: 'backbutton' }).includes(true)
    await nextTick()
    return [keeps, below.value, above.value]
  }
  below.value = true
  await nextTick()
  // The tick before this line makes above the later one to open, hence the topmost, although it
  // was registered first.
  above.value = busy.value = true
  await nextTick()
  expect(await press()).toEqual([true, true, true])
  busy.value = false
  expect(await press()).toEqual([true, true, false])
  expect(await press()).toEqual([true, false, false])
  expect(isCovered.value).toBe(false)
  expect(await press()).toEqual([false, false, false])
  close()
})
