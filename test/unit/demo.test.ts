/*
 * Tests the demo server that the other tests lean on, chiefly the troubles that can be set for a
 * path. Requests go through uni as in the app, and for films and sounds straight to the server. A
 * trouble can swap, drop or delay an answer, before or after the work is done.
 */
import { expect, test } from 'vitest'
import { readQuery, rows } from '../../demo/kit'
import { demo } from '../../demo/server'
import { phone, shop } from './support/phone'

const url = '/api/file/config'

test('the demo reads the bracket query that the app writes', () => {
  // Numbered brackets turn into a list, named ones into an object, and a key without a value stays
  // as an empty string.
  expect(readQuery('?a=1&b%5Bc%5D%5B0%5D=2&b%5Bc%5D%5B1%5D=%E7%8C%AB&d=')).toEqual({ a: '1', b: { c: ['2', '猫'] }, d: '' })
})

test('a page of a list tells how long the list is', () => {
  const list = [...Array(23).keys()]
  // No limit is given, and page 3 starts at 20, so ten rows a page are the default. A page past
  // the end is empty and no error.
  expect(rows(list, { page: '3' })).toMatchObject({ data: [20, 21, 22], total: 23 })
  expect(rows(list, { page: 4, limit: 10 }).data).toEqual([])
})

test('troubles hit the path they name, as often as they say', async () => {
  // Both match the path. The first is used up by the first request, the second by the next, and
  // the third gets the real answer. The log counts all three, the unanswered one included.
  shop.trouble({ path: 'file/*', code: 0, msg: '忙', times: 1 }, { path: 'file/config', noAnswer: true, times: 1 })
  await expect(uni.request({ url })).resolves.toMatchObject({ data: { code: 0, msg: '忙' } })
  await expect(uni.request({ url })).rejects.toEqual({ errMsg: 'request:fail' })
  await expect(uni.request({ url })).resolves.toMatchObject({ data: { code: 1 } })
  expect(shop.log('file/config')).toHaveLength(3)
})

test('a late answer runs into the time-out, an upload into the limit', async () => {
  shop.trouble({ path: 'file/config', late: 200 }, { path: 'file/image', uploadLimitKB: 0.01 })
  await expect(uni.request({ url, timeout: 10 })).rejects.toEqual({ errMsg: 'request:fail timeout' })
  await expect(uni.uploadFile({ url: '/api/file/image', name: 'file', filePath: 'a.png' })).resolves.toMatchObject({ statusCode: 413 })
  // Called without arguments it lifts the troubles. The upload limit has no times and would hit
  // the second upload, too.
  shop.trouble()
  const { data } = await uni.uploadFile({ url: '/api/file/image', name: 'file', filePath: 'a.png' })
  expect(JSON.parse(data)).toMatchObject({ code: 1, data: { url: 'upload/mine/1.png' } })
  expect(phone.toasts()).toEqual([])
})

test('what was done stays done when its answer is lost or late', async () => {
  const header = { token: 'member-2-x' }
  const address = '/api/member/address'
  const names = async () => ((await uni.request({ url: address, header })).data as { data: { name: string }[] }).data.map(({ name }) => name)
  const add = (name: string, token = header.token) => uni.request({
    url: address, method: 'POST', header: { token }, timeout: 100, data: { name, mobile: '13800006207', district_id: 110101, address: '银杏路1号' },
  })
  const lost = { path: 'member/address', method: 'POST', done: true }
  // With done the server does its work before the answer goes wrong. The two 502 pages go to 甲 and
  // to the guest 客, the dropped answer to 乙, and the 300 ms delay outlasts the 100 ms time-out of
  // 丙.
  shop.trouble({ ...lost, text: '', status: 502, times: 2 }, { ...lost, noAnswer: true, times: 1 }, { ...lost, late: 300 })
  await expect(add('甲')).resolves.toMatchObject({ statusCode: 502, data: '' })
  await expect(add('客', '')).resolves.toMatchObject({ statusCode: 502, data: '' })
  await expect(add('乙')).rejects.toEqual({ errMsg: 'request:fail' })
  await expect(add('丙')).rejects.toEqual({ errMsg: 'request:fail timeout' })
  expect(await names()).toEqual(expect.arrayContaining(['甲', '乙', '丙']))
  // The guest got the same 502 as 甲, so the answer doesn't show who was saved. The list does.
  expect(await names()).not.toContain('客')
})

test('a player can jump in a film and in a sound', async () => {
  for (const file of ['clips/window-cat.webm', 'sounds/any.mp3']) {
    const ask = (range: string) => demo.request(`http://demo.shop/upload/${file}`, { headers: { range } })
    const all = await (await ask('')).arrayBuffer()
    const part = await ask('bytes=1000-1999')
    // Both ends of a byte range are included, so 1000-1999 is 1000 bytes and matches slice(1000,
    // 2000), whose end is not.
    expect([part.status, part.headers.get('content-range')]).toEqual([206, `bytes 1000-1999/${all.byteLength}`])
    expect(Buffer.from(await part.arrayBuffer())).toEqual(Buffer.from(all.slice(1000, 2000)))
  }
})
