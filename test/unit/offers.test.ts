/*
 * Checks two helpers for lists of goods: a short-lived glimpse of an offer that a goods page can
 * show before its own data is there, and rows that depend on a chosen tab. For the rows, tabs are
 * loaded first, then the rows of the one chosen. The tests control when replies arrive and what
 * the clock says, to catch stale rows and tabs that have run out.
 */
import { expect, it, vi } from 'vitest'
import { glimpseOf, keepGlimpse } from '@/diy/goods/glimpse'
import { useTabbedRows } from '@/hooks/useTabbedRows'
import { openPage } from './support/framework'

/**
 * A timer runs after the promise callbacks already waiting, so replies that are ready have been
 * dealt with by then.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))

it('a goods page shows ahead what was seen of this goods at this price, and nothing else', () => {
  const offer = { name: '猫罐头', price: 39.9 }
  keepGlimpse({ sku_id: 501, type: 'newcomer_discount' }, offer)
  // Load options are texts.
  expect(glimpseOf({ sku_id: '501', type: 'newcomer_discount' })).toBe(offer)
  expect(glimpseOf({ sku_id: '501' })).toBeUndefined()
  expect(glimpseOf({ sku_id: '502', type: 'newcomer_discount' })).toBeUndefined()
  expect(glimpseOf({ goods_id: '5' })).toBeUndefined()
  expect(glimpseOf()).toBeUndefined()
})

// Each tab's reply waits in answers until the test releases it. The failed tabs leave the list in
// "failed", and more() loads them again, starting at tab 2. The member turns to tab 1 and its rows
// arrive; those of tab 2 come afterwards and must not replace them.
it('rows under tabs: a failure of the tabs is the list\'s, and what comes late for another tab is dropped', async () => {
  const loadTabs = vi.fn(async () => [{ value: 1 }, { value: 2 }])
  loadTabs.mockRejectedValueOnce(new Error('offline'))
  const answers: Record<number, () => void> = {}
  const { page } = openPage(() => useTabbedRows(loadTabs, ({ value }) => new Promise<{ rows: string[] }>((resolve) => {
    answers[value] = () => resolve({ rows: [`of ${value}`] })
  }), { open: true, id: row => row, start: tabs => tabs[1] }))
  await settle()
  expect([page.list.state, page.tabs.value]).toEqual(['failed', undefined])

  page.list.more()
  await settle()
  expect(page.tab.value).toBe(2)
  page.tab.value = 1
  await settle()
  answers[1]!()
  await settle()
  answers[2]!()
  await settle()
  expect([page.rows.value, page.chosen.value]).toEqual([['of 1'], { value: 1 }])
  expect(loadTabs).toHaveBeenCalledTimes(2)
})

it('tabs that hold for some time only are read again after a while; the member stays where they have turned to', async () => {
  // The date alone is faked. Timers stay real, or settle() would never return.
  vi.useFakeTimers({ toFake: ['Date'] })
  let day = [1, 2, 3]
  const { page, fire } = openPage(() => useTabbedRows(async () => day.map(value => ({ value })), async ({ value }) => ({ rows: [`of ${value}`] }), { open: true, id: row => row }))
  await settle()
  async function comeBack(tabs: number[]) {
    fire('onHide')
    day = tabs
    vi.setSystemTime(Date.now() + 3_600_000)
    fire('onShow')
    await settle()
    return [page.tab.value, page.rows.value]
  }
  // Tab 1 is gone, so the first one left is taken. Later tab 3 is still there and stays chosen
  // although 2 comes before it; once 3 has gone too, the choice falls to 4.
  expect(await comeBack([2, 3])).toEqual([2, ['of 2']])
  page.tab.value = 3
  await settle()
  expect(await comeBack([2, 3, 4])).toEqual([3, ['of 3']])
  expect(await comeBack([4, 5])).toEqual([4, ['of 4']])
  vi.useRealTimers()
})
