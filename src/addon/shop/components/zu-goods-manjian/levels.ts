import { formatMoney } from '@/utils/money'
import type { ManjianPromotion, ManjianRule } from '../../cart'

export interface ShownLevel {
  /** What has to be bought for it. */
  limit: string
  goods: NonNullable<ManjianRule['goods']>
  give: { label: string; content: string }[]
  coupon: string[]
}

export interface ShownPromotion {
  name: string
  levels: ShownLevel[]
}

/** Whether the server has filled in a value; the text "0.00" counts. */
const given = <Value>(value: Value | undefined | null): value is Value => Boolean(value)

function readLevel(rule: ManjianRule, conditionType?: string): ShownLevel {
  const give: ShownLevel['give'] = []
  if (rule.is_discount && given(rule.discount_money)) {
    const off = Number(rule.discount_type) === 1 ? `减${formatMoney(rule.discount_money)}元` : `打${rule.discount_money}折`
    give.push({ label: '满减', content: `订单金额${off}` })
  }
  if (rule.is_free_shipping) give.push({ label: '包邮', content: '商品包邮' })
  if (rule.is_give_point && given(rule.point)) give.push({ label: '积分', content: `送${rule.point}积分` })
  if (rule.is_give_balance && given(rule.balance)) give.push({ label: '余额', content: `送${formatMoney(rule.balance)}余额` })

  return {
    limit: conditionType === 'over_n_yuan' ? `门槛满${formatMoney(rule.limit)}元` : `门槛满${rule.limit}件`,
    goods: rule.is_give_goods ? (rule.goods ?? []) : [],
    give,
    coupon: rule.is_give_coupon ? (rule.coupon ?? []).map(({ num, coupon_name }) => `${num}张${coupon_name}优惠券`) : [],
  }
}

/** The promotions of a goods row in words: all levels that aren't hidden, or the one level that an order has reached. */
export const readPromotions = (promotions: ManjianPromotion[] | undefined, key: string): ShownPromotion[] =>
  (promotions ?? []).map(({ manjian_name, condition_type, rule, rule_json }) => {
    const rules = key === 'rule_json' ? rule_json : rule && [rule]
    return {
      name: manjian_name,
      levels: (rules ?? []).filter(({ is_show = true }) => is_show).map(level => readLevel(level, condition_type)),
    }
  })
