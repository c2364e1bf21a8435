/*
 * Checks which module's colours `applyThemeColor` picks for a page path, and how a colour is
 * written. The choice depends on the stored `theme_color_list` and on the module visited before,
 * so the order of the calls within a test matters. Results are read through the site config store.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { applyThemeColor } from '@/stores/theme'

const entry = (color: unknown) => ({ theme: { '--primary-color': color } })
const color = () => useSiteConfigStore().getThemeColor()['--primary-color']
/**
 * A new Pinia forgets its stores while the phone's storage stays, as after closing the app.
 */
const restart = () => setActivePinia(createPinia())

beforeEach(() => {
  // The number 7 makes `broken` an entry without a usable colour.
  uni.setStorageSync('theme_color_list', { app: entry('#000001'), shop: entry('#000002'), broken: entry(7) })
})

it('gives every module its colours, and core pages those of the module visited before', () => {
  applyThemeColor('/app/pages/index/index')
  expect(color()).toBe('#000001')
  applyThemeColor('/addon/shop/pages/index')
  expect(color()).toBe('#000002')
  expect(useSiteConfigStore().addon).toBe('shop')
  applyThemeColor('/app/pages/index/index')
  // A core page keeps the shop's colours although the list has an entry for `app`.
  expect(color()).toBe('#000002')
  restart()
  expect(color()).toBe('#000002')
})

it('has no colours for a module that the site gave none, and takes them up again on a core page', () => {
  applyThemeColor('/addon/shop/pages/index')
  applyThemeColor('/addon/cms/pages/list')
  expect(useSiteConfigStore().themeColor).toBe('')
  applyThemeColor('/app/pages/member/index')
  // The visit to `cms` left no colours but didn't make the app forget those of the shop.
  expect(color()).toBe('#000002')
})

it.each([
  ['an unusable entry', '/addon/broken/pages/index'],
  ['no entry, at the first start', '/addon/cms/pages/list'],
])('takes the app\'s colours for a module with %s', (_, path) => {
  applyThemeColor(path)
  expect(color()).toBe('#000001')
})

it('takes the first usable colours when the app has none, and none without a list', () => {
  uni.setStorageSync('theme_color_list', { broken: entry(7), pintuan: entry('#000003') })
  applyThemeColor('/app/pages/index/index')
  // `broken` comes first in the list but is passed over.
  expect(color()).toBe('#000003')
  uni.setStorageSync('theme_color_list', [])
  applyThemeColor('/addon/shop/pages/index')
  // An empty list also clears the colours taken just before.
  expect(useSiteConfigStore().themeColor).toBe('')
})

// Full opacity is dropped, while .5 becomes `80` (127.5 rounded to 128). Values out of range, such
// as 300 or an opacity of 2, stay as they are.
it.each([
  ['rgb(255,65,66)', '#ff4142'],
  ['rgba(16, 0, 1, 1)', '#100001'],
  ['rgba(0, 0, 0, .5)', '#00000080'],
  ['rgba(300, 0, 0, 1)', 'rgba(300, 0, 0, 1)'],
  ['rgba(0, 0, 0, 2)', 'rgba(0, 0, 0, 2)'],
  ['var(--accent)', 'var(--accent)'],
])('writes %s as %s', (value, written) => {
  uni.setStorageSync('theme_color_list', { app: entry(value) })
  applyThemeColor()
  expect(color()).toBe(written)
})
