/*
 * Checks the address form from its plain functions up to the whole page against a simulated phone
 * and shop. The functions find faults, take over a region and build what is sent; the page tests
 * then open the form, save, and look at the requests, the open pages and the choice handed to the
 * checkout. `editAddressForOrder` notes the order and opens the form, a save stores the address,
 * and `takeSelectedAddress` hands its id over. The clock is fake throughout, so a save has to run
 * side by side with something that moves the time on, or its answer won't come.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { MemberAddress } from '@/api/member'
import { addressFaults, addressToSave, applyArea, applyPlace, newAddress } from '@/app/pages/member/addressForm'
import { useAddressForm } from '@/app/pages/member/useAddressForm'
import { useMemberStore } from '@/stores/member'
import { editAddressForOrder, takeSelectedAddress } from '@/routing/selectAddress'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const CHECKOUT = '/addon/shop/pages/order/payment'
const complete: MemberAddress = {
  ...newAddress(), name: '林小满', mobile: '13812346207', province_id: 1, city_id: 2, district_id: 3,
  lat: '30.2', lng: '120.1', area: '浙江省杭州市西湖区', address: '文三路1号',
}

// Each row changes one complete address and names the first fault that is left. Blanks don't count
// as a name or street, but blanks around a good number do no harm. "12812346207" is wrong rather
// than missing, and `address_name` can stand in for an empty `area`.
it.each<[Partial<MemberAddress>, string]>([
  [{}, ''],
  [{ name: '  ' }, 'namePlaceholder'],
  [{ mobile: '' }, 'mobilePlaceholder'],
  [{ mobile: '12812346207' }, 'mobileError'],
  [{ mobile: ' 13812346207 ' }, ''],
  [{ area: '' }, 'selectAreaPlaceholder'],
  [{ area: '', address_name: '浙江省杭州市' }, ''],
  [{ address: ' ' }, 'addressPlaceholder'],
])('%j keeps the address from being saved: %s', (change, fault) => {
  expect(Object.values(addressFaults({ ...complete, ...change })).find(Boolean) ?? '').toBe(fault)
})

it('keeps the point on the map only while the member stays in its area', () => {
  const area = (id: number, name: string) => ({ id, name })
  const same = { province: area(1, '浙江省'), city: area(2, '杭州市'), district: area(3, '西湖区') }
  const other = { ...same, district: area(4, '余杭区') }
  // The same district keeps lat 30.2, and so does another one that wasn't picked by the member.
  // District 4 picked by the member clears it, since the point would lie outside the new area.
  for (const [selection, byMember, lat] of [[same, true, '30.2'], [other, false, '30.2'], [other, true, '']] as const) {
    const form = { ...complete }
    applyArea(form, selection, byMember)
    expect(form).toMatchObject({ lat, district_id: selection.district.id, area: `浙江省杭州市${selection.district.name}` })
  }
})

it('takes the region of a point over, a city without districts too', () => {
  const form = { ...complete }
  // The place has no district, so the 3 of the complete address must turn into 0 instead of
  // staying behind. The city's "4419" arrives as text and is stored as a number.
  applyPlace(form, { province: '广东省', province_id: 44, city: '东莞市', city_id: '4419' })
  expect(form).toMatchObject({ area: '广东省东莞市', address_name: '广东省东莞市', province_id: 44, city_id: 4419, district_id: 0 })
})

it('sends region and street in one text, also when only the map named the region', () => {
  // The ends are trimmed and the line break inside becomes a space before the region is put in
  // front.
  expect(addressToSave({ ...complete, address: ' 文三路\n1号 ' })).toMatchObject({ address: '文三路 1号', full_address: '浙江省杭州市西湖区文三路 1号' })
  expect(addressToSave({ ...complete, area: '', address_name: '广东省东莞市' }).full_address).toBe('广东省东莞市文三路1号')
})

beforeEach(() => {
  vi.useFakeTimers()
  uni.setStorageSync('wapToken', 'member-1-test')
})
afterEach(() => {
  // Timers still waiting have to run out while the clock is fake; they would never fire once the
  // real one is back.
  vi.runAllTimers()
  vi.useRealTimers()
})

/**
 * Moves the fake clock by 100 ms and lets promises go on in between, which is enough for an answer
 * that isn't delayed.
 */
const settle = () => vi.advanceTimersByTimeAsync(100)

/** The page on top, with the query that it was opened with. */
async function openForm() {
  // `form` is handed on whole because `failed` changes later and has to be read from the live
  // object.
  const { page: { form, ...page }, fire, close } = openPage(() => useAddressForm())
  // The query comes from the topmost page, so a test has to navigate to the form before it calls
  // `openForm`.
  fire('onLoad', phone.pages.at(-1)!.options)
  fire('onShow')
  await settle()
  return { ...page, form, entries: form.entries, close }
}

it('brings an address that was saved for an order back to the open checkout', async () => {
  uni.navigateTo({ url: CHECKOUT })
  editAddressForOrder({ back: CHECKOUT, delivery: 'express' })
  const page = await openForm()
  expect(page.byMap.value).toBe(false)

  // The region ids are 0 and just `address_name` is given, as when the map named the region; that
  // may be saved too.
  Object.assign(page.entries, { ...complete, province_id: 0, city_id: 0, district_id: 0, address_name: '浙江省杭州市' })
  // Two taps at once and a third after the answer must end in a single POST, or the member would
  // get the same address several times.
  await Promise.all([page.save(), page.save(), settle()])
  await Promise.all([page.save(), settle()])
  expect(shop.log().filter(({ method }) => method === 'POST')).toHaveLength(1)

  await vi.advanceTimersByTimeAsync(1000)
  expect(phone.pages.map(({ route }) => `/${route}`)).toEqual(['/app/pages/index/index', CHECKOUT])
  // The choice can be taken once: the first call returns it with the id of the new address, the
  // second finds nothing.
  expect(takeSelectedAddress()).toEqual({ delivery: 'express', address_id: 5 })
  expect(takeSelectedAddress()).toBeNull()
})

it('opens the checkout where none is open, and tells it nothing when no address was saved', async () => {
  editAddressForOrder({ back: CHECKOUT, delivery: 'local_delivery' }, { id: 1, lat: '30.2' })
  // Local delivery opens the form in its map mode, "2" in the query, which `byMap` reflects below.
  // The id is text here because it has passed through a query.
  expect(phone.pages.at(-1)!.options).toEqual({ id: '1', source: 'shop_order_payment', isSelectMap: '2' })
  const page = await openForm()
  expect(page.byMap.value).toBe(true)
  await Promise.all([page.save(), vi.advanceTimersByTimeAsync(1200)])
  expect(phone.pages.map(({ route }) => `/${route}`)).toEqual(['/app/pages/index/index', CHECKOUT])
  expect(takeSelectedAddress()?.address_id).toEqual(1)

  // This second visit starts a new choice but saves nothing, so the checkout must not get the
  // address of the first one.
  editAddressForOrder({ back: CHECKOUT, delivery: 'express' })
  expect(takeSelectedAddress()).toBeNull()
})

it('leads nobody on who has gone back before the address was saved', async () => {
  uni.navigateTo({ url: '/app/pages/member/address_edit?id=1' })
  const page = await openForm()
  // Set after the form has been read, so the delay hits the save and not the loading.
  shop.trouble({ path: 'member/address/1', late: 500 })
  const saving = page.save()
  uni.navigateBack()
  // Long enough for the late answer and any navigation after it. The address is stored, yet the
  // stack stays at the index page that the member went back to.
  await vi.advanceTimersByTimeAsync(3000)
  await saving
  expect(shop.log('member/address/1').map(({ method }) => method)).toContain('PUT')
  expect(phone.pages.map(({ route }) => route)).toEqual(['app/pages/index/index'])
})

it('asks for a point on the map where the order needs one', async () => {
  editAddressForOrder({ back: CHECKOUT, delivery: 'local_delivery' }, { id: 2, lat: '', lng: '' })
  const page = await openForm()
  // Drops the requests made while opening, so the empty log below proves that the save sent
  // nothing.
  shop.clearLog()
  await Promise.all([page.save(), settle()])
  expect(phone.toasts()).toEqual(['缺少经纬度，请在地图上重新选点'])
  expect(shop.log()).toEqual([])
})

it('saves a new point on the map with the region that belongs to it', async () => {
  const place = { province: '上海市', province_id: 31, city: '上海市', city_id: 3101, district: '黄浦区', district_id: 310101 }
  shop.trouble({ path: 'area/address_by_latlng', late: 500, data: place })
  // Together with "name=back" in the query this makes the form take the point over. The next test
  // has neither, and the stored position stays.
  uni.setStorageSync('addressInfo', {})
  uni.navigateTo({ url: '/app/pages/member/address_edit?id=1&name=back&latng=31.2,121.4' })
  const page = await openForm()
  // The tap comes while the region is still being looked up. The save waits for it; otherwise the
  // new point would be stored with the old district.
  await Promise.all([page.save(), vi.advanceTimersByTimeAsync(600)])
  const saved = shop.log('member/address/1').find(({ method }) => method === 'PUT')
  expect(saved?.body).toMatchObject({ lat: '31.2', area: '上海市上海市黄浦区', district_id: 310101 })
})

it('a link moves no address to another place', async () => {
  uni.navigateTo({ url: '/app/pages/member/address_edit?id=1&name=x&latng=39.9,116.4' })
  const page = await openForm()
  await Promise.all([page.save(), settle()])
  const saved = shop.log('member/address/1').find(({ method }) => method === 'PUT')
  expect(saved?.body).toMatchObject({ lat: '30.2871', district_id: 330106 })
})

it('lets the member\'s own choice stand when the region of a point comes later', async () => {
  shop.trouble({ path: 'area/address_by_latlng', late: 500, data: { province: '上海市', province_id: 31 } })
  uni.setStorageSync('addressInfo', {})
  uni.navigateTo({ url: '/app/pages/member/address_edit?name=back&latng=31.2,121.4' })
  const page = await openForm()
  // The region of the point is still on its way here. When it comes, it must neither replace the
  // chosen area nor bring back the point that the choice has cleared.
  page.takeArea({ province: { id: 33, name: '浙江省' }, city: { id: 3301, name: '杭州市' }, district: null }, true)
  await vi.advanceTimersByTimeAsync(600)
  expect(page.entries).toMatchObject({ area: '浙江省杭州市', lat: '' })
})

it('keeps the region that the member has chosen when its names are looked up', async () => {
  // Limited to GET, so the PUT at the end still reaches the shop's normal answer.
  shop.trouble({ path: 'member/address/1', method: 'GET', data: { ...complete, id: 1, lat: '', lng: '' } })
  uni.navigateTo({ url: '/app/pages/member/address_edit?id=1' })
  const page = await openForm()
  const chosen = { province: { id: 1, name: '浙江省' }, city: { id: 2, name: '杭州市' }, district: { id: 4, name: '余杭区' } }
  // The same region arrives twice, first as the member's choice and then not as one; the second
  // time must leave district 4 in place.
  for (const byMember of [true, false]) page.takeArea(chosen, byMember)
  await Promise.all([page.save(), settle()])
  expect(shop.log('member/address/1').find(({ method }) => method === 'PUT')?.body).toMatchObject({ district_id: 4, area: '浙江省杭州市余杭区' })
})

it('shows a stored address only once it has been read', async () => {
  uni.navigateTo({ url: '/app/pages/member/address_edit?id=1' })
  // Fails one read, so the first load ends in `failed` and the repeated one below succeeds.
  shop.trouble({ path: 'member/address/1', noAnswer: true, times: 1 })
  const page = await openForm()
  expect(page.form.failed).toBe(true)
  await Promise.all([page.form.load(), settle()])
  expect(page.form.failed).toBe(false)
  expect(page.entries).toMatchObject({ id: 1, name: '林小满', is_default: 1 })
})

it('keeps what was typed for the member whose login ended on "保存"', async () => {
  const member = useMemberStore()
  await Promise.all([member.setToken('member-1-test'), settle()])
  uni.navigateTo({ url: '/app/pages/member/address_edit' })
  const page = await openForm()
  Object.assign(page.entries, complete)
  // The 401 ends the login in the middle of the save. Token and form are emptied at once, but the
  // entries come back when member 1 logs in with another token and opens a new form.
  shop.trouble({ path: 'member/address', method: 'POST', code: 401, times: 1 })
  await Promise.all([page.save(), settle()])
  expect([member.token, page.entries.name]).toEqual(['', ''])
  page.close()

  await Promise.all([member.setToken('member-1-again'), settle()])
  expect((await openForm()).entries).toMatchObject({ name: '林小满', mobile: '13812346207', address: '文三路1号' })
})
