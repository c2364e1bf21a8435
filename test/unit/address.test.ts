/*
 * Checks what the app makes of addresses: the picture behind a path, the shop's own web address,
 * whether a link or file belongs to the shop, and how tall the title bar is. Most cases are tables
 * of an input and its expected result. What the answers depend on is shared state that a test sets
 * first: the site and system info in the system store, the file host in `appEnv` and the base
 * address of `apiClient`.
 */
import { expect, it } from 'vitest'
import { useSystemStore } from '@/stores/system'
import { getSiteH5Url, isSiteAddress } from '@/stores/siteAddress'
import { isShopFile, resolveImageUrl } from '@/utils/address'
import { appEnv } from '@/utils/env'
import { apiClient } from '@/utils/request'
import { getNavBarHeightPx, getNavBarHeightRpx } from '@/components/page/barHeight'

// A bare path gets a leading slash and "@/static" loses its "@", while addresses with a scheme,
// "//" or "_doc/" pass unchanged. A quote becomes %22, so it can't end a quoted CSS url.
it.each([
  ['upload/goods/1.png', '/upload/goods/1.png'],
  ['/addon/shop/a.png', '/addon/shop/a.png'],
  ['@/static/a.png', '/static/a.png'],
  ['https://cdn.test/a.png', 'https://cdn.test/a.png'],
  ['//cdn.test/a.png', '//cdn.test/a.png'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['file:///storage/a.jpg', 'file:///storage/a.jpg'],
  ['_doc/lys_upload_1.jpg', '_doc/lys_upload_1.jpg'],
  ['upload/a.svg#");top:0;x:("', '/upload/a.svg#%22);top:0;x:(%22'],
  ['https://cdn.test/a.png\n\\', 'https://cdn.test/a.png%0A%5C'],
  ['', ''],
  [null, ''],
])('a picture at %s shows from "%s"', (path, url) => {
  expect(resolveImageUrl(path)).toBe(url)
})

it('finds the web site by its own address, else beside the API', () => {
  expect(getSiteH5Url()).toBe('')
  useSystemStore().site = { wap_url: 'https://shop.test/wap//' }
  expect(getSiteH5Url()).toBe('https://shop.test/wap')
})

it.each([
  ['https://shop.test/map', true],
  ['https://shop.test.evil.example/map', false],
  ['https://shop.test@evil.example/', false],
  ['https://shop.test\\@evil.example/', false],
  ['http://shop.test/map', false],
  ['//evil.example', false],
])('%s is an address of the shop: %s', (address, isOwn) => {
  useSystemStore().site = { wap_url: 'https://shop.test/' }
  expect(isSiteAddress(address)).toBe(isOwn)
})

it.each([
  ['upload/a.png', true, true],
  ['https://files.test/upload/a.png', true, false],
  ['https://api.test/upload/a.png', false, true],
  ['https://files.test.evil.example/a.png', false, false],
  ['https://files.test@evil.example/a.png', false, false],
  ['//evil.example/a.png', false, false],
  ['data:image/png;base64,AA', false, false],
  ['', false, false],
  // Without a host before them, a browser would read these as "//evil.example": they are encoded.
  ['\\evil.example/a.png', true, true],
  ['\t/evil.example/a.png', true, true],
])('%j lies on the file host: %s; without one on the server: %s', (path, isThere, isHere) => {
  const { baseUrl } = apiClient
  Object.assign(apiClient, { baseUrl: 'https://api.test/api/' })
  // The first pass has a file host and the second has none, where the host of `baseUrl` counts
  // instead.
  const found = ['https://files.test/', ''].map((host) => {
    appEnv.IMG_DOMAIN = host
    return isShopFile(path)
  })
  Object.assign(apiClient, { baseUrl })
  expect(found).toEqual([isThere, isHere])
})

it('leaves room for the status bar above a title bar', () => {
  expect(getNavBarHeightPx()).toBe('52px')
  useSystemStore().systemInfo = { statusBarHeight: 24 }
  // 52 + 24 = 76 px, and twice that in rpx, as a number without a unit.
  expect([getNavBarHeightPx(), getNavBarHeightRpx()]).toEqual(['76px', 152])
})
