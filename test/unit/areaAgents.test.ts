/*
 * Covers applying to become an area agent, from the rule that decides who qualifies to the request
 * that is sent. `qualify` is tested by itself with a table of terms and purchases. The other tests
 * open the application page against the demo shop, choose levels and areas as a member would, and
 * compare the verdict, the toasts and the logged requests. Several of them delay or withhold an
 * answer, because the verdict depends on data loaded separately for the chosen level.
 */
import { expect, it, vi } from 'vitest'
import type { AreaAgentInfo, AreaLevelTerms } from '@/addon/tq_area/api'
import { qualify } from '@/addon/tq_area/components/qualification'
import { useApplication } from '@/addon/tq_area/pages/useApplication'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const settled = (check: () => unknown) => vi.waitFor(check, { timeout: 2000, interval: 5 })

const level = (up_type: number, order_money: string, order_goods_id: number[] = []): AreaLevelTerms => ({ level_id: 1, level_name: '区级代理', up_type, order_money, order_goods_id })
const bought = (order_money?: string, order_goods_id?: number[]): AreaAgentInfo => ({ order_money, order_goods_id })

// The percentage is about the money alone, rounded and capped: 995 of 1000 is 99.5 and counts as
// 100, 994 gives 99, and 3400.50 stays at 100. A demand of 0.40 counts as none. With `up_type` 0
// either the money or the goods will do, with 1 both are needed. Goods count when all of the asked
// ones were bought, in any order and with others among them. Unknown terms or an unknown member
// never qualify, not even for a sum of zero.
it.each<[string, AreaLevelTerms | undefined, AreaAgentInfo | undefined, number, boolean]>([
  ['the sum, but for half a percent', level(1, '1000.00'), bought('995.00'), 100, true],
  ['one percent less', level(1, '1000.00'), bought('994.00'), 99, false],
  ['more than asked for', level(1, '1000.00'), bought('3400.50'), 100, true],
  ['no sum at all', level(1, '0.40'), bought(), 100, true],
  ['the goods, where one condition is enough', level(0, '1000.00', [3, 7]), bought('200.00', [7, 3, 9]), 20, true],
  ['the goods, where both count', level(1, '1000.00', [3, 7]), bought('200.00', [7, 3, 9]), 20, false],
  ['some of the goods', level(0, '1000.00', [3, 7]), bought('200.00', [3]), 20, false],
  ['the sum without the goods', level(1, '1000.00', [3]), bought('1000.00'), 100, false],
  ['what nobody knows of the level', undefined, bought('1000.00'), 0, false],
  ['what nobody knows of the member', level(0, '0.00'), undefined, 0, false],
])('a member who has bought %s', (_, terms, member, percent, satisfied) => {
  expect(qualify(terms, member)).toEqual({ percent, satisfied })
})

async function openApplication(...troubles: Parameters<typeof shop.trouble>) {
  useMemberStore().setToken('member-2-x')
  // Set before the page opens, so that its very first requests are affected as well.
  shop.trouble(...troubles)
  const opened = openPage(useApplication)
  opened.fire('onLoad', {})
  opened.fire('onShow')
  const application = opened.page
  await settled(() => expect(application.form.value).toBeDefined())
  // The empty slot skips the third level, which no test needs.
  const [district, city, , partner] = application.form.value!.levels
  const applied = () => shop.log('tq_area/apply')
  return { ...application, district: district!, city: city!, partner: partner!, applied }
}

const yuhang = { province: { id: 330000, name: '浙江省' }, city: { id: 330100, name: '杭州市' }, district: { id: 330110, name: '余杭区' } }

it('judges by the chosen level only, whichever answer comes last', async () => {
  // The answer for level 21, the district, is held back by 60 ms, so it arrives after that of the
  // city, which was chosen later. Waiting 120 ms makes sure that it has come and changed nothing.
  const { chooseLevel, verdict, district, city, form } = await openApplication({ path: 'tq_area/level/21', late: 60 })
  chooseLevel(district)
  chooseLevel(city)
  await new Promise(resolve => setTimeout(resolve, 120))
  expect(verdict.value.satisfied).toBe(false)
  chooseLevel(district)
  // Choosing the district again starts from nothing: no verdict until its terms have been read
  // anew.
  expect(verdict.value).toEqual({ percent: 0, satisfied: false })
  await settled(() => expect(verdict.value.satisfied).toBe(true))
  expect(form.entries.level_id).toBe(21)
})

it('reads what it needs to know again when the member applies', async () => {
  const { chooseLevel, takeArea, district, form, applied } = await openApplication({ path: 'tq_area/level/21', noAnswer: true })
  chooseLevel(district)
  takeArea(yuhang)
  form.entries.checked = true
  await form.submit()
  // Without the terms of the level nobody can say whether the member qualifies, so nothing is
  // sent. The second submit, with answers coming again, has to fetch them itself, as nothing is
  // chosen anew in between.
  expect(applied()).toEqual([])
  shop.trouble()
  await form.submit()
  expect(applied()).toHaveLength(1)
  expect(applied()[0]!.body).toEqual({ level_id: 21, level_area: 3, checked: true, province_id: 330000, city_id: 330100, district_id: 330110, apply_area: '浙江省-杭州市-余杭区' })
  expect(phone.asked('showModal').at(-1)).toMatchObject({ title: '申请结果', content: '提交成功请等待审核' })
})

// The checks run in a fixed order: qualification, then area, then agreement. Each step mends one
// thing, so the next message shows up.
it('sends nothing while something is missing, and says what', async () => {
  const { chooseLevel, takeArea, district, city, partner, depth, form, applied } = await openApplication()
  const { entries } = form
  const said = async () => {
    await form.submit()
    return phone.toasts().at(-1)
  }
  chooseLevel(city)
  expect(await said()).toBe('您未满足升级条件')
  chooseLevel(district)
  expect(await said()).toBe('请选择代理地区')
  takeArea(yuhang)
  expect(await said()).toBe('请阅读并同意代理协议')
  entries.checked = true
  chooseLevel(partner)
  expect(phone.toasts().at(-1)).toBe('该级别未配置代理区域，请联系管理员')
  // Changing the level drops the area, which belonged to the old one, but keeps the agreement.
  // This level has no area depth, so none can be picked for it.
  expect(entries).toMatchObject({ province_id: '', apply_area: '', checked: true })
  expect(depth.value).toBeUndefined()
  expect(await said()).toBe('您未满足升级条件')
  expect(applied()).toEqual([])
})
