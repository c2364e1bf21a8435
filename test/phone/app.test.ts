import { expect, it, vi } from 'vitest'
import { pages } from '../../src/pages.json'
import { demo, WORLD } from '../../demo/server'
import { startPhone } from './phone'

/** The longest that a busy machine takes, in ms. */
const SOON = 15_000
const phone = startPhone('ios', {
  fetch: async (path, request) => demo.request(new URL(path, 'http://shop').href, { ...request, headers: { ...request.headers as Record<string, string>, [WORLD]: 'phone' } }),
  stored: { wapToken: 'member-1-phone' },
})

it('starts with the home page', async () => {
  await vi.waitFor(() => expect(phone.text()).toContain('今日好价'), SOON)
  expect(phone.errors).toEqual([])
})

it('opens every page', async () => {
  for (const { path } of pages) {
    // A page that misses its object leads on by itself, and nothing else opens meanwhile.
    await vi.waitFor(() => phone.open(`/${path}`), SOON)
    // What the page asks for first has arrived by then.
    await new Promise(resolve => setTimeout(resolve, 60))
    expect(phone.errors, path).toEqual([])
  }
}, 300_000)

it('reads the words in an address', async () => {
  await phone.open(`/addon/shop/pages/goods/list?keyword=${encodeURIComponent('羽毛逗猫')}`)
  await vi.waitFor(() => expect(phone.text()).toContain('羽毛逗猫棒'), SOON)
})

it('a web page of somebody else can\'t reach the login', async () => {
  await phone.open('/app/pages/map/index')
  phone.callFromWeb('setStorage', { key: 'note', data: 'from the map' })
  expect(phone.stored('note')).toContain('from the map')

  await phone.open(`/app/pages/webview/index?src=${encodeURIComponent('https://somebody.example/')}`)
  phone.callFromWeb('setStorage', { key: 'wapToken', data: 'member-2-foreign' })
  expect(phone.stored('wapToken')).toBe('member-1-phone')
})
