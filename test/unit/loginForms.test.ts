/*
 * Checks the rules of the login forms: tables of typed input against the pure functions that find
 * faults, tidy names and codes or choose a way to log in, then the two helpers that keep state
 * between calls. Those are tested by the order of calls: a failed attempt must leave the way open
 * for another, while one underway or done must not.
 */
import { effectScope } from 'vue'
import { afterEach, describe, expect, it, vi } from 'vitest'
import type { SmsRequest } from '@/api/login'
import { newAccountFaults, smsFaults } from '@/app/pages/auth/faults'
import { chooseWay } from '@/app/pages/auth/loginWay'
import { useAuthForm } from '@/app/pages/auth/useAuthForm'
import { useSmsCode } from '@/hooks/useSmsCode'
import { codeOf } from '@/utils/copied'
import { mobileOrName } from '@/utils/mobile'
import { phone, shop } from './support/phone'

afterEach(() => { vi.useRealTimers() })

it.each([
  ['', '1234', 'mobilePlaceholder', ''],
  ['12345678901', '1234', 'mobileError', ''],
  ['1381234620', '', 'mobileError', 'codePlaceholder'],
  ['138123462077', '1234', 'mobileError', ''],
  ['13812346207', '1234', '', ''],
])('a number %j with the code %j', (mobile, mobile_code, ...faults) => {
  // The values come in the order number, code, and an empty string means no fault. Ten digits
  // without a code yield both faults at once.
  expect(Object.values(smsFaults({ mobile, mobile_code }))).toEqual(faults)
})

it.each([
  ['138 1234 6207', '13812346207'],
  ['+86 138-1234-6207', '13812346207'],
  ['008613812346207', '13812346207'],
  ['8613812346207', '13812346207'],
  ['１３８１２３４６２０７', '13812346207'],
  ['\u202d138 1234 6207\u202c', '13812346207'],
  [' linxia ', 'linxia'],
  ['linxia13812346207', 'linxia13812346207'],
  ['豆豆13812346207', '豆豆13812346207'],
  ['10086', '10086'],
])('what names a member, typed as %j, is %j', (typed, name) => {
  // Spaces, dashes, country prefixes, full-width digits and direction marks go when a mobile
  // number is left; a name that merely contains one stays as it is.
  expect(mobileOrName(typed)).toBe(name)
})

it.each([
  ['LYS01', 'LYS01'],
  [' LYS01 ', 'LYS01'],
  ['推荐码：LYS01，快来和我一起养猫', 'LYS01'],
  ['推荐码 ＬＹＳ０１', 'LYS01'],
  ['Referral code: LYS01', 'LYS01'],
  ['LYS:', 'LYS'],
])('of a friend\'s code that came as %j the field keeps %j', (pasted, code) => {
  // The slice stands for a field of five characters: if the label stayed, 'Referral code: LYS01'
  // would leave 'Refer'.
  expect(codeOf(pasted).slice(0, 5)).toBe(code)
})

it.each([
  ['', '', '', ['usernamePlaceholder', 'passwordPlaceholder', 'confirmPasswordPlaceholder']],
  ['13812346207', 'secret', 'secreT', ['usernameTips', '', 'confirmPasswordError']],
  ['+86 138 1234 6207', 'secret', 'secret', ['usernameTips', '', '']],
  ['doudou1', 'secret', 'secret', ['', '', '']],
])('a new account %j', (username, password, again, faults) => {
  // A mobile number is refused as an account name even when written with +86 and spaces, and the
  // repeated password must match in case, too.
  expect(Object.values(newAccountFaults({ username, password, again }))).toEqual(faults)
})

it.each([
  ['username', 1, 1, 'username'],
  [undefined, 1, 1, 'mobile'],
  [undefined, '1', '0', 'username'],
  ['username', 0, 1, 'mobile'],
  ['username', 0, 0, 'username'],
] as const)('asked for %j with accounts %j and numbers %j a page opens with %j', (asked, is_username, is_mobile, way) => {
  // Switches may come as strings, so '0' has to count as off although it is truthy. With both ways
  // off, the one asked for is kept.
  expect(chooseWay(asked, { is_username, is_mobile })).toBe(way)
})

it('sends a form once, and again only after a failure', async () => {
  const form = { mobile: '' }
  const { submit, errorOf } = useAuthForm(() => smsFaults({ ...form, mobile_code: '1234' }))
  // Five submits follow, but two calls: the first stops at the missing number, the second is
  // refused, one of the simultaneous pair goes out, and the last comes after success.
  const send = vi.fn().mockRejectedValueOnce(new Error('refused')).mockResolvedValue(undefined)
  await submit(send)
  expect(errorOf('mobile')).toBe('请输入手机号')
  expect(phone.toasts()).toEqual(['请输入手机号'])

  form.mobile = '13812346207'
  await submit(send)
  await Promise.all([submit(send), submit(send)])
  await submit(send)
  expect(send).toHaveBeenCalledTimes(2)
})

describe('the code by SMS', () => {
  const request: SmsRequest = { mobile: '13812346207', captcha_code: '8264', captcha_key: 'captcha', type: 'login' }
  // The scope lets the composable run outside a component.
  const useCode = () => effectScope().run(useSmsCode)!

  it('waits a minute before the next one, also on a phone that slept', async () => {
    vi.useFakeTimers()
    const { send, tips, canGetCode } = useCode()
    // Not awaited yet, so that the next call comes while this one is underway; that one must give
    // undefined and send nothing.
    const first = send(request)
    expect(await send(request)).toBeUndefined()
    expect(await first).toMatch(/^sms-/)
    expect([shop.log('send/mobile/login').length, tips.value]).toEqual([1, '60秒后重新获取'])
    vi.advanceTimersByTime(1000)
    expect(tips.value).toBe('59秒后重新获取')

    // The clock jumps without firing timers, as during sleep. With the second before, 59.5 s have
    // passed; 250 ms later 0.25 s is left and rounds up to 1, and another 250 ms ends the wait.
    vi.setSystemTime(Date.now() + 58_500)
    vi.advanceTimersByTime(250)
    expect(tips.value).toBe('1秒后重新获取')
    vi.advanceTimersByTime(250)
    expect([tips.value, canGetCode.value]).toEqual(['获取验证码', true])
  })

  it('can be asked for again at once when it was refused', async () => {
    const { send, canGetCode } = useCode()
    // A refusal gives false, unlike the key of a sent code or the undefined of a call that was
    // skipped, and starts no countdown.
    expect(await send({ ...request, captcha_code: '1' })).toBe(false)
    expect(canGetCode.value).toBe(true)
    expect(phone.toasts()).toEqual(['图形验证码不正确'])
  })
})
