/*
 * Checks the small functions behind the map, profile, level and referrer pages. Most are plain
 * conversions, tested by tables of input and expected text or numbers. The last test goes through
 * the member store and the shop, because a profile change has to wait for the server and must
 * still belong to the same member when the answer comes.
 */
import { expect, it } from 'vitest'
import { mapAddress, pointOf } from '@/app/pages/map/mapPoint'
import { changeProfile } from '@/app/pages/member/profile'
import { standingOf } from '@/app/pages/member/standing'
import { referrerText } from '@/app/pages/setting/settings'
import { useMemberStore } from '@/stores/member'
import { shop } from './support/phone'

// A point needs both coordinates; with one missing the region is used. Signs such as & and # are
// encoded, or a value could add parameters of its own or cut the address short.
it.each([
  [{ lat: '30.2', lng: '120.1', region_id: '5' }, 'latng=30.2,120.1'],
  [{ lat: '30.2', region_id: '5' }, 'region_id=5'],
  [{ region_id: '5&key=x#' }, 'region_id=5%26key%3Dx%23'],
  [{ lat: '1&key=x#', lng: '2' }, 'latng=1%26key%3Dx%23,2'],
])('the map of %j begins with %s', (query, start) => {
  expect(mapAddress('https://shop.test', 'k', query, 7)).toBe(`https://shop.test/tianmap/index.html?key=k&${start}&t=7`)
})

it.each([
  [{ lat: 30.2, lng: 120.1 }, '30.2,120.1'],
  [{ latitude: '30.2', longitude: '120.1' }, '30.2,120.1'],
  [{ lat: 30.2 }, ''],
  [undefined, ''],
])('the point of %j is "%s"', (data, point) => {
  expect(pointOf({ type: 'tianmap:select', data })).toBe(point)
})

it.each([
  [{ is_bind: true, referrer_mobile: '138****6207', referrer_referral_code: 'LYS01' }, '138****6207(LYS01)'],
  [{ is_bind: true, referrer_mobile: '138****6207' }, '138****6207'],
  [{ is_bind: true, referrer_mobile: '', referrer_referral_code: 'LYS03' }, 'LYS03'],
  [{ is_bind: 0, referrer_mobile: '138****6207' }, ''],
])('a referrer %j shows as "%s"', (record, text) => {
  expect(referrerText(record)).toBe(text)
})

// The levels come unsorted and with numbers as text. A granted level counts even where growth is
// too low for it: growth 0 at level 2 leaves 5000 - 0 = 5000 to the next. Growth 1200 lies between
// 1000 and 5000, so 3800 are missing.
it.each([
  ['by the level that was granted', { member_level: '2', growth: '0' }, '银榆', '金榆', 5000],
  ['by their growth', { growth: 1200 }, '银榆', '金榆', 3800],
  ['nowhere, where the server says nothing', {}, undefined, undefined, undefined],
])('a member stands %s', (_, member, own, next, missing) => {
  const levels = [{ level_id: '3', level_name: '金榆', growth: '5000' }, { level_id: '1', level_name: '普通', growth: '0' }, { level_id: '2', level_name: '银榆', growth: '1000' }]
  const standing = standingOf(levels, member)
  expect([standing.own?.level_name, standing.next?.level_name, standing.missing]).toEqual([own, next, missing])
})

// The shop refuses the first birthday, so the store keeps the old one. The nickname's reply is
// held back 50 ms while member 2 logs in; written on arrival without a check, it would rename the
// wrong member.
it('shows a change of the member only when the server took it, and never to the next one', async () => {
  const member = useMemberStore()
  await member.setToken('member-1-test')
  expect(await changeProfile('birthday', '2999-01-01', { birthday: '2999-01-01' })).toBe(false)
  expect(member.info?.birthday).toBe('1994-06-18')
  expect(await changeProfile('birthday', '1990-02-03', { birthday: '1990-02-03' })).toBe(true)
  expect(member.info?.birthday).toBe('1990-02-03')

  shop.trouble({ path: 'member/field', late: 50 })
  const late = changeProfile('nickname', '小满', { nickname: '小满' })
  await member.setToken('member-2-test')
  await late
  expect(member.info?.nickname).toBe('周一航')
})
