/*
 * Checks the texts before an account is cancelled: the question, the notices and the conditions
 * still to be met. The answers of the server are built with odd types and missing fields, since
 * the page has to cope with both.
 */
import { beforeEach, expect, it } from 'vitest'
import type { CancelCheckResult } from '@/api/member'
import { aiPointsOf, cancelQuestion, conditionsOf, noticesOf } from '@/app/pages/member/cancellation'

beforeEach(() => void uni.redirectTo({ url: '/app/pages/member/cancel' }))

/**
 * Keeps value equal to the sum of both kinds, so the question for 20 bought and 100 given points
 * has to name 120.
 */
const withPoints = (paid: number, gift: number, policy: CancelCheckResult['ai_point_policy'] = {}): CancelCheckResult =>
  ({ items: [{ key: 'ai_point', value: paid + gift, paid, gift }], ai_point_policy: policy })

const plain = '注销后账号数据将永久删除且无法恢复，确定要继续吗？'
const points = (n: number) => `当前尚有 ${n} AI 积分将随注销停止使用，确定要继续吗？`

// Only bought points bring the advice on refunds, and its wording depends on the contact. That is
// trimmed when it is a text, while the number 400 counts as no contact.
it.each<[string, CancelCheckResult, string]>([
  ['no AI points', {}, plain],
  ['given points, which the page hides', withPoints(0, 50, { is_show: 0 }), points(50)],
  ['bought points and somebody to ask', withPoints(20, 100, { refund_contact: ' 400-820 ' }), `${points(120)}其中付费部分可申请退款。请先联系 400-820 处理并保存订单号；注销后客服凭会员编号或订单号核验。`],
  ['bought points and nobody to ask', withPoints(20, 0, { refund_contact: 400 }), `${points(20)}其中含付费积分，请先向平台客服确认权益处理方式并保存订单号，再决定是否注销。`],
])('the question names %s', (_, check, question) => {
  expect(cancelQuestion(check)).toBe(question)
})

it('what the server sends is shown only where it makes sense', () => {
  // The scheme is matched without regard to case and spaces are trimmed. A javascript: address,
  // even with https inside, and a number both end as an empty string.
  const rules = ['HTTPS://pets.example/rules ', 'javascript:open("https://pets.example")', 7].map(rule_url => aiPointsOf(withPoints(1, 0, { rule_url })).rules)
  expect(rules).toEqual(['HTTPS://pets.example/rules', '', ''])
  expect(aiPointsOf(withPoints(0, 50, { is_show: 0 })).isShown).toBe(false)
  // A plain string isn't taken for a list of notices.
  expect(noticesOf({ notice: '请先备份' })).toEqual([])
  // The order isn't checked, so it is left out. "0" counts as not passed although it is a truthy
  // string, and a key without a label of its own is shown as it is.
  expect(conditionsOf({ items: [{ key: 'point', is_check: 1, passed: '0' }, { key: 'coupon', is_check: true, passed: true }, { key: 'order', is_check: 0 }] })).toEqual([
    { key: 'point', passed: false, label: '账户积分', result: '未清零，请先使用' },
    { key: 'coupon', passed: true, label: 'coupon', result: '' },
  ])
})
