import { useActivityGoodsStore, type Activity, type Goods } from '@/kits/activity/activity'
import { limitsOf } from '@/kits/activity/limits'
import { toCheckout } from '@/kits/activity/purchase'
import { readOffer, readView, skuOf, withSkus } from '@/kits/activity/groupsAndBargains/record'
import { useGoodsLoader } from '@/diy/goods/useGoodsLoader'
import { translate } from '@/locale'
import { loadAhead } from '@/routing/ahead'
import { goToPage } from '@/routing/navigation'
import { askConfirm } from '@/utils/toast'
import { getFriendHelpBuyers, getFriendHelpConfig, getFriendHelpDetail, type FriendHelpReply, type LaunchStatus } from './api'
import { readKind, wordOf } from './kind'
import { launchLink, progressPage } from './launchLink'
import { launchStart } from './launchStart'
import { savingOf } from './offers'

export interface FriendHelpGoods extends Goods, FriendHelpReply {
  /** The launch that its page was opened for. */
  linked: string
}

/** What is stored for the checkout. */
export interface FriendHelpOrder {
  sku_data: { id: number | string; num: number }
  friend_help_id: number
  goods_id: number
  /** The launch whose price it has; without one it is bought alone. */
  launch_id?: number
  is_single_buy: 0 | 1
}

/** The member's own launch of this goods that is still under way. */
export const ownLaunch = ({ process_launch }: FriendHelpReply) => process_launch

/** A launch whose state the server leaves out is under way. */
const isRunning = (launch?: { status?: LaunchStatus }) => (launch?.status ?? 'process') === 'process'

/** The launch that goes along when this goods is shared; one that friends can't help any more stays behind. */
function invitesTo(goods: FriendHelpGoods) {
  const own = ownLaunch(goods)
  if (own && isRunning(own)) return own.id
  return isRunning(goods.launch_info) ? goods.linked : ''
}

/** Bargains: the price falls while friends help, and who began buys at it. */
export const friendHelp: Activity = {
  key: 'friend_help',
  mine: '/addon/friend_help/pages/my_help',

  useLoader: () => useGoodsLoader<FriendHelpReply, FriendHelpGoods>({
    name: 'DIY_FRIEND_HELP_ACTIVITY_GOODS_DETAIL',
    store: useActivityGoodsStore(),
    keys: { friend_help_id: 'fhid', launch_id: 'lid' },
    load: query => loadAhead(getFriendHelpDetail, query),
    design: ({ friend_help_info }) => friend_help_info.diy_detail_info,
    record: (reply, { launch_id = '' }) => ({ ...reply, friend_help_info: withSkus(reply.friend_help_info), linked: launch_id }),
    title: ({ friend_help_info }) => friend_help_info.goods.title,
    share(goods) {
      const { title, cover } = goods.friend_help_info.goods
      const texts = goods.share_config?.[isRunning(ownLaunch(goods)) ? 'launch' : 'common']
      return { title: texts?.title || title, desc: texts?.desc, url: cover }
    },
    parameter: query => ({ ...query }),
  }),

  view(goods: FriendHelpGoods) {
    const { friend_help_info: info, chosen } = goods
    const sku = skuOf(info, chosen)
    const [lowest] = sku.price_config.help ?? []
    // What cuts bring a single SKU to is only known once it is chosen for them.
    const prices = lowest && chosen ? { price: lowest.price, oldPrice: sku.price_config.original } : { price: info.goods.friend_help_price, oldPrice: info.goods.original_price }
    const kind = readKind(info)
    return {
      ...readView(info, sku),
      ...prices,
      mark: lowest && kind === 'help' ? translate('launch.needs', { n: lowest.member_num }) : wordOf(kind, 'price'),
      priceTag: savingOf(prices)[0],
      buyName: wordOf(kind, 'steps.start'),
      ...launchLink(info.type, info.id, invitesTo(goods), info.goods.poster_id),
    }
  },

  /** Friends bring the price down later: here each SKU has its regular one. A launch is for a single piece. */
  offer({ friend_help_info: info, chosen }: FriendHelpGoods, { type }) {
    const offer = readOffer(info, skuOf(info, chosen), true, ({ price_config }) => price_config.original)
    const alone = type !== 'buy_now'
    return {
      ...offer,
      skus: offer.skus.map((option) => {
        const { order_limit_buy, member_limit_buy, member_buy_num } = skuOf(info, option.id)
        const limits = limitsOf(alone ? { perOrder: order_limit_buy } : { perMember: member_limit_buy, had: member_buy_num }, offer.unit ?? '')
        return { ...option, ...limits, ...(!alone && { max: Math.min(1, limits.max), limitText: () => translate('launch.onePiece') }) }
      }),
    }
  },

  async buy(goods: FriendHelpGoods, { sku, num }, { type }) {
    const { id: friend_help_id, type: kind, goods: { id: goods_id } } = goods.friend_help_info
    const row = skuOf(goods.friend_help_info, sku.id)
    if (type === 'buy_now_single') {
      const order: FriendHelpOrder = { sku_data: { id: sku.id, num }, friend_help_id, goods_id, is_single_buy: 1 }
      return toCheckout('friend_help', order)
    }
    const own = ownLaunch(goods)
    // Friends who have helped the one that runs don't count for another.
    const anew = !own || await askConfirm({ content: wordOf(readKind(goods.friend_help_info), 'runs'), confirmText: translate('launch.startAnew'), cancelText: translate('write.look') })
    if (own && anew === false) goToPage(progressPage(kind, { friend_help_id, launch_id: own.id }))
    if (!anew) return true
    const outcome = await launchStart.run({ friend_help_id, goods_id: row.goods_id ?? goods_id, sku_id: sku.id, former: own?.id ?? 0 })
    if (outcome.end !== 'done') return false
    if (outcome.here) goToPage(progressPage(kind, { friend_help_id, launch_id: outcome.data.launch_id }))
    return true
  },

  async buyers({ friend_help_info: { id } }: FriendHelpGoods, limit, place) {
    return (await getFriendHelpBuyers({ friend_help_id: id, limit, ...(place === 'panel' && { is_unique: 1 }) })).data
  },

  service: async () => (await getFriendHelpConfig()).data ?? {},
}
