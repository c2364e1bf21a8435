/*
 * Keeps who brought in whom and who earns from it, and offers both to other modules. The two
 * states are keyed by member id: `referrers` is filled by the two binding routes, while
 * `distributors` is only read here. A referral code is computed from the member id and never
 * stored, so finding its owner means computing the code of each member and comparing.
 */
import { saleThreshold, saleTiers } from '../data/fenxiao'
import { banner, heading, plain, titleBar } from '../designs'
import { body, fail, member, members, ok, worldState, type Api, type Call, type DemoMember } from '../kit'
import { modules } from '../modules'

// Assigned on import, which makes the design, the member centre entry and the posters available
// through `modules`.
modules.shop_fenxiao = {
  colors: ['#6A55B8', '#F0EFFB'],
  designs: {
    DIY_SHOP_FENXIAO_ZONE: {
      title: '推广专区',
      global: { topStatusBar: titleBar },
      items: [
        plain('ImageAds', { list: [banner('new-season', '推广专区', '分享好物，赚取佣金')], rounded: 12 }),
        plain('FenxiaoGoodsList', { source: 'all', num: 10, ...heading('热推好物', '/addon/shop_fenxiao/pages/goods') }),
      ],
    },
  },
  memberCentre: [{ title: '推广中心', url: '/addon/shop_fenxiao/pages/index', drawing: 'share', place: 65 }],
  posters: {
    fenxiao: () => ({ title: '蓝榆舍，陪它好好长大', note: '新鲜口粮与贴心用品', drawing: 'banners/new-season.svg', url: '/addon/shop/pages/index', from: 'invite' }),
    // Looks up the shop's poster only when one is drawn, so the shop module may load after this
    // one but must be there by then.
    fenxiao_goods: (param, call) => modules.shop!.posters!.shop_goods!(param, call),
  },
}

/** Member → who brought them in, and by what. */
export const referrers = worldState(() => ({ 2: { pid: 1, source: 'invite' } } as Record<number, { pid: number, source: string }>))

/**
 * Undefined both for a member without a referrer and for a pid that matches no member.
 */
export const referrerOf = (call: Call, id: number) => members(call).find(({ member_id }) => member_id === referrers(call)[id]?.pid)

/** Those who earn by bringing others, with their level and whether they have signed the agreement. */
export const distributors = worldState(() => ({ 1: { level: 2, signed: false } } as Record<number, { level: number, signed: boolean }>))

/** The logged-in distributor; anybody else is refused. */
export function distributor(call: Call): DemoMember {
  // Being in `distributors` is enough; whether the agreement is signed isn't checked here, so
  // callers that need it must look at `signed`.
  const current = member(call)
  if (!distributors(call)[current.member_id]) throw fail('您还不是服务商')
  return current
}

/**
 * Two digits are the minimum, not a limit: 1 gives LYS01 and 123 gives LYS123.
 */
export const codeOf = (id: number) => `LYS${String(id).padStart(2, '0')}`

export default function referral(api: Api) {
  api.get('shop_fenxiao/config', () => ok({
    fenxiao_config: { is_fenxiao: 1, is_bind_required: 0, community_share_only_self: 0 },
    sale_config: { condition: { order_money: saleThreshold }, reward: saleTiers },
  }))

  api.get('shop_fenxiao/fenxiao_member', (call) => {
    const { member_id } = member(call)
    const referrer = referrerOf(call, member_id)
    return ok({
      is_bind: Boolean(referrer),
      referrer_mobile: referrer?.mobile.replace(/(\d{3})\d{4}/, '$1****') ?? '',
      referrer_referral_code: referrer ? codeOf(referrer.member_id) : '',
      is_fenxiao: distributors(call)[member_id] ? 1 : 0,
    })
  })

  api.post('shop_fenxiao/fenxiao_member/bind_pid', async (call) => {
    const { member_id } = member(call)
    const { pid, source = '' } = await body(call)
    if (Number(pid) === member_id) return fail('不能绑定自己')
    // The first referrer stays. A later call changes nothing and still succeeds, unlike binding by
    // code, which reports that one is already bound.
    referrers(call)[member_id] ??= { pid: Number(pid), source }
    return ok()
  })

  api.post('shop_fenxiao/fenxiao_member/bind_referral_code', async (call) => {
    const { member_id } = member(call)
    const { referral_code = '' } = await body(call)
    // Codes are in capitals, so raising the input lets a member type theirs in small letters.
    const referrer = members(call).find(other => codeOf(other.member_id) === referral_code.toUpperCase())
    if (!referrer) return fail('推荐码不存在')
    if (referrer.member_id === member_id) return fail('不能绑定自己')
    // Checked last, so an unknown code or one's own is reported as such even to a member who is
    // already bound.
    if (referrers(call)[member_id]) return fail('您已绑定推荐人')
    referrers(call)[member_id] = { pid: referrer.member_id, source: 'invite' }
    return ok(null, '绑定成功')
  })
}
