/*
 * Holds what refunds share across kinds of orders: the application, the steps of its log and the
 * check of what a member sent. Amounts arrive as yuan in text, are compared in fen and leave as
 * yuan in text.
 */
import { fail, moment } from './kit'
import { fen, yuan } from './pricing'

export interface Application { reason: string, apply_money: string, remark: string, voucher: string[] }
export interface RefundStep { type_name: string, main_type_name: string, main_name: string, create_time: string }

export const refundReasons = ['拍错了/不想要了', '质量问题', '收到的商品不对', '少件/漏发', '其他']

export const step = (type_name: string, days = 0, byShop = false): RefundStep =>
  ({ type_name, main_type_name: byShop ? '商家' : '买家', main_name: byShop ? '蓝榆舍' : '林小满', create_time: moment(days) })

/** What was asked for, once it may be; `most` is what was paid, in fen. */
export function readApplication(most: number, { reason, apply_money, remark = '', voucher = [] }: Partial<Application>): Application {
  if (!reason) throw fail('请选择退款原因')
  // Negated rather than written as `< 0`, so that NaN from a missing or unreadable amount is
  // refused too.
  if (!(Number(apply_money) >= 0) || fen(Number(apply_money)) > most) throw fail('退款金额不能大于可退款总额')
  return { reason, apply_money: yuan(fen(Number(apply_money))), remark, voucher }
}
