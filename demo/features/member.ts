/*
 * Sends members their own profile, joined with commission figures from the ledger and from pending
 * withdrawals, and changes one profile field at a time.
 */
import { earned, ledgerOf } from '../accounts'
import { body, fail, member, ok, type Api } from '../kit'
import { yuan } from '../pricing'
import { inWithdrawal } from './cashOut'

/**
 * The place in this list is the number stored as `sex`.
 */
const SEXES = ['保密', '男', '女']

export default function memberFeature(api: Api) {
  api.get('member/member', (call) => {
    // Takes the password out, so it never goes along with the profile.
    const { password: _, ...profile } = member(call)
    const commission = ledgerOf(call, member(call), 'commission')
    return ok({ ...profile, commission_get: yuan(earned(commission)), commission_cash_outing: inWithdrawal(call, 'commission') })
  })

  api.put('member/field', async (call) => {
    const current = member(call)
    const { field, value } = await body<{ field?: string, value?: unknown }>(call)
    const text = String(value ?? '').trim()
    if (field === 'sex') {
      // Accepts the word or the number: '女' and '2' both give 2, while unknown text and negative
      // numbers give 0.
      const sex = Math.max(0, SEXES.includes(text) ? SEXES.indexOf(text) : Number(text) || 0)
      Object.assign(current, { sex, sex_name: SEXES[sex] ?? SEXES[0] })
    }
    else if (field === 'nickname' || field === 'headimg' || field === 'birthday') {
      if (!text) return fail('内容不能为空')
      if (field === 'nickname' && text.length > 20) return fail('昵称最多20个字')
      // Written as a negation because a date that can't be read gives NaN, and every comparison
      // with NaN is false. A plain `>` would let it through.
      if (field === 'birthday' && !(Date.parse(text) <= Date.now())) return fail('生日不能晚于今天')
      current[field] = text
    }
    else {
      return fail('不能修改该项资料')
    }
    return ok(null, '修改成功')
  })

  api.post('member/page_visit', () => ok())
}
