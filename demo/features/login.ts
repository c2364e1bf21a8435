/*
 * Opens accounts and logs members in by password, text message, WeChat, Apple or one tap, and
 * binds or resets what those ways need. Whichever way is taken, a known member or one fresh from
 * `join` goes to `enter`, which answers with the token. Text message logins need two calls:
 * `send/mobile` checks the captcha and returns a key, then the form is checked by `checkSms`,
 * which yields the number. WeChat may need two as well, because a stranger's `openid` goes back to
 * the phone and returns with `register/mobile`.
 */
import { body, fail, guestOrMember, login, logout, member, members, moment, ok, query, worldState, type Api, type Call, type DemoMember } from '../kit'
import { checkSms, MOBILE, sendSms, type SmsForm } from '../sms'
import { referrers } from './referral'

/**
 * Text, not a number: the captcha route draws it figure by figure, and `send/mobile` compares it
 * with `===`.
 */
const CAPTCHA = '8264'
/** The number of the phone in use, for one-tap logins. */
const PHONE = '13812346207'

/**
 * `wxapp/login` hands these out for a person without an account, and `register/mobile` takes them
 * back.
 */
interface WechatForm { openid?: string, nickname?: string, avatar?: string }

/** Identity token of the phone's maker → member. */
const appleMembers = worldState(() => ({} as Record<string, number>))

/**
 * Accounts without a number hold an empty string, so the test for `mobile` keeps an empty search
 * from finding one of them.
 */
const byMobile = (call: Call, mobile: string) => members(call).find(member => mobile && member.mobile === mobile)

/** Opens an account. Who was sent by a friend counts for them. */
async function join(call: Call, fields: Partial<DemoMember>): Promise<DemoMember> {
  const all = members(call)
  // One above the highest id, which also goes into the names: 12 gives `member12` and `榆友0012`.
  const number = Math.max(...all.map(member => member.member_id)) + 1
  const joined: DemoMember = {
    member_id: number, username: `member${number}`, password: '', nickname: `榆友${String(number).padStart(4, '0')}`, headimg: 'upload/people/member-5.svg',
    mobile: '', sex: 0, sex_name: '保密', birthday: '', balance: '0.00', money: '0.00', point: 0, commission: '0.00',
    wx_openid: '', form_id: 4, form_record_id: 0, create_time: moment(), end_time: '', member_level: 1, growth: 0,
  }
  // Empty and missing fields are skipped, so the values above stay. A WeChat form without a
  // nickname therefore still leaves the member with a name.
  for (const [key, value] of Object.entries(fields)) if (value) Object.assign(joined, { [key]: value })
  all.push(joined)
  // Reads the body a second time after the route has done so, which spares each route passing on
  // who sent the newcomer. A `pid` that is missing or 0 leaves no entry, and `friendsOf` in
  // invitation.ts then counts the member for nobody.
  const { pid, from = '' } = await body(call)
  if (Number(pid)) referrers(call)[number] = { pid: Number(pid), source: from }
  return joined
}

const enter = (call: Call, { member_id }: DemoMember, msg = '登录成功') => ok({ token: login(call, member_id) }, msg)

/**
 * Renames the form's fields to the member's. Those not sent come out undefined, and `join` ignores
 * them.
 */
const wechatFields = ({ openid, nickname, avatar }: WechatForm) => ({ wx_openid: openid, nickname, headimg: avatar })

export default function loginFeature(api: Api) {
  api.get('captcha', () => {
    // Places the figures at x 18, 44, 70 and 96, by turns higher and lower and tilted left and
    // right.
    const figures = [...CAPTCHA].map((figure, index) =>
      `<text x="${18 + index * 26}" y="${30 + index % 2 * 6}" rotate="${index % 2 ? 14 : -12}" fill="#255A99">${figure}</text>`)
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 130 48" font-family="monospace" font-size="28" font-weight="700">
      <rect width="130" height="48" fill="#E9F1F8"/>${figures.join('')}<path d="M4 34Q40 6 72 28T126 14" fill="none" stroke="#9CC4E6" stroke-width="3"/></svg>`
    // `btoa` throws on characters beyond Latin-1, so the drawing must not contain Chinese text.
    return ok({ captcha_key: 'captcha', img: `data:image/svg+xml;base64,${btoa(svg)}` })
  })

  api.post('send/mobile/:type', async (call) => {
    const { mobile = '', captcha_code } = await body(call)
    if (!MOBILE.test(mobile)) return fail('请输入正确的手机号')
    if (captcha_code !== CAPTCHA) return fail('图形验证码不正确')
    const known = byMobile(call, mobile)
    // Registering needs a number that is still free, a forgotten password one that is known. Other
    // types, such as a plain login, go on in either case.
    if (call.req.param('type') === 'register' && known) return fail('该手机号已注册，请直接登录')
    if (call.req.param('type') === 'find_pass' && !known) return fail('该手机号尚未注册')
    return ok({ key: sendSms(call, mobile) }, '验证码已发送')
  })

  api.post('login/username', async (call) => {
    const { username, password } = await body(call)
    // The name may be the username or the mobile number. An empty one is ruled out first, as it
    // would match members without a number.
    const found = members(call).find(member => username && [member.username, member.mobile].includes(username))
    // Accounts opened by text message or WeChat have an empty password. Asking for one that isn't
    // empty keeps them from being entered with a blank field.
    return found?.password && found.password === password ? enter(call, found) : fail('账号或密码不正确')
  })

  api.post('login/mobile', async (call) => {
    const mobile = checkSms(call, await body<SmsForm>(call))
    // A number nobody has yet opens an account on the spot, so this route also registers.
    return enter(call, byMobile(call, mobile) ?? await join(call, { mobile }))
  })

  api.post('register/username', async (call) => {
    const form = await body<SmsForm & { username?: string, password?: string }>(call)
    const { username = '', password = '' } = form
    if (!username) return fail('请输入账号')
    // `login/username` searches mobile numbers too, so a username of digits alone could be
    // mistaken for somebody's number.
    if (/^\d+$/.test(username)) return fail('账号不能是纯数字')
    if (password.length < 6) return fail('密码至少6位')
    if (members(call).some(member => member.username === username)) return fail('该账号已被使用，请换一个')
    // The mobile number is optional here. Without it no code is checked, and `byMobile` finds
    // nobody for the empty string.
    const mobile = form.mobile ? checkSms(call, form) : ''
    if (byMobile(call, mobile)) return fail('该手机号已注册，请直接登录')
    return enter(call, await join(call, { username, password, mobile }), '注册成功')
  })

  api.post('register/mobile', async (call) => {
    const form = await body<SmsForm & WechatForm>(call)
    const mobile = checkSms(call, form)
    const known = byMobile(call, mobile)
    // With an `openid` a known number is no obstacle: the WeChat account is tied to the existing
    // member, who is logged in. Without one, the person is sent to the login.
    if (known && !form.openid) return fail('该手机号已注册，请直接登录')
    if (known) known.wx_openid = form.openid!
    return enter(call, known ?? await join(call, { mobile, ...wechatFields(form) }), '注册成功')
  })

  api.post('password/reset', async (call) => {
    const form = await body<SmsForm & { password?: string }>(call)
    const found = byMobile(call, checkSms(call, form))
    if (!found) return fail('该手机号尚未注册')
    if ((form.password ?? '').length < 6) return fail('密码至少6位')
    // Also gives a first password to accounts opened without one, which can then use
    // `login/username` with their number.
    found.password = form.password!
    return ok(null, '密码修改成功')
  })

  // The code "linxia" belongs to a member; with any other a person comes who has no account yet.
  api.post('wxapp/login', async (call) => {
    const { code } = await body(call)
    if (!code) return fail('微信授权失败，请重试')
    const openid = `openid-${code}`
    const found = members(call).find(member => member.wx_openid === openid)
    // A stranger gets no token and no account yet, just the details that `register/mobile` needs
    // to open one.
    return found ? enter(call, found) : ok({ openid, unionid: `unionid-${code}`, nickname: '微信用户', avatar: 'upload/people/member-4.svg' })
  })

  api.post('apple/login', async (call) => {
    const { identity_token, nickname } = await body(call)
    if (!identity_token) return fail('苹果授权失败，请重试')
    // An unknown token looks up undefined, which is no member's id. A member with an `end_time`
    // isn't found either; a new account is opened then, and the token is pointed at it below.
    const found = members(call).find(member => member.member_id === appleMembers(call)[identity_token] && !member.end_time)
    const entered = found ?? await join(call, { nickname })
    appleMembers(call)[identity_token] = entered.member_id
    return enter(call, entered)
  })

  api.post('login/univerify', async (call) => {
    const { access_token } = await body(call)
    return access_token ? enter(call, byMobile(call, PHONE) ?? await join(call, { mobile: PHONE })) : fail('本机号码验证失败，请换一种方式登录')
  })

  api.put('wechat/update_openid_h5', async (call) => {
    // From here on `wxapp/login` finds this member by the new value. A body without one clears the
    // binding.
    member(call).wx_openid = (await body(call)).wx_openid ?? ''
    return ok()
  })

  api.put('member/mobile', async (call) => {
    const form = await body<SmsForm>(call)
    const current = member(call)
    // With a code alone the phone's own service has vouched for the number.
    const mobile = form.mobile ? checkSms(call, form) : '13700006207'
    // The member's own number may be bound again. Two accounts must not share one, because
    // `byMobile` returns the first it meets.
    if (members(call).some(other => other !== current && other.mobile === mobile)) return fail('该手机号已绑定其他账号')
    current.mobile = mobile
    return ok(null, '绑定成功')
  })

  api.get('member_mobile_exist', (call) => {
    const { openid } = query(call)
    // Says 1 only if the member with this `openid` has a number as well. The first test keeps an
    // empty `openid` from matching members without WeChat.
    return ok({ member_mobile_exist: members(call).some(member => openid && member.wx_openid === openid && member.mobile) ? 1 : 0 })
  })

  api.put('auth/logout', (call) => {
    // A guest has nothing to end, so the answer is the same with or without a login.
    if (guestOrMember(call)) logout(call)
    return ok(null, '已退出登录')
  })
}
