import { buttonStyle, fill, rounded } from '@/diy/widget/style'
import type { ButtonStyle } from '@/diy/widget/useWidget'
import type { SeckillChoice, SeckillRow } from '../api'
import type { SlotReply } from '../slots'

/** Which goods a designer chose. */
export interface SaleSource {
  /** "all": so many of all; "time": those of slots; "custom": chosen ones. */
  source?: string
  num?: number | string
  timeIds?: (number | string)[]
  goodsIds?: (number | string)[]
}

export interface SaleLook {
  elementBgColor?: string
  topElementRounded?: number | string
  bottomElementRounded?: number | string
  imgElementRounded?: number | string
  /** "style-2": two cards are as wide as the screen. */
  style?: string
  margin?: { both?: number | string }
}

export type SaleButton = ButtonStyle & { aroundRadius?: number }

export const chosenBy = ({ source, num = 10, timeIds = [], goodsIds = [] }: SaleSource): SeckillChoice => ({
  num: source === 'all' ? num : '',
  time_id: source === 'time' ? timeIds : '',
  goods_id: source === 'custom' ? goodsIds : '',
})

export const cardLook = ({ elementBgColor, topElementRounded, bottomElementRounded }: SaleLook) =>
  ({ ...fill(elementBgColor), ...rounded(topElementRounded, bottomElementRounded) })

/** The same for the cards of a strip, which can be as wide as half the screen. */
export const stripLook = (look: SaleLook) =>
  ({ ...cardLook(look), width: look.style === 'style-2' ? `${365 - 2 * (Number(look.margin?.both) || 0)}rpx` : undefined })

export const buttonLook = (button: SaleButton = {}) => buttonStyle({ gradientAngle: 'to bottom', ...button, rounded: button.aroundRadius })

/** What a designer sees in place of real goods. */
export const sampleRow: SeckillRow = {
  seckill_id: 0, name: '商品名称', defaultSku: { sku_id: 0, price: '100.00', seckill_price: '10.00', order_num: 30, sum_stock: 100 },
}

/** On, or still to come, at whatever hour a designer works: the moment that counts lies behind midnight. */
export const sampleSlot = (status: 1 | 2): SlotReply =>
  ({ id: 0, name: '', status, start_time: status === 2 ? 0 : 100_000, end_time: 110_000, start_time_format: '19:00', end_time_format: '' })
