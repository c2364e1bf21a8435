/*
 * Takes the one-tap login from consent through getting ready and the carrier's view to the shop,
 * with the carrier replaced by mocks. start() goes through these steps in order; a failure ends it
 * with a message or, when the member chose to leave, in silence. Consent and readiness outlive a
 * single start(), so the number of calls shows which steps were skipped.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { UniverifyOptions } from '@/hooks/useUniverify'
import { useMemberStore } from '@/stores/member'
import { phone, shop } from './support/phone'

const FAILED = '一键登录失败，请改用短信登录'

/** The carrier's service: how often it was asked to get ready, and what its view answers. */
const carrier = {
  preLogin: vi.fn(({ success }: Record<'success' | 'fail', () => void>) => success()),
  login: vi.fn(),
  close: vi.fn(),
}
const answers = (result: object) => carrier.login.mockImplementation(({ success }) => success(result))
const fails = (failure: object) => carrier.login.mockImplementation(({ fail }) => fail(failure))
const good = { authResult: { access_token: 'token', openid: 'id' } }

let start: (options?: UniverifyOptions) => Promise<void>

beforeEach(async () => {
  // Consent and readiness last as long as the loaded modules, so the imports below must come after
  // this reset or a test would inherit them from the one before.
  vi.resetModules()
  vi.clearAllMocks()
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.stubEnv('UNI_PLATFORM', 'app')
  Object.assign(uni, { getUniverifyManager: () => carrier })
  phone.answers.showModal = { confirm: true }
  // Clearing the mocks leaves their implementations in place, so a failure set by an earlier test
  // would stay without this.
  answers(good)
  // Every test is a new run of the app.
  ;(await import('@/app/callbacks')).answerCallbacks()
  start = (await import('@/hooks/useUniverify')).useUniverify().start
  return () => {
    vi.useRealTimers()
    vi.unstubAllEnvs()
  }
})

it('asks once a run, gets ready and logs in with what the carrier vouches for', async () => {
  phone.answers.showModal = { confirm: false }
  await start()
  expect(carrier.preLogin).not.toHaveBeenCalled()
  phone.answers.showModal = { confirm: true }
  await start()
  await start()
  expect(phone.asked('showModal')).toHaveLength(2)
  // Consent lasts, so the third start() asks nothing. Being ready is used up by a login, so that
  // start() gets ready once more.
  expect(carrier.preLogin).toHaveBeenCalledTimes(2)
  expect(shop.log('login/univerify')[0].body).toEqual({ access_token: 'token', openid: 'id' })
  expect(carrier.close).toHaveBeenCalledTimes(2)
  expect(useMemberStore().info?.member_id).toEqual(1)
})

// The first start() ends without the carrier's view and hands over its continuation; calling that
// goes on to the login without a second question.
it('goes on after consent was given', async () => {
  let restart = async () => {}
  await start({ agreementShow: true, isAgree: false, onNeedAgree: (again) => { restart = again } })
  expect(carrier.login).not.toHaveBeenCalled()
  await restart()
  expect(carrier.login).toHaveBeenCalledTimes(1)
  expect(phone.asked('showModal')).toHaveLength(1)
})

// Being ready lasts ten minutes: at 599999 ms it still holds, at 600000 ms start() has to ask
// again.
it.each([[599_999, 1], [600_000, 2]])('%i ms after getting ready the carrier has been asked %i times', async (age, times) => {
  const { useUniverify } = await import('@/hooks/useUniverify')
  await useUniverify().preLogin()
  vi.setSystemTime(Date.now() + age)
  await start()
  expect(carrier.preLogin).toHaveBeenCalledTimes(times)
})

// The view's codes may be numbers or strings, under code or errCode, and its answer nested or
// flat. An empty openId counts as missing.
it.each([
  ['the member cancels', () => fails({ code: 30003 }), undefined],
  ['the member wants another way', () => fails({ errCode: '30002' }), undefined],
  ['the service is off', () => fails({ code: '1000' }), FAILED],
  ['something unknown fails', () => fails({}), FAILED],
  ['the view gives no openid', () => answers({ accessToken: 'token', openId: '' }), '一键登录授权数据无效，请改用短信登录'],
  ['the carrier isn’t ready', () => carrier.preLogin.mockImplementationOnce(({ fail }) => fail()), '一键登录预登录失败，请改用短信登录'],
  ['the server gives no token', () => shop.trouble({ path: 'login/univerify', data: null }), FAILED],
  ['the server refuses', () => shop.trouble({ path: 'login/univerify', code: 0, msg: '号码已停用' }), '号码已停用'],
])('when %s', async (_case, happen, text) => {
  happen()
  await start()
  expect(phone.toasts()).toEqual(text ? [text] : [])
  expect(useMemberStore().token).toBe('')
})

it('a carrier that never answers ends the wait for it', async () => {
  // The setup faked the clock alone; here the timer that ends the wait has to be moved as well.
  vi.useRealTimers()
  vi.useFakeTimers()
  carrier.preLogin.mockImplementationOnce(() => {})
  const login = start()
  await vi.advanceTimersByTimeAsync(10_000)
  await login
  expect(phone.toasts()).toEqual(['一键登录预登录失败，请改用短信登录'])
})
