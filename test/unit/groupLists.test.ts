/*
 * Checks the wording of the group buying lists without a page or a request. A card is worked out
 * from the activity, its group if there is one, and whether the time is up; a price tag tells what
 * a group saves against the original price.
 */
import { expect, it } from 'vitest'
import type { PintuanItem } from '@/addon/pintuan/api'
import { joinCard } from '@/addon/pintuan/joinNow'
import { offerOf } from '@/addon/pintuan/offers'

const goods = { title: '云朵深睡窝', show_price: '95.20', original_price: '119.00' }
const group = { id: 7, current_num: '1' }
const item: PintuanItem = { id: 3, status: 'process', goods, target_num: 3, process_group: group }

/**
 * Without a group to join, the card leads to the activity alone; otherwise group_id and channel
 * are added.
 */
const alone = { pintuan_id: 3 }
const joining = { ...alone, group_id: 7, channel: 'index' }

// One place left means target minus current is 1, as in 3 - 2. A group's own target goes before
// that of the activity: 5 - 2 leaves 3 places, so the third row keeps the usual words. Rows
// without a param expect a card that leads nowhere.
it.each<[what: string, given: Partial<PintuanItem>, over: boolean, state: string, action: string, param?: object]>([
  ['places left', {}, false, '即将结束', '参与拼团', joining],
  ['one place left', { process_group: { id: 7, current_num: '2' } }, false, '即将结束', '一键拼成', joining],
  ['more places left, in a group that is larger than the smallest', { process_group: { id: 7, current_num: 2, target_num: 5 } }, false, '即将结束', '参与拼团', joining],
  ['one place left in the member\'s own group', { process_group: { id: 7, current_num: 2 }, is_join: '1' }, false, '即将结束', '查看', joining],
  ['a group that ran out of time', {}, true, '已结束', '拼团结束'],
  ['no group', { process_group: undefined }, false, '进行中', '我要开团', alone],
  ['an activity to come', { status: 'wait', process_group: null }, false, '未开始', '原价购买', alone],
  ['an activity to come with a group that is over', { status: 'wait' }, true, '未开始', '拼团结束'],
  ['an activity that is over', { status: 'end', process_group: null }, false, '', '', alone],
])('a card tells of %s', (_, given, over, state, action, param) => {
  expect(joinCard({ ...item, ...given }, over, '一键拼成')).toEqual({ state, action, param })
})

// Floating point makes 0.3 - 0.1 come out just below 0.2, so the difference has to be rounded
// before it is shown. No saving, or no original price, gives no tag.
it.each([
  ['95.20', '119.00', '已省23.8元'],
  [200, 500, '已省300元'],
  [0.1, 0.3, '已省0.2元'],
  [20, 20, undefined],
  [20, undefined, undefined],
])('a group at %s in place of %s: %s', (show_price, original_price, saved) => {
  expect(offerOf({ ...item, goods: { ...goods, show_price, original_price } }).priceTag).toBe(saved)
})
