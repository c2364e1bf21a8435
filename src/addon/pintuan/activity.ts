import { useActivityGoodsStore, type Activity, type Goods, type Purpose } from '@/kits/activity/activity'
import { agreed, toCheckout } from '@/kits/activity/purchase'
import { readOffer, readView, skuOf, withSkus } from '@/kits/activity/groupsAndBargains/record'
import { useGoodsLoader } from '@/diy/goods/useGoodsLoader'
import { translate } from '@/locale'
import { createTicket } from '@/utils/async'
import { loadAhead } from '@/routing/ahead'
import { getToken } from '@/routing/currentPage'
import type { ApiResponse } from '@/utils/request'
import { showToast } from '@/utils/toast'
import {
  getOwnGroup, getPintuanBuyers, getPintuanConfig, getPintuanDetail, refusalOfGroup,
  type PintuanGroup, type PintuanReply, type PintuanSku,
} from './api'
import { groupLink } from './groupLink'

export interface PintuanGoods extends Goods, PintuanReply {
  /** The group that its page was opened for. */
  linked: string
  /** The member's own group in this activity, while it is being filled. */
  own?: PintuanGroup | null
}

/** What is stored for the checkout. */
export interface PintuanOrder {
  sku_data: { id: number | string; num: number }
  pintuan_id: number
  group_id: number | string
  ladder: number | string
  join_type: 'open_group' | 'join_group'
  is_need_recalculate: 0 | 1
  is_single_buy: 0 | 1
}

/** How many can buy together, where there are several sizes. */
export const sizesOf = ({ type, member_num_config }: PintuanReply['pintuan_info']) => (type === 'ladder' ? member_num_config?.ladder ?? [] : [])

/** The level of the group's size; an address may name one that there isn't. The first is there also where groups have one size only. */
export const levelOf = ({ level, group }: Purpose, info: PintuanReply['pintuan_info']) =>
  (group ? group.level : sizesOf(info).find(({ ladder }) => String(ladder) === String(level))?.ladder) || 1

const groupPrice = ({ price_config: { pintuan, ladder } }: PintuanSku, { type }: PintuanReply['pintuan_info'], level: number | string) =>
  (type === 'ladder' && ladder?.[Number(level) - 1]?.price) || pintuan

/** The shown SKU in a group of this level, as the sheet will offer it. */
export function priceInGroup({ pintuan_info: info, chosen }: PintuanGoods, level: number | string = 1) {
  const sku = skuOf(info, chosen)
  return { price: groupPrice(sku, info, level), oldPrice: sku.price_config.original }
}

/** What who opens a group pays for a SKU; nothing where that is no other price, or no group is opened. */
export function leaderPrice({ pintuan_info: info }: PintuanGoods, sku: number | string, { type, group }: Purpose) {
  const price = skuOf(info, sku).price_config.leader
  return type !== 'buy_now_single' && !group && info.leader_discount === 'on' && Number(price) > 0 ? price : undefined
}

/** The group that an invitation from this goods leads to; a link's own only while friends can join it. */
const invitesTo = ({ own, linked, group_info }: PintuanGoods) => own?.id ?? (group_info?.status === 'process' ? linked : '')

/** Group buying: a lower price for members who find each other in time. */
export const pintuan: Activity = {
  key: 'pintuan',
  mine: '/addon/pintuan/pages/my_spell',

  useLoader() {
    const latest = createTicket()
    const loader = useGoodsLoader<PintuanReply, PintuanGoods>({
      name: 'DIY_PINTUAN_GOODS_DETAIL',
      store: useActivityGoodsStore(),
      keys: { pintuan_id: 'ptid', group_id: 'gid' },
      load: query => loadAhead(getPintuanDetail, query),
      design: ({ pintuan_info }) => pintuan_info.diy_detail_info,
      record: (reply, { group_id = '' }, { own }) => ({ ...reply, pintuan_info: withSkus(reply.pintuan_info), linked: group_id, own }),
      title: ({ pintuan_info }) => pintuan_info.goods.title,
      share(goods) {
        const { title, cover } = goods.pintuan_info.goods
        const texts = goods.share_config?.[invitesTo(goods) ? 'group' : 'normal']
        return { title: texts?.title || title, desc: texts?.desc, url: cover }
      },
      parameter: query => ({ ...query }),
      // The goods doesn't wait for it.
      async loaded({ pintuan_info }) {
        const isLatest = latest.take()
        const own = getToken() ? await getOwnGroup(pintuan_info.id).catch(() => undefined) : { data: null }
        if (own && isLatest()) loader.setGoods({ own: own.data?.status === 'process' ? own.data : null })
      },
    })
    return loader
  },

  view(goods: PintuanGoods) {
    const { pintuan_info: info, chosen } = goods
    const sku = skuOf(info, chosen)
    return {
      ...readView(info, sku),
      price: chosen ? groupPrice(sku, info, 1) : info.goods.pintuan_price,
      mark: translate('pintuan.size', { n: info.target_num }),
      ...groupLink(info.id, invitesTo(goods), info.goods.poster_id),
    }
  },

  offer({ pintuan_info: info, chosen }: PintuanGoods, purpose) {
    return readOffer(info, skuOf(info, chosen), purpose.type === 'buy_now_single', sku => groupPrice(sku, info, levelOf(purpose, info)))
  },

  admits: async (goods: PintuanGoods, purpose) => purpose.type === 'buy_now_single' || agreed(agreeOn(wishOf(goods, purpose))),

  buy(goods: PintuanGoods, { sku, num }, purpose) {
    const { type, group } = purpose
    const alone = type === 'buy_now_single'
    const order: PintuanOrder = {
      sku_data: { id: sku.id, num },
      ...wishOf(goods, purpose),
      ladder: alone ? 1 : levelOf(purpose, goods.pintuan_info),
      is_need_recalculate: group ? 1 : 0,
      is_single_buy: alone ? 1 : 0,
    }
    return toCheckout('pintuan', order, alone ? Promise.resolve() : agreeOn(order))
  },

  async buyers({ pintuan_info: { id } }: PintuanGoods, limit, place) {
    return (await getPintuanBuyers({ pintuan_id: id, limit, ...(place === 'panel' && { is_unique: 1 }) })).data
  },

  service: async () => (await getPintuanConfig()).data ?? {},
}

const wishOf = ({ pintuan_info: { id } }: PintuanGoods, { group }: Purpose) => ({
  pintuan_id: id,
  group_id: group?.id ?? '',
  join_type: group ? 'join_group' as const : 'open_group' as const,
})

/** Fails with the server's words on the screen when the group can't be had. */
async function agreeOn({ pintuan_id, group_id, join_type }: ReturnType<typeof wishOf>) {
  const refusal = await refusalOfGroup({ pintuan_id, group_id, join_type })
  if (!refusal) return
  showToast(refusal)
  throw { code: 0, msg: refusal, data: null } satisfies ApiResponse
}
