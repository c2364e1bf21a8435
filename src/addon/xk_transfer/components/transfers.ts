import { translate } from '@/locale'
import { path, type ApiPath } from '@/utils/request'
import type { TransferConfig, TransferTrade } from '../api'

export type Asset = 'balance' | 'point' | 'commission' | 'coupon'
export type AmountAsset = Exclude<Asset, 'coupon'>

/** An amount of an asset that goes to another member, or turns into another asset. */
export interface AmountTransfer {
  asset: AmountAsset
  /** What it turns into; without it somebody else gets it. */
  target?: AmountAsset
  /** The request that carries it out, below "xk_transfer/". */
  way: ApiPath
  /** What it costs or brings, the empty text when that is nothing. */
  note: (config: TransferConfig) => string
}

/** As the shop calls it. */
export const assetName = (config: TransferConfig | null | undefined, asset: Asset) =>
  config?.[`${asset}_text`] || (asset === 'coupon' ? '优惠券' : translate(asset))

/** Where the member sees whether an amount has gone. */
export const ledgers: Record<AmountAsset, string> = {
  balance: '/app/pages/member/detailed_account?type=balance',
  point: '/app/pages/member/point_detail',
  commission: '/app/pages/member/detailed_account?type=commission',
}

const feeNote = (fee: number | string | undefined, unit: string) => (Number(fee) > 0 ? `温馨提示: 转赠需扣除${fee}${unit}手续费` : '')

function pointFeeUnit(config: TransferConfig) {
  if (Number(config.transfer_point_fee_unit) === 1) return '%'
  const type = Number(config.transfer_point_fee_type)
  return type === 1 ? assetName(config, 'point') : [2, 3].includes(type) ? '元' : ''
}

const rateNote = (config: TransferConfig, asset: AmountAsset, rate: number | string | undefined) =>
  (Number(rate) ? `兑换比例: 每1${assetName(config, asset)}可兑换${rate}元${assetName(config, 'balance')}` : '')

/** There is one rate between points and balance, told as what a point is worth. */
const pointRateNote = (config: TransferConfig) => rateNote(config, 'point', config.point_balance_rate)

export const balanceTransfer: AmountTransfer = {
  asset: 'balance', way: path`transfer_balance`, note: config => feeNote(config.transfer_balance_fee, '%'),
}
export const commissionTransfer: AmountTransfer = {
  asset: 'commission', way: path`transfer_commission`, note: config => feeNote(config.transfer_commission_fee, '%'),
}
export const pointTransfer: AmountTransfer = {
  asset: 'point', way: path`transfer_point`, note: config => feeNote(config.transfer_point_fee, ` ${pointFeeUnit(config)} `),
}
export const pointToBalance: AmountTransfer = {
  asset: 'point', target: 'balance', way: path`duihuan/point_balance`, note: pointRateNote,
}
export const balanceToPoint: AmountTransfer = {
  asset: 'balance', target: 'point', way: path`duihuan/balance_point`, note: pointRateNote,
}
export const commissionToBalance: AmountTransfer = {
  asset: 'commission', target: 'balance', way: path`duihuan/commission_balance`, note: config => rateNote(config, 'commission', config.commission_balance_rate),
}

/** What a transfer has to be paid for before it is carried out. */
export const tradeOf = (reply: Partial<TransferTrade> | null) =>
  (Number(reply?.trade_id) > 0 ? { trade_type: reply?.trade_type ?? '', trade_id: reply!.trade_id!, page: '/addon/xk_transfer/pages/transfer/point' } : undefined)
