import { afterEach, describe, expect, it, vi } from 'vitest'
import { seckill } from '@/addon/seckill/activity'
import { getSlotGoods, type SeckillSku } from '@/addon/seckill/api'
import { readSlot, readSlots, slotStages, slotToShow } from '@/addon/seckill/slots'
import type { Goods, Purpose } from '@/kits/activity/activity'
import { shareGone } from '@/kits/activity/offer'
import { stageAt } from '@/kits/activity/stages'
import { useSkuChoice } from '@/kits/sku/choice'
import { onNewDay } from '@/hooks/onNewDay'
import { usePagedRows } from '@/hooks/usePagedRows'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

afterEach(() => { vi.useRealTimers() })

/** The shop's clock is eight hours ahead of UTC. */
const at = (clock: string, day = 10) => new Date(`2026-05-${day}T${clock}+08:00`).getTime()
const hours = (start: number, end: number, status: number) =>
  ({ id: 1, name: '', start_time: start * 3600, end_time: end * 3600, start_time_format: '', end_time_format: '', status })

describe('a slot goes on from the state that the server gave', () => {
  it.each([
    ['to come, then on, then over', '09:59:50', hours(10, 12, 1), [['09:59:59', 'soon'], ['10:00:00', 'on'], ['12:00:00', 'over']]],
    ['on until its end', '11:00:00', hours(10, 12, 2), [['11:59:59', 'on'], ['12:00:00', 'over']]],
    ['over, whatever its times say', '11:00:00', hours(10, 12, 0), [['11:00:00', 'over']]],
    ['an answer that comes a moment late', '10:00:01', hours(10, 12, 1), [['10:00:01', 'on']]],
    ['the whole day', '01:00:00', hours(0, 24, 2), [['23:59:59', 'on']]],
    ['begun before midnight', '00:30:00', hours(23, 1, 2), [['00:59:59', 'on'], ['01:00:00', 'over']]],
  ] as const)('%s', (_, read, slot, expected) => {
    vi.useFakeTimers({ now: at(read) })
    const stages = slotStages(readSlot(slot))
    expect(expected.map(([clock]) => [clock, stageAt(stages, at(clock))?.state])).toEqual(expected)
  })

  it('beyond midnight', () => {
    vi.useFakeTimers({ now: at('23:50:00') })
    const [tonight, tomorrow] = [hours(20, 24, 2), hours(0, 2, 1)].map(slot => slotStages(readSlot(slot)))
    expect([stageAt(tonight!, at('00:00:00', 11))?.state, stageAt(tomorrow!, at('23:59:59'))?.state, stageAt(tomorrow!, at('00:00:00', 11))?.state]).toEqual(['over', 'soon', 'on'])
  })
})

it.each<[what: string, slots: [start: number, end: number, status: number][], asked: string | undefined, shown: number | undefined]>([
  ['the latest of those that are on', [[9, 12, 2], [8, 12, 2], [12, 14, 1]], undefined, 9],
  ['the next one', [[14, 16, 1], [12, 14, 1], [6, 8, 0]], undefined, 12],
  ['the first of a day that is over', [[8, 9, 0], [6, 8, 0]], undefined, 6],
  ['the one that was asked for', [[9, 12, 2], [6, 8, 0]], '6', 6],
  ['what there is in place of one that there isn\'t', [[6, 8, 0], [9, 12, 2]], '7', 9],
  ['yesterday\'s before today\'s', [[22, 24, 0], [6, 8, 0]], undefined, 22],
  ['nothing on a day without any', [], undefined, undefined],
])('of the slots people see %s', (_, slots, asked, shown) => {
  vi.useFakeTimers({ now: at('10:30:00') })
  const day = readSlots(slots.map(([start, end, status]) => ({ ...hours(start, end, status), id: start })))
  expect(slotToShow(day, asked)?.id).toBe(shown)
})

it.each([[30, 100, '30.00'], ['2', '3', '66.67'], [120, 100, '100.00'], [undefined, undefined, '0.00'], [0, 0, '0.00'], [5, 0, '100.00']])('%s of %s pieces are %s%%', (sold, all, share) => {
  expect(shareGone(sold, all)).toBe(share)
})

const GOODS = 'addon/seckill/pages/goods/detail'

it.each<[what: string, sku: Partial<SeckillSku>, type: Purpose['type'], most: number, notes: number]>([
  ['what is left of the member\'s own', { once_num: 2, sum_num: '5', member_order_num: 4 }, 'buy_now', 1, 2],
  ['one order', { once_num: '2', sum_num: 0 }, 'buy_now', 2, 1],
  ['the stock', { once_num: 50 }, 'buy_now', 10, 1],
  ['their own alone', { sum_num: 3 }, 'buy_now', 3, 1],
  ['nothing, once they have had theirs', { sum_num: 3, member_order_num: 3 }, 'buy_now', 0, 1],
  ['the stock, at the regular price', { once_num: 2, sum_num: 5 }, 'buy_now_single', 10, 0],
])('a member can take %s', (_, sku, type, most, notes) => {
  const defaultSku = { sku_id: 1, price: 100, seckill_show_price: 50, seckill_price: 50, seckill_stock: '10', is_join: 1, ...sku }
  const { max, shown } = useSkuChoice(() => seckill.offer({ skuList: [defaultSku], defaultSku } as Goods, { type }))
  expect([max.value, shown.value?.notes?.length ?? 0, shown.value?.price]).toEqual([most, notes, type === 'buy_now' ? 50 : 100])
})

async function openGoods(query = { seckill_id: '1', time_id: '2' }) {
  uni.navigateTo({ url: `/${GOODS}?seckill_id=${query.seckill_id}&time_id=${query.time_id}` })
  const opened = openPage(() => {
    const loader = seckill.useLoader()
    loader.onLoad()
    loader.onShow()
    return loader
  })
  opened.fire('onLoad', query)
  opened.fire('onShow')
  await vi.waitFor(() => expect(opened.page.getShare()).toBeDefined())
  return opened.page
}

it('the goods doesn\'t wait for the texts of its share, and takes them when they come', async () => {
  shop.trouble({ path: 'seckill/config', late: 300 })
  const loader = await openGoods()
  expect(loader.getShare()).toMatchObject({ title: '云朵深睡窝 可拆洗', desc: undefined })
  await vi.waitFor(() => expect(loader.getShare()).toMatchObject({ title: '云朵深睡窝 可拆洗 限时秒杀', desc: '云朵深睡窝 可拆洗，抢完恢复原价' }))
})

it('a link outlives its slot: the goods is on sale in the next one', async () => {
  const { goods } = await openGoods({ seckill_id: '8', time_id: '1' })
  const { stages, page } = seckill.view(goods.value as Goods)
  expect([stageAt(stages)?.state, String(page.param?.time_id)]).toEqual(['on', '2'])
})

it('a goods that has no next slot stays, to be seen as over', async () => {
  const detail = { path: 'seckill/goods/detail' }
  shop.trouble({ ...detail, done: true, times: 1 }, { ...detail, data: [] })
  const { goods } = await openGoods({ seckill_id: '8', time_id: '1' })
  expect(stageAt(seckill.view(goods.value as Goods).stages)?.state).toBe('over')
})

it('a list goes on after a row that can\'t be drawn', async () => {
  const rows = Array.from({ length: 10 }, (_, place) => ({ seckill_id: place + 1, ...(place && { defaultSku: { sku_id: place } }) }))
  shop.trouble({ path: 'seckill/timeGoods/2', data: { data: rows } })
  const { page } = openPage(() => usePagedRows(query => getSlotGoods(2, query), { open: true, id: ({ defaultSku }) => defaultSku?.sku_id ?? null }))
  await vi.waitFor(() => expect([page.rows.value.length, page.list.foot]).toEqual([9, 'more']))
})

it('a goods is on sale only while its sale runs, and without its SKUs it is shown as sold out', async () => {
  const goods = (await openGoods()).goods.value
  const stateIn = (status: unknown) => stageAt(seckill.view({ ...goods, seckill: { status } } as Goods).stages)?.state
  expect(['1', 0, 2, 3, -1].map(stateIn)).toEqual(['on', 'closed', 'over', 'over', 'over'])
  expect(seckill.view({ ...goods, skuList: [], defaultSku: undefined } as Goods)).toMatchObject({ name: '云朵深睡窝 可拆洗', soldOut: true, price: undefined })
})

it('a page that stays open, or comes up again, learns of each new day once', async () => {
  vi.useFakeTimers({ now: at('23:59:00') })
  let days = 0
  const { fire } = openPage(() => onNewDay(() => days++))
  fire('onShow')
  expect(days).toBe(0)
  await vi.advanceTimersByTimeAsync(61_000)
  expect(days).toBe(1)
  fire('onHide')
  await vi.advanceTimersByTimeAsync(50 * 3_600_000)
  expect(days).toBe(1)
  fire('onShow')
  await vi.advanceTimersByTimeAsync(1000)
  expect(days).toBe(2)
})

describe('a purchase', () => {
  const buy = async () => seckill.buy((await openGoods()).goods.value as Goods, { sku: { id: 1802, spec: '', price: 0, stock: 1 }, num: 2 }, { type: 'buy_now' })
  const route = () => phone.pages.at(-1)?.route

  it('goes to the checkout with what was chosen', async () => {
    expect([await buy(), route()]).toEqual([true, 'addon/seckill/pages/order/payment'])
    expect(phone.storage.get('seckill0rderCreateData')).toEqual({ sku_id: 1802, num: 2, seckill_id: 1, time_id: 2, is_seckill: 1 })
  })

  it('that is refused stays where it is', async () => {
    shop.trouble({ path: 'seckill/goods/check', code: 0, msg: '手慢了' })
    expect([await buy(), route(), phone.toasts()]).toEqual([false, GOODS, ['手慢了']])
  })

  it('leads nobody to the checkout who has left the page meanwhile', async () => {
    shop.trouble({ path: 'seckill/goods/check', late: 50 })
    const answer = buy()
    await vi.waitFor(() => expect(shop.log('seckill/goods/check')).toHaveLength(1))
    uni.navigateBack()
    await answer
    expect([route(), phone.storage.get('seckill0rderCreateData')]).toEqual(['app/pages/index/index', undefined])
  })
})
