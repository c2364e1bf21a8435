import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useShare } from '@/hooks/useShare'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import type { SiteInfo } from '@/stores/system/start'
import { phone, shop } from './support/phone'

const LIST = '/addon/shop/pages/goods/list'
const query = 'cid=5&mid=12'

vi.mock('@/platform/build', () => ({ inBrowser: () => false, onHarmony: () => false }))

const options = () => useSystemStore().shareOptions

beforeEach(() => {
  phone.storage.set('wap_member_id', 12)
  useSystemStore().site = { wap_url: 'https://shop.test' } as SiteInfo
  uni.navigateTo({ url: `${LIST}?cid=5&mid=3` })
  shop.trouble({ path: 'diy/share', data: { wechat: { title: '商品' }, weapp: { title: '卡片', url: 'upload/a.png' } } })
})

describe('setShare', () => {
  it('shares the page under the member\'s own id at once, and takes the texts from the server', async () => {
    useShare().setShare()
    expect(options()).toMatchObject({
      wechatOptions: { link: `https://shop.test${LIST}?${query}`, title: '' },
      weappOptions: { path: `${LIST}?${query}`, query },
    })
    await vi.waitFor(() => expect(options().weappOptions).toMatchObject({ title: '卡片', imageUrl: expect.stringContaining('upload/a.png') }))
    expect(options().wechatOptions.title).toBe('商品')
    expect(shop.log('diy/share')[0].query).toEqual({ route: LIST, params: JSON.stringify({ cid: '5', mid: '3' }) })
  })

  it('names who shares it in place of who brought them, also where a code did', () => {
    uni.navigateTo({ url: `${LIST}?cid=5&scene=${encodeURIComponent('mid-3&from-qr&tab-2')}` })
    useShare().setShare()
    expect(options().weappOptions.query).toBe('cid=5&scene=tab-2&mid=12')
  })

  it('drops a reply that comes after the member has moved on', async () => {
    shop.trouble({ path: 'diy/share', data: { wechat: { title: '旧页' } }, late: 30 })
    useShare().setShare()
    uni.navigateTo({ url: '/addon/shop/pages/goods/detail' })
    useShare().setShare({ wechat: { title: '新页' }, isStop: true })
    await new Promise(resolve => setTimeout(resolve, 60))
    expect(options().wechatOptions.title).toBe('新页')
    expect(shop.log('diy/share')).toHaveLength(1)
  })

  it('names another page in link, card and short link alike, without asking the server or adding anything', async () => {
    const page = { url: '/addon/shop/pages/goods/detail', param: { sku_id: 7, type: undefined } }
    useShare().setShare({ page, weapp: { title: '猫爬架', url: 'upload/tree.png' } })
    const address = '/addon/shop/pages/goods/detail?sku_id=7'
    const imageUrl = expect.stringContaining('upload/tree.png')
    expect(options()).toEqual({
      wechatOptions: { link: `https://shop.test${address}`, title: '猫爬架', desc: '', imgUrl: imageUrl },
      weappOptions: { path: address, query: 'sku_id=7', title: '猫爬架', imageUrl },
      shortLink: { page: page.url, query: '?sku_id=7' },
    })
    expect(shop.log('diy/share')).toEqual([])
  })

  it('brings the member\'s id along that isn\'t known yet, not that of who brought them', async () => {
    phone.storage.delete('wap_member_id')
    void useMemberStore().setToken('member-1-late')
    const share = useShare()
    share.setShare({ isStop: true })
    share.appendShareFrom('goods')
    await vi.waitFor(() => expect(options().weappOptions.query).toBe('cid=5&mid=1&from=goods'))
  })

  it('signs another page as soon as it is known who shares it; a guest\'s link names nobody', async () => {
    phone.storage.delete('wap_member_id')
    const page = { url: '/addon/shop/pages/goods/detail', param: { goods_id: 1 }, signed: (mid: number | string) => ({ mid, from: 'goods' }) }
    useShare().setShare({ page, linked: { ...page, url: LIST }, wechat: { title: '猫爬架' } })
    expect(options().shortLink).toEqual({ page: LIST, query: '?goods_id=1' })
    await useMemberStore().setToken('member-1-late')
    expect(options()).toMatchObject({
      wechatOptions: { link: 'https://shop.test/addon/shop/pages/goods/detail?goods_id=1&mid=1&from=goods', title: '猫爬架' },
      weappOptions: { query: 'goods_id=1&mid=1&from=goods' },
      shortLink: { page: LIST, query: '?goods_id=1&mid=1&from=goods' },
    })
  })

  it('leaves the notice pages alone', () => {
    uni.reLaunch({ url: '/app/pages/index/close' })
    useShare().setShare({ wechat: { title: '关闭' }, isStop: true })
    expect(options().wechatOptions).toEqual({})
  })
})

it('adds where a share comes from once', () => {
  const share = useShare()
  share.setShare({ isStop: true })
  share.appendShareFrom('')
  share.appendShareFrom('goods')
  share.appendShareFrom('invite')
  expect(options()).toMatchObject({
    wechatOptions: { link: `https://shop.test${LIST}?${query}&from=goods` },
    weappOptions: { path: `${LIST}?${query}&from=goods`, query: `${query}&from=goods` },
  })
})

it('hands a card to WeChat where the shop has a mini-program, else a link, under the shop\'s sign, and then calls back', async () => {
  const callback = vi.fn()
  const { setShare, onShareAppMessage, onShareTimeline } = useShare()
  await onShareAppMessage()
  const { site } = useSystemStore()
  useSystemStore().site = null
  setShare({ weapp: { title: '卡片', callback }, wechat: { title: '链接', desc: '说明' }, isStop: true })
  useSystemStore().site = { ...site, front_end_logo: 'upload/logo.png' }
  await onShareAppMessage()
  useSystemStore().appConfig.weapp_original = 'gh_1'
  await onShareAppMessage()
  await onShareTimeline()
  const href = `https://shop.test${LIST}?${query}`
  const imageUrl = expect.stringContaining('upload/logo.png')
  expect(phone.asked('share')).toMatchObject([
    { scene: 'WXSceneSession', type: 0, title: '链接', summary: '说明', href, imageUrl },
    { scene: 'WXSceneSession', type: 5, title: '卡片', miniProgram: { id: 'gh_1', path: `${LIST}?${query}`, type: 0, webUrl: href }, imageUrl },
    { scene: 'WXSceneTimeline', type: 0, title: '链接', imageUrl },
  ])
  expect(callback).toHaveBeenCalledTimes(3)

  phone.answers.share = new Error('cancel')
  await onShareTimeline()
  expect(callback).toHaveBeenCalledTimes(3)
})

it('says why nothing was shared, unless the member gave it up; a shop without a sign shares words', async () => {
  const { setShare, onShareAppMessage } = useShare()
  setShare({ wechat: { title: '链接' }, isStop: true })
  for (const code of [-2, -8, -3]) {
    phone.answers.share = Object.assign(new Error('share:fail'), { code })
    await onShareAppMessage()
  }
  expect(phone.toasts()).toEqual(['未安装微信，无法分享', '暂时无法分享，请稍后再试'])
  expect(phone.asked('share')[0]).toMatchObject({ type: 1, summary: `链接 https://shop.test${LIST}?${query}` })
})
