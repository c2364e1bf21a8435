import { landing } from '../designs'
import { body, fail, member, members, ok, worldState, type Api } from '../kit'
import { modules } from '../modules'

modules.shop_fenxiao = {
  colors: ['#6A55B8', '#F0EFFB'],
  designs: { DIY_SHOP_FENXIAO_ZONE: landing('分销专区', 'new-season', '分享好物，赚取佣金') },
}

/** Member → the member who brought them in. */
export const referrers = worldState(() => ({ 2: 1 } as Record<number, number>))

const codeOf = (id: number) => `LYS${String(id).padStart(2, '0')}`

export default function referral(api: Api) {
  api.get('shop_fenxiao/config', () => ok({ fenxiao_config: { is_fenxiao: 1, is_bind_required: 0, community_share_only_self: 0 } }))

  api.get('shop_fenxiao/fenxiao_member', (call) => {
    const { member_id } = member(call)
    const referrer = members(call).find(other => other.member_id === referrers(call)[member_id])
    return ok({
      is_bind: Boolean(referrer),
      referrer_mobile: referrer?.mobile.replace(/(\d{3})\d{4}/, '$1****') ?? '',
      referrer_referral_code: referrer ? codeOf(referrer.member_id) : '',
      is_fenxiao: member_id === 1 ? 1 : 0,
    })
  })

  api.post('shop_fenxiao/fenxiao_member/bind_pid', async (call) => {
    const { member_id } = member(call)
    const pid = Number((await body(call)).pid)
    if (pid === member_id) return fail('不能绑定自己')
    referrers(call)[member_id] ??= pid
    return ok()
  })

  api.post('shop_fenxiao/fenxiao_member/bind_referral_code', async (call) => {
    const { member_id } = member(call)
    const { referral_code = '' } = await body(call)
    const referrer = members(call).find(other => codeOf(other.member_id) === referral_code.toUpperCase())
    if (!referrer) return fail('推荐码不存在')
    if (referrer.member_id === member_id) return fail('不能绑定自己')
    if (referrers(call)[member_id]) return fail('您已绑定推荐人')
    referrers(call)[member_id] = referrer.member_id
    return ok(null, '绑定成功')
  })
}
