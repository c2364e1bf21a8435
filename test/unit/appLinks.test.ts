/*
 * Plays app links against a stubbed `plus` runtime: an address goes into `runtime.arguments`, the
 * listener that `followAppLinks` registered is called, and the pages on the test phone show what
 * came of it. `link` therefore has an effect only after `followAppLinks` has run. Before each test
 * the scan rules are reset, since they help decide which pages a link may open.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { followAppLinks } from '@/app/appLinks'
import { applyScanConfig } from '@/app/pages/scan/scanRules'
import { useSystemStore } from '@/stores/system'
import { phone, shop } from './support/phone'

const GOODS = '/addon/shop/pages/goods/detail'
const runtime = { arguments: '' }
let arrive = () => {}

beforeEach(() => {
  runtime.arguments = ''
  vi.stubGlobal('plus', { runtime, globalEvent: { addEventListener: (_name: string, look: () => void) => { arrive = look } } })
  applyScanConfig(null)
})
afterEach(() => vi.unstubAllGlobals())

/**
 * Leaves out the page at the bottom of the stack, so an empty list means that no link has opened
 * anything.
 */
const open = () => phone.pages.slice(1).map(page => page.$page.fullPath)
const link = (address: string) => {
  runtime.arguments = address
  arrive()
}

it('the link that starts the app waits for its first page, later ones open at once', async () => {
  runtime.arguments = `lanyushe://${GOODS.slice(1)}?sku_id=5&mid=7&x=1`
  followAppLinks()
  // One turn of the timers gives a premature opening the chance to show itself before the check.
  await new Promise(resolve => setTimeout(resolve))
  expect(open()).toEqual([])
  useSystemStore().currRoute = 'app/pages/index/index'
  await vi.waitFor(() => expect(open()).toEqual([`${GOODS}?sku_id=5&mid=7`]))
  expect(phone.storage.get('pid')).toBe('7')

  // Some phones tell of it twice.
  link(runtime.arguments)
  // Scheme in capitals, three slashes in a row and one after the path: the page still opens. The
  // list also proves that the repeated link before it added nothing.
  link(`LANYUSHE://${GOODS}/?sku_id=6`)
  await vi.waitFor(() => expect(open()).toEqual([`${GOODS}?sku_id=5&mid=7`, `${GOODS}?sku_id=6`]))
})

it('opens what the shop allows, and nothing else', async () => {
  Object.assign(useSystemStore(), { currRoute: 'app/pages/index/index', site: {} })
  followAppLinks()
  shop.clearLog()
  link('lanyushe://')
  link('wx123://pay')
  expect(shop.log()).toEqual([])

  const refused = ['app/pages/setting/index', 'https://evil.example/', '0123456789abcdef0123456789abcdef', `shop.test${GOODS}?sku_id=5`]
  for (const [count, place] of refused.entries()) {
    // Waiting for one more toast each time keeps the refusals apart.
    link(`lanyushe://${place}`)
    await vi.waitFor(() => expect(phone.toasts()).toHaveLength(count + 1))
  }
  expect([open(), new Set(phone.toasts())]).toEqual([[], new Set(['页面不存在'])])

  shop.trouble({ path: 'sys/config/scan', code: 0 })
  useSystemStore().scanConfig = { internal: [{ path: '/app/pages/member/contact' }], external: [] }
  link('lanyushe://app/pages/member/contact')
  await vi.waitFor(() => expect(open()).toEqual(['/app/pages/member/contact']))
})
