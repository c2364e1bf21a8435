import type { AreaAgentInfo, AreaLevelTerms } from '../api'

const wholeYuan = (amount: number | string | undefined) => Math.round(Number(amount ?? NaN))

/** How far a member meets what a level asks for: the ordered sum in percent, and whether they may apply. */
export function qualify(terms?: AreaLevelTerms, member?: AreaAgentInfo) {
  if (!terms || !member) return { percent: 0, satisfied: false }
  const asked = wholeYuan(terms.order_money ?? 0)
  const percent = asked ? Math.min(100, Math.round((100 * wholeYuan(member.order_money)) / asked) || 0) : 100

  const ordered = new Set(member.order_goods_id?.map(String))
  const hasGoods = (terms.order_goods_id ?? []).every(id => ordered.has(String(id)))

  const conditions = [percent === 100, hasGoods]
  return { percent, satisfied: Number(terms.up_type) === 0 ? conditions.includes(true) : !conditions.includes(false) }
}
