/*
 * Turns group-buying activities into the offers that lists draw, with their price, saving, stage
 * and page. Records of two shapes end in `offerOf`: an item goes there directly, while a flat row
 * is first rearranged by `offerOfRow`. Either way the offer only carries `getPintuanDetail` as the
 * loader of its goods; nothing is requested here.
 */
import { moneyOff, type ActivityOffer } from '@/kits/activity/offer'
import type { Stage } from '@/kits/activity/stages'
import { translate } from '@/locale'
import { formatMoney } from '@/utils/money'
import { getPintuanDetail, PINTUAN_GOODS, type PintuanItem, type PintuanRow } from './api'

/**
 * A status that isn't listed here gives undefined, and the offer then has no stages at all.
 */
const STATES: Record<string, Stage['state'] | undefined> = { wait: 'soon', process: 'on', end: 'over' }

/** What a group saves on one piece. */
export const savedOn = ({ show_price, original_price }: PintuanItem['goods']) => moneyOff(show_price, original_price)

/** An activity in lists. */
export function offerOf({ id, status, goods, target_num, success_group_num }: PintuanItem, saved: number | string = savedOn(goods)): ActivityOffer {
  const state = STATES[status ?? '']
  return {
    id,
    name: goods.title,
    note: goods.sub_title,
    image: goods.cover_thumb_mid,
    price: goods.show_price,
    oldPrice: goods.original_price,
    priceTag: Number(saved) > 0 ? translate('pintuan.common.list.saved', { n: saved }) : undefined,
    tags: [translate('pintuan.common.list.size', { n: target_num ?? '' }), translate('pintuan.common.list.sold', { n: success_group_num || 0 })],
    stages: state && [{ state }],
    page: { url: PINTUAN_GOODS, param: { pintuan_id: id } },
    goods: { load: getPintuanDetail, keys: ['pintuan_id', 'group_id'] },
  }
}

/**
 * A row has no status, so its offer gets no stages. The saving is passed in from the server's own
 * difference, not worked out from the two prices.
 */
export const offerOfRow = ({ pintuan_id, title, sub_title, cover_thumb_mid, pintuan, success_group_num, ...prices }: PintuanRow) => offerOf({
  id: pintuan_id,
  goods: { title, sub_title, cover_thumb_mid, show_price: prices.show_pintuan_price, original_price: prices.show_original_price },
  target_num: pintuan?.target_num,
  success_group_num,
}, formatMoney(prices.show_diff_price))
