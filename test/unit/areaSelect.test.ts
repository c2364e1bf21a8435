/*
 * Runs the area picker as a page would, against the shop of the test support, and compares what it
 * reports with what it shows. Areas are tapped by name in the list of the current level, so a test
 * has to walk down from province to city to district or set the level itself. Each report is kept
 * as one line of text, which lets a test check the number, order and origin of reports together.
 * Waiting is done by polling, or by a fixed pause where the point is that nothing happens.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import type { Area } from '@/api/site'
import { useAreaSelect, type AreaChoice, type AreaSelection } from '@/hooks/useAreaSelect'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

/**
 * Tries the check again every 5 ms until it stops throwing, for loads that a test holds no promise
 * of.
 */
const settled = (check: () => unknown) => vi.waitFor(check, { timeout: 2000, interval: 5 })

/** The picker as a page holds it, with what it reported: names, and whether the member chose. */
function openPicker(start = 0, choice?: AreaChoice) {
  const areaId = ref(start)
  const reports: string[] = []
  // A level without an area joins as an empty string, while a missing district becomes a dash. A
  // choice of just a province therefore reads "member 浙江省  -", with two spaces.
  const write = ({ province, city, district }: AreaSelection, byMember: boolean) =>
    void reports.push([byMember ? 'member' : 'page', province?.name, city?.name, district?.name ?? '-'].join(' '))
  // The id goes in as a getter, so a later change of areaId reaches the picker that is already
  // open.
  const { page } = openPage(() => useAreaSelect(() => areaId.value, write, choice))
  const find = (name: string): Area => {
    // Looks in the list of the current level alone. A tap out of order fails here with the name
    // instead of picking undefined.
    const area = page.lists[page.level.value].find(row => row.name === name)
    if (!area) throw new Error(`${name} is not in the list of the ${page.level.value}`)
    return area
  }
  return { picker: page, areaId, reports, tap: (name: string) => page.pick(find(name)) }
}

async function idOf(province: string, city: string, district?: string) {
  const { reports, picker, tap } = openPicker()
  await settled(() => expect(picker.lists.province).not.toHaveLength(0))
  await tap(province)
  await tap(city)
  if (district) await tap(district)
  // One report for the whole walk: the taps on the way down must not report.
  expect(reports).toHaveLength(1)
  // The district decides where there is one; a city without districts gives its own id.
  return (picker.selection.district ?? picker.selection.city)!.id
}

it('begins with a given area, reports it once and opens at its last level', async () => {
  for (const [names, level] of [
    [['浙江省', '杭州市', '余杭区'], 'district'],
    [['广东省', '东莞市'], 'city'],
  ] as const) {
    const [province, city, district] = names
    const { picker, reports } = openPicker(await idOf(province, city, district))
    await settled(() => expect(picker.level.value).toBe(level))
    expect(reports).toEqual([`page ${province} ${city} ${district ?? '-'}`])
    // Opening the picker on an area that was reported already must not report it a second time.
    picker.open()
    expect(picker.lists[picker.level.value]).not.toHaveLength(0)
    expect(reports).toHaveLength(1)
  }
})

it('is done with a district, or with a city that has none, and forgets what lies in another province', async () => {
  const { picker, reports, tap } = openPicker()
  await settled(() => expect(picker.lists.province).not.toHaveLength(0))
  expect(reports).toEqual([])
  picker.open()
  await tap('浙江省')
  await tap('杭州市')
  await tap('西湖区')
  expect(picker.shown.value).toBe(false)

  picker.open()
  // Tapping the district that is chosen already counts as a choice too, hence the two equal
  // reports at the end.
  await tap('西湖区')
  // Goes back by hand, since tap finds a province only while the province list is the current one.
  picker.level.value = 'province'
  await tap('广东省')
  expect(picker.selection).toMatchObject({ city: null, district: null })
  expect(picker.lists.district).toEqual([])
  await tap('东莞市')
  expect(reports).toEqual(['member 浙江省 杭州市 西湖区', 'member 浙江省 杭州市 西湖区', 'member 广东省 东莞市 -'])
})

it.each([
  ['province', ['浙江省'], 'member 浙江省  -'],
  ['city', ['浙江省', '杭州市'], 'member 浙江省 杭州市 -'],
  ['district', ['广东省', '东莞市', '广州市', '天河区'], 'member 广东省 广州市 天河区'],
] as const)('goes as deep as a %s where that is asked for, and begins anew each time', async (depth, taps, report) => {
  const { picker, reports, tap } = openPicker(0, { depth, anew: true })
  await settled(() => expect(picker.lists.province).not.toHaveLength(0))
  picker.open()
  for (const name of taps) await tap(name)
  expect(reports).toEqual([report])
  // With depth district, 东莞市 can't end the choice. It brings the toast and leaves the city list
  // open, so the next tap can find 广州市.
  expect(phone.toasts()).toEqual(depth === 'district' ? ['东莞市没有下级地区，请选择其他地区'] : [])
  picker.open()
  expect(picker.selection).toEqual({ province: null, city: null, district: null })
  expect(picker.level.value).toBe('province')
})

it('drops the cities of a province that was left meanwhile, and stays as it was when they do not come', async () => {
  const { picker, tap } = openPicker()
  await settled(() => expect(picker.lists.province).not.toHaveLength(0))
  // Holds back one answer only, so the cities of 江苏省 overtake those of 浙江省.
  shop.trouble({ path: 'area/list_by_pid/*', late: 80, times: 1 })
  const late = tap('浙江省')
  await tap('江苏省')
  await late
  expect(picker.selection.province?.name).toBe('江苏省')
  expect(picker.lists.city.map(({ name }) => name)).toContain('苏州市')

  shop.trouble({ path: 'area/list_by_pid/*', noAnswer: true })
  picker.level.value = 'province'
  await tap('浙江省')
  expect(picker.selection.province?.name).toBe('江苏省')
})

it('keeps quiet about the first area when the page got another one before the answer', async () => {
  const [first, second] = [await idOf('浙江省', '杭州市', '余杭区'), await idOf('江苏省', '苏州市', '昆山市')]
  shop.trouble({ path: 'area/code/*', late: 30 })
  const { areaId, reports } = openPicker(first)
  areaId.value = second
  // Outlasts the 30 ms delay. Before the answers are in, an empty list of reports would prove
  // nothing.
  await new Promise(resolve => setTimeout(resolve, 80))
  expect(reports).toEqual([])
})

it('shows the area that the page got from the map meanwhile, without reporting it again', async () => {
  const [first, second] = [await idOf('浙江省', '杭州市', '余杭区'), await idOf('江苏省', '苏州市', '昆山市')]
  const { picker, areaId, reports } = openPicker(first)
  await settled(() => expect(picker.level.value).toBe('district'))
  // Unlike the test above, the first area has been reported by now, so the count has to stay at
  // one.
  areaId.value = second
  picker.open()
  await settled(() => expect(picker.lists.district.map(({ name }) => name)).toContain('昆山市'))
  expect(picker.selection.district?.name).toBe('昆山市')
  expect(reports).toHaveLength(1)
})
