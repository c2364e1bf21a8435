/*
 * Checks what logins by token, WeChat and Apple do to the member store, the open pages and the
 * requests sent. The login page is opened first and loginBack names the page to return to. The
 * ways of logging in end in enter, which takes a token, reads the member and leads back. Somebody
 * new to WeChat is led to the registration instead, with the identity kept until a login or logout
 * clears it. Several tests let answers come late or not at all, since a login must neither hang
 * nor act for somebody who has moved on.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { loginByUsername, registerByMobile, sendSmsCode } from '@/api/login'
import { enter, useLogin } from '@/hooks/useLogin'
import { useMemberStore } from '@/stores/member'
import { readWechatIdentity } from '@/utils/wechatIdentity'
import { phone, shop } from './support/phone'

const HOME = '/app/pages/index/index'
const LOGIN = '/app/pages/auth/index'
const BIND = '/app/pages/auth/bind'
const GOODS = '/addon/shop/pages/goods/detail?goods_id=1'
const ORDERS = '/addon/shop/pages/order/list'
const top = () => phone.pages.at(-1)?.$page.fullPath
const bodies = (path: string) => shop.log(path).map(({ body }) => body)

beforeEach(() => {
  vi.stubEnv('UNI_PLATFORM', 'app')
  uni.navigateTo({ url: LOGIN })
  phone.storage.set('loginBack', { url: ORDERS, param: { status: 1 } })
  // Vitest runs a function returned from beforeEach after the test, so the stubs of the Apple
  // tests are removed here, too.
  return () => {
    vi.unstubAllEnvs()
    vi.unstubAllGlobals()
  }
})

describe('every login', () => {
  it('reads the member and returns to the page that asked for it', async () => {
    phone.storage.set('autoLoginLock', true)
    expect(await enter('member-1-x')).toBe(true)
    expect(useMemberStore().info?.member_id).toEqual(1)
    // enter can finish before the page has changed, so the target is awaited.
    await vi.waitFor(() => expect(top()).toBe(`${ORDERS}?status=1`))
    expect(phone.storage.has('autoLoginLock')).toBe(false)
  })

  // No answer leaves the token in use, since it may well be valid, and the member goes on to the
  // orders. A refusal with 401 is different: the token is emptied and the home page opens.
  it('returns without the member’s record when no answer comes, and stays when the server refuses the token', async () => {
    shop.trouble({ path: 'member/member', noAnswer: true })
    expect(await enter('member-1-x')).toBe(true)
    await vi.waitFor(() => expect(top()).toContain(ORDERS))

    // Clears what the first half has left on the phone, so the second login starts from a fresh
    // one.
    phone.reset()
    shop.trouble({ path: 'member/member', code: 401 })
    expect(await enter('member-1-y')).toBe(false)
    expect([useMemberStore().token, top()]).toEqual(['', HOME])
  })

  it('doesn’t wait for a member’s record that hangs', async () => {
    vi.useFakeTimers()
    shop.trouble({ path: 'member/member', late: 40_000 })
    const entered = enter('member-1-x')
    // The record would take 40 seconds, while enter has to finish within 3.
    await vi.advanceTimersByTimeAsync(3000)
    // waitFor below needs a running clock.
    vi.useRealTimers()
    expect(await entered).toBe(true)
    await vi.waitFor(() => expect(top()).toContain(ORDERS))
  })

  it('leaves a guest alone who has gone back before the answer', async () => {
    const entered = enter('member-1-x')
    uni.navigateBack()
    // The guest has left the login page for some goods. The login still counts, but must not pull
    // them away to the orders.
    uni.navigateTo({ url: GOODS })
    expect(await entered).toBe(true)
    // Nothing can be awaited for a change of page that must not happen, so the test allows time
    // for it.
    await new Promise(resolve => setTimeout(resolve, 50))
    expect([useMemberStore().info?.member_id, top()]).toEqual([1, GOODS])
  })
})

it.each([
  ['would have succeeded', {}],
  ['is refused', { code: 0, msg: '账号已停用' }],
  ['gets no answer', { noAnswer: true }],
])('a login by WeChat that was given up for another one brings nobody in and says nothing: it %s', async (_, trouble) => {
  phone.answers.login = { code: 'linxia' }
  shop.trouble({ path: 'wxapp/login', late: 100, ...trouble })
  const givenUp = useLogin().getAuthCode()
  // The second login may begin only when the first request is out. Its answer takes 100 ms, so the
  // check runs every millisecond to be sure of falling inside that time.
  await vi.waitFor(() => expect(shop.log('wxapp/login')).toHaveLength(1), { interval: 1 })
  await enter((await loginByUsername({ username: 'zhouyi', password: '123456' })).data.token)
  // The late answer has to be dealt with before looking: member 2 stays logged in and no toast
  // appears, whatever it said.
  await givenUp
  expect([useMemberStore().info?.member_id, phone.toasts()]).toEqual([2, []])
})

describe('WeChat', () => {
  const { getAuthCode, authLogin } = useLogin()

  it('logs a known member in and tells who brought them', async () => {
    phone.storage.set('pid', '12').set('fenxiao_source', 'poster')
    phone.answers.login = { code: 'linxia' }
    await getAuthCode()
    expect(bodies('wxapp/login')).toEqual([{ code: 'linxia', pid: '12', from: 'poster' }])
    expect(useMemberStore().info?.member_id).toEqual(1)
  })

  // The plugin's message is cut down to its readable part: the leading code in brackets and the
  // trailing address are dropped. Code -8 and an empty message get texts of their own.
  it.each([
    ['isn\'t there', Object.assign(new Error('[weixin:-8]client not installed,https://maker.test/282'), { code: -8 }), '未安装微信，请用其他方式登录'],
    ['refuses', new Error('[weixin:-4]授权被拒绝,https://maker.test/282'), '授权被拒绝'],
    ['fails without a reason', new Error(''), '微信登录失败，请重试'],
  ])('says so when WeChat itself %s', async (_, failure, text) => {
    phone.answers.login = failure
    await getAuthCode()
    expect([phone.toasts(), shop.log('wxapp/login')]).toEqual([[text], []])
  })

  it('holds nobody up who comes back from it without an answer', async () => {
    vi.useFakeTimers()
    vi.spyOn(uni, 'login').mockImplementation(() => {})
    // The app reports at once that it is back in front, though login itself never answers. That
    // starts a short wait, over within 3 seconds, after which the member is told.
    uni.onAppShow = back => void setTimeout(back)
    const login = getAuthCode()
    await vi.advanceTimersByTimeAsync(3000)
    await login
    vi.useRealTimers()
    vi.restoreAllMocks()
    expect([phone.toasts(), shop.log('wxapp/login')]).toEqual([['没有收到结果，请重试'], []])
  })

  // An answer needs a usable token or openid; an empty openid and a number as token count as
  // neither. The rows are wrapped in arrays because it.each spreads them into arguments, so the
  // second one passes an empty array.
  it.each([
    [null],
    [[]],
    [{ openid: '' }],
    [{ token: 7 }],
  ])('takes no login from the answer %j', async (data) => {
    shop.trouble({ path: 'wxapp/login', data })
    await authLogin({ code: 'x' })
    expect(phone.toasts()).toEqual(['微信登录响应无效，请重试'])
    expect([useMemberStore().token, top()]).toEqual(['', LOGIN])
  })

  // The toasts are compared as a whole, so a refusal told by both the request and the login would
  // fail. An empty msg gets the general text.
  it.each([
    [{ code: 0, msg: '账号已停用' }, '账号已停用'],
    [{ code: 0, msg: '' }, '微信登录失败，请重试'],
  ])('tells once why a login was refused: %j', async (trouble, text) => {
    shop.trouble({ path: 'wxapp/login', ...trouble })
    await authLogin({ code: 'x' })
    expect(phone.toasts()).toEqual([text])
  })

  it('takes somebody new to the registration, which tells who they are in WeChat; nobody after them does', async () => {
    const first = { openid: 'openid-anna', unionid: 'unionid-anna', nickname: '微信用户', avatar: 'upload/people/member-4.svg' }
    await authLogin({ code: 'anna' })
    expect(top()).toBe(BIND)
    expect(readWechatIdentity()).toEqual(first)

    // The next one has neither name nor picture: those of the first must not stand in.
    shop.trouble({ path: 'wxapp/login', data: { openid: 'openid-ben' } })
    await authLogin({ code: 'ben' })
    // The identity is replaced as a whole, not merged; otherwise Ben would be registered under
    // Anna's name and picture.
    expect(readWechatIdentity()).toEqual({ openid: 'openid-ben' })

    shop.trouble()
    const mobile = '13700001111'
    const sms = await sendSmsCode({ mobile, captcha_code: '8264', captcha_key: 'captcha', type: 'bind_mobile' })
    // The key comes from the answer to the text message request, so that has to be sent first. The
    // identity is spread in as it is stored.
    const { data } = await registerByMobile({ mobile, mobile_code: '1234', mobile_key: sms.data.key, ...readWechatIdentity() })
    expect(bodies('register/mobile')[0]).toMatchObject({ openid: 'openid-ben' })
    await enter(data.token)
    // Once the login is through, nothing may remain that a later registration would send along.
    expect(readWechatIdentity()).toEqual({})
  })

  it('forgets who the member is in WeChat when they log out', async () => {
    await enter('member-1-x')
    await useLogin().updateWechatOpenidForH5('openid-new')
    // The identity is checked before the logout, so the empty one afterwards can be put down to
    // it. It holds the member's openid, not the one just passed in.
    expect(readWechatIdentity()).toEqual({ openid: 'openid-linxia' })
    useMemberStore().logout()
    expect(readWechatIdentity()).toEqual({})
  })
})

describe('Apple', () => {
  const { appleAuthLogin } = useLogin()
  // Signing out reports back at once, unless a test replaces that for a single call.
  const apple = { id: 'apple', logout: vi.fn((done: () => void) => done()) }
  const answer = (appleInfo: object) => { phone.answers.login = { appleInfo } }

  beforeEach(() => {
    phone.answers.getSystemInfoSync = { platform: 'ios' }
    // Stands in for the app runtime's list of login services, which hands over its result by
    // callback.
    vi.stubGlobal('plus', { oauth: { getServices: (found: (services: object[]) => void) => found([apple]) } })
  })

  // Family and given name are joined without a space, a nickname goes before both, and a plain
  // string is used as it is. Without a name an empty one is sent.
  it.each([
    [{ familyName: '林', givenName: '小满' }, '林小满'],
    [{ nickName: '满满', familyName: '林' }, '满满'],
    ['Lin', 'Lin'],
    [undefined, ''],
  ])('logs in under the name %j', async (fullName, nickname) => {
    answer({ identityToken: 'id', fullName })
    await appleAuthLogin()
    expect(bodies('apple/login')).toEqual([{ identity_token: 'id', authorization_code: '', nickname, email: '', avatar: '' }])
    expect(useMemberStore().token).not.toBe('')
  })

  // A sign-out that never reports back is given up after a limit. At 599 ms the sign-in hasn't
  // begun, and a second later it has run exactly once.
  it('signs in once, and also when the sign-out before never reports back', async () => {
    vi.useFakeTimers()
    answer({ identityToken: 'id' })
    apple.logout.mockImplementationOnce(() => {})
    void appleAuthLogin()
    await vi.advanceTimersByTimeAsync(599)
    expect(phone.asked('login')).toHaveLength(0)
    await vi.advanceTimersByTimeAsync(1000)
    expect(phone.asked('login')).toHaveLength(1)
    vi.useRealTimers()
  })

  it.each([
    ['an authorisation without content', {}, 'Apple 登录授权数据无效，请重试'],
    ['a cancelled sign-in', { errCode: 1001 }, undefined],
    ['a failed sign-in', { errCode: 1000 }, 'Apple 登录已取消'],
  ])('%s', async (_case, { errCode }: { errCode?: number }, text) => {
    answer({})
    // A failure is played by calling fail straight away. Code 1001 is the member's own cancelling
    // and stays silent, while 1000 shows a toast; neither sends a request to the shop.
    if (errCode) vi.spyOn(uni, 'login').mockImplementation(options => options?.fail?.({ errCode }))
    await appleAuthLogin()
    vi.restoreAllMocks()
    expect(phone.toasts()).toEqual(text ? [text] : [])
    expect(shop.log('apple/login')).toEqual([])
  })

  it('does nothing on other phones', async () => {
    // Overrides the ios set before each test of this group.
    phone.answers.getSystemInfoSync = { platform: 'android' }
    await appleAuthLogin()
    expect(phone.asked('login')).toEqual([])
  })
})
