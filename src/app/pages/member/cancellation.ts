import type { CancelCheckResult } from '@/api/member'
import { translate } from '@/locale'

const asText = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/** The member's AI points, and what becomes of them. */
export function aiPointsOf({ items = [], ai_point_policy: policy = {} }: CancelCheckResult) {
  const { value, paid, gift } = items.find(({ key }) => key === 'ai_point') ?? {}
  const rules = asText(policy.rule_url)
  return {
    value: Number(value ?? 0),
    paid: Number(paid ?? 0),
    gift: Number(gift ?? 0),
    isShown: policy.is_show !== 0 && Number(value) > 0,
    contact: asText(policy.refund_contact),
    /** A web page, where the shop has one of its own. */
    rules: /^https?:\/\//i.test(rules) ? rules : '',
  }
}

/** What the member is asked before the account ends. */
export function cancelQuestion(check: CancelCheckResult): string {
  const { value, paid, contact } = aiPointsOf(check)
  if (!(value > 0)) return translate('cancelConfirmTips')
  const refund = paid > 0 ? translate(contact ? 'cancelConfirmRefundTip' : 'cancelConfirmPaidNoContact', { contact }) : ''
  return translate('cancelConfirmTip', { point: value }) + refund
}

const CONDITIONS: Record<string, string | undefined> = { balance: 'checkBalance', point: 'checkPoint', order: 'checkOrder' }

/** The conditions that hold here, each with what the member reads about it. */
export const conditionsOf = ({ items = [] }: CancelCheckResult) =>
  items.filter(({ is_check }) => is_check).map(({ key, ...item }) => {
    const text = CONDITIONS[key]
    const passed = !!Number(item.passed)
    return { key, passed, label: text ? translate(text) : key, result: text ? translate(`${text}${passed ? 'Passed' : 'Failed'}`) : '' }
  })

const DATA_KINDS = ['pet_profile', 'order', 'coupon', 'member_benefit']

export const dataRulesOf = ({ asset_rules }: CancelCheckResult) =>
  (asset_rules ?? []).filter(({ type }) => DATA_KINDS.includes(type)).map(({ title, handle }) => `${title}：${handle}`)

export const noticesOf = ({ notice }: CancelCheckResult): string[] => (Array.isArray(notice) ? notice.map((text, place) => `${place + 1}. ${text}`) : [])
