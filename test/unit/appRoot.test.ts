/*
 * Runs the app root through launch and show, as the framework would, and checks what it does with
 * the stored login, an unfinished payment and the referrer named in a link. Most cases read the
 * demo shop's request log and the phone's storage, where `pid`, `fenxiao_source` and the
 * `fenxiao_pid_bind_done_` marks carry the referrer from one step to the next. A referrer may
 * arrive before the login, so the tests vary the order of `start` and `logIn` on purpose.
 */
import { describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { followAppLinks } from '@/app/appLinks'
import { parseScanResult } from '@/app/pages/scan/scanRules'
import { useAppRoot } from '@/app/root'
import { registerByUsername } from '@/api/login'
import { bindReferrer } from '@/hooks/bindReferrer'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { typedReferrer } from '@/utils/typedReferrer'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

/** Starts the app as the framework does: launch, then show, with the same options. */
function start(options: { path?: string; query?: Record<string, string> } = {}) {
  const launched = { path: 'app/pages/index/index', query: {}, ...options }
  const app = openPage(useAppRoot)
  app.fire('onLaunch', launched)
  app.fire('onShow', launched)
  return app
}
const initDone = () => vi.waitFor(() => expect(useSystemStore().initStatus).toBe('finish'))
const binds = () => shop.log('shop_fenxiao/fenxiao_member/bind_pid').map(({ body }) => body)
/**
 * The store's token is set last, because setting it can be enough to start a binding, and the
 * stored member id and token should match it by then.
 */
const logIn = (member = 1) => {
  const token = `member-${member}-x`
  phone.storage.set('wap_member_id', member)
  phone.storage.set('wapToken', token)
  useMemberStore().token = token
}

it('reads the site once, takes up the stored login and offers updates', async () => {
  phone.storage.set('wapToken', 'member-2-x')
  phone.storage.set('isBindMobile', true)
  start()
  await initDone()
  await vi.waitFor(() => expect(useMemberStore().info?.member_id).toEqual(2))
  // Launch and show both run in `start`, yet each of the three requests may go out just once.
  expect(['init', 'app/newversion', 'member/member'].map(path => shop.log(path).length)).toEqual([1, 1, 1])
  expect(phone.storage.has('isBindMobile')).toBe(false)
})

it('starts even with a scene that can\'t be decoded', async () => {
  // The last percent sequence is cut short, so `decodeURIComponent` throws on it. Initialisation
  // has to reach its end all the same.
  start({ query: { scene: '%E0%A4%A' } })
  await initDone()
})

it('tells the pages that the member may be back from paying', () => {
  const back = vi.fn()
  uni.$on('checkIsReturnAfterPayment', back)
  const { fire } = start()
  // Set after `start`, so the first show has no payment to tell of and the single call belongs to
  // the second show.
  phone.storage.set('paymenting', true)
  fire('onShow', {})
  expect(back).toHaveBeenCalledTimes(1)
})

it('shows how a web payment went when the phone had ended the app meanwhile', async () => {
  phone.storage.set('paymenting', { trade_type: 'demo', trade_id: '6' })
  // Empties the page stack to play the moment of a launch before the first page exists. Until that
  // page is back and `currRoute` names it, nothing may be opened and the stored payment must
  // survive, or the result would be lost.
  const [home] = phone.pages.splice(0)
  start()
  expect([phone.pages, phone.storage.has('paymenting')]).toEqual([[], true])
  phone.pages.push(home!)
  useSystemStore().currRoute = home!.route
  await vi.waitFor(() => expect(phone.pages.at(-1)?.$page.fullPath).toBe('/app/pages/pay/result?trade_type=demo&trade_id=6'))
})

describe('who sent the member', () => {
  it('is bound once after the login, though launch and show both ask', async () => {
    const query = { mid: '12', from: 'poster' }
    start({ query })
    await initDone()
    expect(binds()).toEqual([])
    expect([phone.storage.get('pid'), phone.storage.get('fenxiao_source')]).toEqual(['12', 'poster'])

    logIn()
    // The first round leaves the mark for sender 12. The second launches with the same link and
    // must find the mark instead of sending the request again.
    for (let run = 0; run < 2; run++) {
      start({ query })
      await vi.waitFor(() => expect(phone.storage.get('fenxiao_pid_bind_done_12')).toBe(1))
    }
    expect(binds()).toEqual([{ pid: 12, source: 'poster' }])

    // The same phone, somebody else.
    useMemberStore().logout()
    // No new start happens here: the login alone has to send the second request, so the mark left
    // for the first member must not hold for the next one.
    logIn(2)
    await vi.waitFor(() => expect(binds()).toHaveLength(2))
  })

  const GOODS = 'addon/shop/pages/goods/detail'
  it.each<[string, string, object]>([
    ['a web link', '?mid=12&from=poster', { pid: 12, source: 'poster' }],
    ['the code of a web link', `?scene=${encodeURIComponent('mid-7&from-qr')}`, { pid: 7, source: 'qr' }],
  ])('is told at once for a member who comes by %s, however it reaches the app', async (_, query, bound) => {
    const ways = {
      'opened in the app': () => {
        vi.stubGlobal('plus', { runtime: { arguments: `lanyushe://${GOODS}${query}` }, globalEvent: { addEventListener() {} } })
        followAppLinks()
      },
      'scanned': () => parseScanResult(`https://shop.test/${GOODS}${query}`),
    }
    // Each way begins with a reset phone and a new login, so the outcome of the first can't stand
    // in for that of the second. The site's `wap_url` has the same host as the scanned address.
    for (const come of Object.values(ways)) {
      phone.reset()
      Object.assign(useSystemStore(), { currRoute: 'app/pages/index/index', site: { wap_url: 'https://shop.test' } })
      logIn()
      come()
      await vi.waitFor(() => expect(binds()).toEqual([bound]))
      // Takes the `plus` stub away again before the scanned way runs.
      vi.unstubAllGlobals()
    }
  })

  // A scene holds pairs joined by hyphens: `mid-7&from-qr` gives pid 7 and source `qr`. It wins
  // over a plain `mid`, so 9 is bound and not 5, and `from-a-b` yields just `a`. A `mid` of 0 or
  // one that is no number leads to no request.
  it.each([
    ['a scanned code', { scene: encodeURIComponent('mid-7&from-qr') }, { pid: 7, source: 'qr' }],
    ['a scanned code before the link', { mid: '5', scene: 'mid-9&from-a-b' }, { pid: 9, source: 'a' }],
    ['no member', { mid: '0' }, undefined],
    ['no number', { mid: 'abc' }, undefined],
  ])('is read from %s', async (_, query, bound) => {
    logIn()
    start({ query })
    await initDone()
    expect(binds()).toEqual(bound ? [bound] : [])
  })

  it('comes with the reason of their own link, not with that of an earlier one', async () => {
    start({ query: { mid: '12', from: 'community' } })
    // Same sender, no reason given: the stored `community` stays. The link from 13 further down
    // has no reason either, but there the old one must not be passed on, so its source is empty.
    start({ query: { mid: '12' } })
    await initDone()
    expect(phone.storage.get('fenxiao_source')).toBe('community')
    logIn()
    start({ query: { mid: '13' } })
    // Looks for one entry among possibly several, because the login before this start may already
    // have bound sender 12.
    await vi.waitFor(() => expect(binds()).toContainEqual({ pid: 13, source: '' }))
  })

  it('is the friend whose code was typed rather than the sender of an older link, who is left for a code that is none', async () => {
    start({ query: { mid: '12' } })
    await initDone()
    const codes = () => shop.log('shop_fenxiao/fenxiao_member/bind_referral_code').length
    const logInWith = async (code: string, member: number) => {
      typedReferrer.value = code
      const { data } = await registerByUsername({ username: `doudou${member}`, password: '123456' })
      // The registration itself must not name the stored sender, or the shop could bind 12 before
      // the typed code has been tried.
      expect(shop.log('register/username').at(-1)?.body).not.toHaveProperty('pid')
      // Removes any member id still stored, so `setToken` has to manage without one.
      phone.storage.delete('wap_member_id')
      await useMemberStore().setToken(data.token)
    }
    await logInWith('LYS01', 1)
    // An accepted code settles the matter for sender 12 too: the mark is set although no
    // `bind_pid` request was sent, and the typed code is cleared.
    await vi.waitFor(() => expect(phone.storage.has('fenxiao_pid_bind_done_12')).toBe(true))
    expect([codes(), binds(), typedReferrer.value]).toEqual([1, [], ''])

    useMemberStore().logout()
    await logInWith('NONE1', 2)
    // The shop knows no `NONE1`, so the member is told and the stored sender 12 is bound after
    // all. The count of 2 includes the code request of the first member.
    await vi.waitFor(() => expect(binds()).toEqual([{ pid: 12, source: '' }]))
    expect([codes(), phone.toasts().includes('推荐码不存在')]).toEqual([2, true])
  })

  it('whose code was typed waits for the next occasion when no answer came, and nobody else is named meanwhile', async () => {
    start({ query: { mid: '12' } })
    await initDone()
    typedReferrer.value = 'LYS01'
    // Fails one request and no more, so the later `bindReferrer` call gets through. A missing
    // answer differs from a refusal: the code may still be good, so it is kept and sender 12 is
    // not bound in its place.
    shop.trouble({ path: '*bind_referral_code', text: '', status: 502, times: 1 })
    logIn(3)
    await vi.waitFor(() => expect(phone.toasts()).toHaveLength(1))
    expect(binds()).toEqual([])
    await bindReferrer()
    expect([binds(), typedReferrer.value, phone.toasts().length]).toEqual([[], '', 1])
  })

  it('is asked for again after a refusal, without a word to the member', async () => {
    logIn()
    shop.trouble({ path: '*bind_pid', code: 0, msg: '不能绑定' })
    start({ query: { mid: '12' } })
    await vi.waitFor(() => expect(binds()).toHaveLength(1))
    await initDone()
    expect(phone.toasts()).not.toContain('不能绑定')
    // Called without arguments, this lifts the refusal. As the refused attempt left no mark, the
    // next start asks again and now succeeds.
    shop.trouble()
    start({ query: { mid: '12' } })
    await vi.waitFor(() => expect(phone.storage.get('fenxiao_pid_bind_done_12')).toBe(1))
  })
})

it('forgets the point that a member picked on the map when their login ends', async () => {
  start()
  await initDone()
  logIn()
  useSystemStore().setAddressInfo({ latitude: '30.274', longitude: '120.155' })
  // Vue runs watchers in batches, so a login and a logout within one tick could pass unnoticed by
  // a watcher of the token.
  await nextTick()
  useMemberStore().logout()
  await nextTick()
  expect([useSystemStore().diyAddressInfo, phone.storage.has('location_address')]).toEqual([{}, false])
})
