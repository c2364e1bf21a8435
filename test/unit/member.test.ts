/*
 * Drives the member store against a simulated phone and shop, and checks both what the store holds
 * and what is left in storage or sent to the server. A login is a token in storage; reading the
 * member fills in the rest, and a logout takes all of it away again. Most cases turn on timing:
 * delayed replies make an old login's answer arrive after a new login has begun, and it must then
 * change nothing.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useMemberStore } from '@/stores/member'
import { takeIdentity } from '@/stores/identity'
import { phone, shop } from './support/phone'

const cat = { member_id: 1, nickname: '林夏', mobile: '13800000000' }
const LOGIN_KEYS = [
  'wapToken', 'wap_member_info', 'unionid', 'isBindMobile', 'nickname', 'avatar',
  'wap_member_mobile', 'wap_member_id', 'wap_member_not_control_mobile',
]

// The token is stored before a test first asks for the store, which starts out logged in with it.
// The replies set here are defaults: a test that calls shop.trouble for the same path gets its own
// reply first.
beforeEach(() => {
  phone.storage.set('wapToken', 'first')
  shop.trouble({ path: 'member/member', data: cat }, { path: 'auth/logout', data: {} })
})

describe('reading the member', () => {
  // Ten calls start before a reply can come. They share one request, yet each caller's callback is
  // run. The reply isn't kept for later callers: a call after it has arrived sends a second
  // request.
  it('shares one request among all who ask at once', async () => {
    const store = useMemberStore()
    const told = vi.fn()
    const results = await Promise.all(Array.from({ length: 10 }, () => store.getMemberInfo(told)))
    expect(results).toEqual(Array(10).fill(true))
    expect(told).toHaveBeenCalledTimes(10)
    expect(shop.log('member/member')).toHaveLength(1)
    expect(phone.storage.get('wap_member_info')).toEqual(cat)
    await store.getMemberInfo()
    expect(shop.log('member/member')).toHaveLength(2)
  })

  // The first reply has an empty number, so the mark stays and no number is stored. The second has
  // one: the mark goes and the number is stored. With times set to 1, a reply is used up and the
  // next in the list takes over.
  it('keeps the marks of a missing phone number until there is one', async () => {
    phone.storage.set('isBindMobile', true)
    shop.trouble({ path: 'member/member', data: { ...cat, mobile: '' }, times: 1 }, { path: 'member/member', data: cat })
    await useMemberStore().getMemberInfo()
    expect([phone.storage.has('isBindMobile'), phone.storage.has('wap_member_mobile')]).toEqual([true, false])
    await useMemberStore().getMemberInfo()
    expect([phone.storage.has('isBindMobile'), phone.storage.has('wap_member_mobile')]).toEqual([false, true])
  })

  // The login ends when the server answers that there is no such member or login. Faults that say
  // nothing about the member keep the token, and so does a refusal when the read was forced.
  it.each([
    ['a refusal', { code: 0, msg: '会员不存在' }, false, true],
    ['an ended login', { code: 401 }, false, true],
    ['success without a member', { data: null }, false, true],
    ['a refusal to a forced read', { code: 0 }, true, false],
    ['a closed site', { code: 402 }, false, false],
    ['a fault of the server', { code: 500 }, false, false],
    ['an error page', { text: '<h1>502</h1>', status: 502 }, false, false],
    ['no answer', { noAnswer: true }, false, false],
  ])('%s (%j, forced: %s) ends the login: %s', async (_, trouble, force, ends) => {
    const store = useMemberStore()
    const told = vi.fn()
    shop.trouble({ path: 'member/member', ...trouble })
    expect(await store.getMemberInfo(told, force)).toBe(false)
    expect(told).not.toHaveBeenCalled()
    expect(store.token).toBe(ends ? '' : 'first')
    await vi.waitFor(() => expect(shop.log('auth/logout')).toHaveLength(ends ? 1 : 0))
  })

  // The reply for the first token is held back 30 ms and arrives after that for the second. It
  // must report false and skip its callback, or member 1 would overwrite member 2 in the store and
  // on the phone.
  it('drops the reply for a member who left, whichever comes first', async () => {
    const store = useMemberStore()
    shop.trouble({ path: 'member/member', data: cat, late: 30, times: 1 }, { path: 'member/member', data: { member_id: 2 } })
    const told = vi.fn()
    const first = store.getMemberInfo(told)
    const second = store.setToken('second')
    expect(await Promise.all([first, second])).toEqual([false, true])
    expect(told).not.toHaveBeenCalled()
    expect(store.info).toEqual({ member_id: 2 })
    expect(phone.storage.get('wap_member_id')).toBe(2)
  })

  // A forced read doesn't join the one under way but takes its place. The older reply is a
  // refusal, which would end the login if it still counted.
  it('lets the failure of a replaced read log nobody out', async () => {
    const store = useMemberStore()
    shop.trouble({ path: 'member/member', code: 0, late: 30, times: 1 }, { path: 'member/member', data: cat })
    const replaced = store.getMemberInfo()
    await store.getMemberInfo(null, true)
    expect(await replaced).toBe(false)
    expect(store.info).toEqual(cat)
  })

  // Storage is emptied before the store is first used. A guest gets undefined at once, not a
  // promise, so a caller can't chain on the result unchecked.
  it('asks nothing for a guest', () => {
    phone.storage.clear()
    expect(useMemberStore().getMemberInfo()).toBeUndefined()
    expect(shop.log()).toEqual([])
  })
})

describe('logging out', () => {
  // The keys are gone as soon as logout returns, while the step to the home page waits for the
  // request to end, here by failing after 20 ms. The request still carries the old token, though
  // storage no longer has it. A second logout finds no token and sends nothing.
  it('clears the phone at once and goes home when the server has answered', async () => {
    const store = useMemberStore()
    LOGIN_KEYS.forEach(key => phone.storage.set(key, 'first'))
    shop.trouble({ path: 'auth/logout', noAnswer: true, late: 20 })
    store.logout(true)
    expect(LOGIN_KEYS.filter(key => phone.storage.has(key))).toEqual([])
    expect(phone.storage.get('autoLoginLock')).toBe(true)
    expect(phone.asked('switchTab')).toEqual([])
    await vi.waitFor(() => expect(phone.asked('switchTab')).toMatchObject([{ url: '/app/pages/index/index' }]))
    expect(shop.log('auth/logout')).toMatchObject([{ method: 'PUT', headers: { token: 'first' } }])
    store.logout()
    expect(shop.log('auth/logout')).toHaveLength(1)
  })

  it('touches neither the login nor the page of who logged in meanwhile', async () => {
    const store = useMemberStore()
    shop.trouble({ path: 'auth/logout', data: {}, late: 20 }, { path: 'member/member', data: cat })
    store.logout(true)
    await store.setToken('second')
    // Waits 40 ms, longer than the 20 ms of the logout reply, so that its late effects would show
    // by now.
    await new Promise(resolve => setTimeout(resolve, 40))
    expect(phone.storage.get('wapToken')).toBe('second')
    expect(phone.asked('switchTab')).toEqual([])
  })
})

// An identity taken with member set stops holding once the member becomes known, while a plain one
// goes on. Setting the same token again doesn't end a login, but a logout does, even if the same
// token follows. Comparing token texts would therefore not be enough.
it('tells whether a login still holds', async () => {
  const store = useMemberStore()
  const login = takeIdentity()
  const withMember = takeIdentity({ member: true })
  await store.setToken('first')
  expect([login.holds(), withMember.holds(), takeIdentity().memberId]).toEqual([true, false, '1'])
  store.logout()
  await store.setToken('first')
  expect(login.holds()).toBe(false)
})
