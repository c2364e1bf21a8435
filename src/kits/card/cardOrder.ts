import type { CardOrder } from '@/api/cards'
import { translate } from '@/locale'

const STATES = ['statusWaitPay', 'statusFinish', 'statusClose']

export const orderState = ({ status }: CardOrder) => translate(STATES[Number(status)] ?? '')

/** Where a purchase through Apple stands, as the member reads it; empty for any other order. */
export const applePhase = ({ iap_phase = '' }: Pick<CardOrder, 'iap_phase'>) =>
  iap_phase && translate(`iap_${iap_phase}`.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase()))

/** Begun through Apple, an order can be paid nowhere else. */
export const isAppleOrder = ({ iap_state, iap_phase }: CardOrder) => !!(iap_state || iap_phase)

export const isPayable = (order: CardOrder) => Number(order.status) === 0 && !isAppleOrder(order)

/** "2027-01-01 – 2027-12-31" */
export const orderPeriod = ({ start_time, expire_time }: CardOrder) =>
  start_time && expire_time ? [start_time, expire_time].map(time => time.slice(0, 10)).join(' – ') : ''
