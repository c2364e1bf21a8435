/*
 * Serves the distributor's own pages: profile, account, agreement, levels, application, goods to
 * share and team. Most routes begin by resolving the caller as a distributor, while the
 * application routes resolve a plain member, since an applicant isn't a distributor yet.
 * Distributor records, referrer bindings and applications are looked up by member id in state that
 * belongs to the call. Replies for the team mix members bound during the demo with prepared
 * friends, which only member 1 has.
 */
import { earned, ledgerOf } from '../accounts'
import { findGoods, goodsRow, isNewcomer, onSale, shownSku } from '../catalogue'
import { friends, levelName, levels, measures, type Friend, type Level } from '../data/fenxiao'
import type { Goods } from '../data/goods'
import { fail, member, members, moment, ok, picture, query, rows, worldState, type Api, type Call, type DemoMember } from '../kit'
import { yuan } from '../pricing'
import { inWithdrawal } from './cashOut'
import { pendingCommission } from './fenxiaoOrders'
import { codeOf, distributor, distributors, referrerOf, referrers } from './referral'

/**
 * Picks out three fields so that the rest of a member record, such as balances, stays out of
 * replies about other people.
 */
export const person = ({ nickname, username, headimg }: Pick<DemoMember, 'nickname' | 'username' | 'headimg'>) => ({ nickname, username, headimg })

/**
 * Both assertions rest on the data: the caller needs an entry in distributors, and its level must
 * be one of the level_ids in levels.
 */
const levelOf = (call: Call) => levels.find(({ level_id }) => level_id === distributors(call)[distributor(call).member_id]!.level)!

const commissionGet = (call: Call) => yuan(earned(ledgerOf(call, distributor(call), 'commission')))

/**
 * needs maps a measure's key to its target. Each pair becomes the description of that measure with
 * the target as a string in end_data.
 */
const conditionsOf = ({ needs }: Level) => Object.entries(needs).map(([key, end_data]) => ({ ...measures[key as keyof typeof measures], end_data: String(end_data) }))

/** Five percent of the price. */
export const commissionOf = (goods: Goods) => yuan(Math.round(shownSku(goods).price * 5))

function shareable(call: Call, goods: Goods) {
  // Rebuilt field by field, so additions to the catalogue row don't reach this reply unless they
  // are named here.
  const { goods_id, goods_name, sub_title, goods_cover_thumb_mid, goodsSku: { sku_id, show_price, show_type } } = goodsRow(call, goods)
  return { goods_id, goods_name, sub_title, goods_cover_thumb_mid, goodsSku: { sku_id, show_price, show_type }, commission: commissionOf(goods) }
}

/** Who came to 林小满 before the demo starts, and the members of the demo who were bound to whoever asks. */
function teamOf(call: Call) {
  const { member_id } = distributor(call)
  // Keeps the members whose referrer is the caller, the last in the member list first. The filter
  // has proved that the referrer entry exists, which is why source can be read with an assertion.
  // reverse works on the filtered copy.
  const bound = members(call).filter(other => referrers(call)[other.member_id]?.pid === member_id).reverse().map(other => ({
    ...person(other), is_fenxiao: distributors(call)[other.member_id] ? 1 : 0, fenxiao: null, create_time: other.create_time, source: referrers(call)[other.member_id]!.source,
  }))
  // Gives a prepared friend the same shape as a bound member. Without a level the friend is no
  // distributor and fenxiao_level is null; by names the person in between. An empty head is passed
  // on as it is, so no picture path is built from it.
  const shown = ({ nickname, username, head, source, days, level, by }: Friend) => ({
    nickname, username, headimg: head && picture(`people/${head}.svg`), is_fenxiao: level ? 1 : 0, source, create_time: moment(days),
    fenxiao: { fenxiao_level: level ? { level_name: levelName(level) } : null, member: by ? { nickname: by } : null },
  })
  // Friends without by count as direct and those with by as indirect. Members bound during the
  // demo are always direct.
  const former = member_id === 1 ? friends : []
  return { direct: [...bound, ...former.filter(({ by }) => !by).map(shown)], indirect: former.filter(({ by }) => by).map(shown) }
}

/** Member → when they applied. Nobody decides in the demo. */
const applications = worldState(() => ({} as Record<number, string>))

/**
 * Returns the reason for refusing, or an empty string when the member may apply. The check route
 * and the apply route both use it, so what is announced and what is enforced stay the same.
 */
function refusalOf(call: Call) {
  if (distributors(call)[member(call).member_id]) return '您已是服务商'
  return isNewcomer(call) ? '完成首个订单后即可申请' : ''
}

export default function fenxiao(api: Api) {
  api.get('shop_fenxiao/fenxiao/info', (call) => {
    const current = distributor(call)
    const { level_name, team_rate } = levelOf(call)
    return ok({ member_id: current.member_id, member: { ...person(current), commission_get: commissionGet(call) }, fenxiao_level: { level_name, team_rate } })
  })
  api.get('shop_fenxiao/fenxiao/detail', call => ok({ member: person(distributor(call)), agent_level: { name: '金牌渠道', discount: '8.50' } }))
  api.get('shop_fenxiao/fenxiao/account', call => ok({
    commission: distributor(call).commission, commission_cash_outing: inWithdrawal(call, 'commission'), unsettlement: pendingCommission, commission_get: commissionGet(call),
  }))
  api.get('shop_fenxiao/referral_code', call => ok({ referral_code: codeOf(Number(query(call).member_id)) }))

  api.get('shop_fenxiao/fenxiao/agreement', call => ok({
    is_sign: distributors(call)[distributor(call).member_id]!.signed ? 1 : 0,
    title: '蓝榆舍推广协议',
    content: '<h3>怎样推广</h3><p>把商品、会员卡或邀请分享给朋友。朋友通过你的分享下单，你就能得到佣金。</p><h3>佣金</h3><p>佣金在订单完成后第7天结算，可以提现或转入余额。退款的订单不计佣金。</p><h3>请不要</h3><p>夸大商品功效、冒充蓝榆舍工作人员，或用机器批量发送分享。违反约定的，蓝榆舍可以取消推广资格。</p>',
  }))
  api.post('shop_fenxiao/fenxiao/agreement/sign', (call) => {
    // Changes the stored record in place; the agreement route reads the same flag as is_sign.
    distributors(call)[distributor(call).member_id]!.signed = true
    return ok()
  })

  api.get('shop_fenxiao/level', (call) => {
    const mine = levelOf(call)
    // Unlocking compares ids, so level_id has to rise with rank. For a member at level_id 2, ids 1
    // and 2 are unlocked, 3 isn't, and only 2 is current.
    return ok(levels.map(({ level_id, level_name }) => ({ level_id, level_name, is_current: level_id === mine.level_id ? 1 : 0, is_unlock: level_id <= mine.level_id ? 1 : 0 })))
  })
  api.get('shop_fenxiao/level/:id', (call) => {
    const level = levels.find(({ level_id }) => level_id === Number(call.req.param('id')))
    if (!level) return fail('等级不存在')
    const { level_id, level_name, upgrade_type } = level
    return ok({ level_id, level_name, upgrade_type, condition: conditionsOf(level) })
  })

  api.get('shop_fenxiao/apply/info', (call) => {
    const referrer = referrerOf(call, member(call).member_id)
    return ok({ referrer: referrer ? person(referrer) : null })
  })
  api.get('shop_fenxiao/apply/check', (call) => {
    const reason = refusalOf(call)
    return ok({ is_apply: reason ? 0 : 1, reason })
  })
  api.get('shop_fenxiao/apply/get_check', (call) => {
    // No application gives null, which tells the page apart from one that is still waiting with
    // status 0.
    const create_time = applications(call)[member(call).member_id]
    return ok(create_time ? { status: 0, reason: '', create_time } : null)
  })
  api.post('shop_fenxiao/apply', (call) => {
    const { member_id } = member(call)
    const reason = refusalOf(call)
    // Eligibility comes first, then the duplicate check. An entry isn't removed anywhere here, so
    // a second application keeps being refused and the first time stands.
    if (reason) return fail(reason)
    if (applications(call)[member_id]) return fail('您的申请正在审核，请勿重复提交')
    applications(call)[member_id] = moment()
    return ok()
  })

  api.get('shop_fenxiao/goods/pages_of_share', call => ok(rows(onSale.map(goods => shareable(call, goods)), query(call))))
  api.get('shop_fenxiao/goods/components', (call) => {
    const { num, goods_ids = [] } = query<{ num?: string, goods_ids?: string[] | string }>(call)
    // One id may come as a plain string and several as an array; flat makes both a list, and
    // filter drops empty strings.
    const ids = [goods_ids].flat().filter(Boolean)
    // Without ids all goods on sale are used. Ids that are given but unknown drop out, and if none
    // is known the list stays empty instead of falling back.
    const chosen = ids.length ? ids.flatMap(id => findGoods(id) ?? []) : onSale
    return ok(chosen.slice(0, Number(num) || 10).map(goods => shareable(call, goods)))
  })

  api.get('shop_fenxiao/fenxiao/team', (call) => {
    const { source } = query(call)
    const { direct, indirect } = teamOf(call)
    // A missing or empty source lets every row through.
    const wanted = (row: { source: string }) => !source || row.source === source
    return ok({ direct: direct.filter(wanted), indirect: indirect.filter(wanted) })
  })
  api.get('shop_fenxiao/fenxiao/child_fenxiao', (call) => {
    // Only direct friends with a level are listed, which is what makes the level assertion below
    // hold. A friend without brought gets 0 people, 0 orders and '0.00'.
    const below = distributor(call).member_id === 1 ? friends.filter(({ level, by }) => level && !by) : []
    return ok(below.map(({ nickname, username, head, days, level, brought: [people, orders, money] = [0, 0, '0.00'] }) => ({
      member: { nickname, username, headimg: head && picture(`people/${head}.svg`) }, fenxiao_level: { level_name: levelName(level!) }, create_time: moment(days),
      child_fenxiao_num: people, fenxiao_order_num: orders, fenxiao_total_order: money,
    })))
  })
}
