import type { Ref } from 'vue'
import { toCheckout } from '@/kits/activity/purchase'
import { payOrder, type OrderAction } from '@/kits/order/actions'
import type PayPopup from '@/kits/pay/PayPopup.vue'
import { createWrite } from '@/hooks/createWrite'
import { translate } from '@/locale'
import { getToken } from '@/routing/currentPage'
import { setLoginBack } from '@/routing/loginBack'
import { formatMoney } from '@/utils/money'
import { goToPage, withQuery, type NavigationMode } from '@/routing/navigation'
import { showToast } from '@/utils/toast'
import { shopMoment } from '@/utils/time'
import { ownLaunch, type FriendHelpGoods, type FriendHelpOrder } from './activity'
import { checkFriendHelpOrderPay, FRIEND_HELP_GOODS, getFriendHelpLaunchProcess, helpFriendHelpLaunch, type FriendHelpLaunch, type LaunchId } from './api'
import { readKind, wordOf } from './kind'
import { launchLink } from './launchLink'

/** What the goods page knows of a friend's launch is less than the whole record. */
export type Launch = Pick<FriendHelpLaunch, 'id' | 'friend_help_id' | 'status'> & Partial<FriendHelpLaunch>

/** A flag of the server's: a number or a text, or missing. */
const isYes = (flag: unknown) => Number(flag) === 1

/** The launch that the goods page speaks of first: a friend's that its link is for, else the member's own. `own` is only named there. */
export function greetedWith(goods: FriendHelpGoods): { own: LaunchId } | { friends: Launch } | undefined {
  const { id: friend_help_id, type } = goods.friend_help_info
  const asked = goods.launch_info
  const friends = { status: 'process' as const, ...asked, id: Number(goods.linked), friend_help_id, friend_help: { type } }
  if (asked && !isYes(asked.is_launcher)) return { friends }
  const own = ownLaunch(goods)
  if (own) return { own: { friend_help_id, launch_id: own.id } }
  // Who opens their own finished one has nothing to hear.
  return goods.linked && !asked ? { friends } : undefined
}

export const kindOf = ({ friend_help }: Launch) => readKind(friend_help)
export const isMine = ({ is_launcher }: Launch) => isYes(is_launcher)
export const orderOf = ({ order_info }: Launch) => order_info

/**
 * Where a launch stands for who looks at it. While friends help it is "process" for everybody. Its launcher then has the
 * price "held", an order "unpaid", or has "bought"; others only hear that it is "done". "failed" it is for all, or for a
 * launcher who hasn't paid. Nothing once an order says more.
 */
export type Stand = 'process' | 'held' | 'unpaid' | 'bought' | 'done' | 'failed'

export function standOf(launch: Launch): Stand | undefined {
  const { status } = launch
  if (status === 'process') return 'process'
  if (status === 'invalid') return 'failed'
  if (!isMine(launch)) return 'done'
  if (status !== 'order') return status === 'lock' ? 'held' : 'bought'
  return ({ wait_pay: 'unpaid', close: 'failed' } as const)[orderOf(launch)?.status ?? '']
}

/** Until when that lasts: friends can help, or the price is held. */
export function endOf(launch: Launch): number | undefined {
  const stand = standOf(launch)
  if (stand === 'process') return shopMoment(launch.expire_time)
  return stand === 'held' || stand === 'unpaid' ? shopMoment(launch.price_expire_time) : undefined
}

const difference = (more: unknown, less: unknown) => formatMoney((Number(more) || 0) - (Number(less) || 0))
export const savedBy = ({ original_price, current_price }: Launch) => difference(original_price, current_price)
export const mostSavedBy = ({ original_price, min_price }: Launch) => difference(original_price, min_price)
export const helpersOf = ({ help_member_num }: Launch) => Number(help_member_num) || 0

const idsOf = ({ friend_help_id, id }: Launch): LaunchId => ({ friend_help_id, launch_id: id })

/** Helps once, however often it is asked for. After a lost answer the launch tells whether it was helped. */
const helping = createWrite<LaunchId, unknown>({
  name: ({ launch_id }) => `friendHelp:${launch_id}`,
  repeats: true,
  send: helpFriendHelpLaunch,
  isDone: async ids => isYes((await getFriendHelpLaunchProcess(ids, { silentFailure: true })).data?.info?.is_help),
})

async function help(launch: Launch, helped: (launch: Launch) => unknown) {
  // Who logs in comes back to the goods, which asks again.
  const login = () => setLoginBack(launchLink(kindOf(launch), launch.friend_help_id, launch.id).page)
  if (!getToken()) return login()
  const outcome = await helping.run(idsOf(launch))
  if (!getToken()) return login()
  if (outcome.end !== 'done') throw outcome
  if (!outcome.here) return
  showToast(wordOf(kindOf(launch), 'helped'))
  await helped(launch)
}

/** Buys at the price that friends have brought about. */
function buyAtLaunchPrice({ id, friend_help_id, goods_id, sku_id }: Launch, mode?: NavigationMode) {
  const order: FriendHelpOrder = { sku_data: { id: sku_id!, num: 1 }, friend_help_id, launch_id: id, goods_id: goods_id!, is_single_buy: 0 }
  return toCheckout('friend_help', order, undefined, mode)
}

export const openGoods = ({ friend_help_id }: Launch) => goToPage({ url: FRIEND_HELP_GOODS, param: { friend_help_id } })
const orderPage = (launch: Launch) => ({ url: '/addon/friend_help/pages/order/detail', param: { order_no: orderOf(launch)?.order_no } })

interface LaunchTools {
  popup: Ref<InstanceType<typeof PayPopup> | undefined>
  invite: (launch: Launch) => unknown
  /** After somebody has helped here. */
  helped?: (launch: Launch) => unknown
  /** Its time is up, and the shop hasn't told yet how it ended. */
  isEnding?: () => boolean
  /** How the checkout opens. */
  mode?: NavigationMode
}

/** Who can do what with a launch, and when. What matters most stands last. */
export function launchActions({ popup, invite, helped = () => {}, isEnding = () => false, mode }: LaunchTools): OrderAction<Launch>[] {
  const stands = (launch: Launch, wanted: Stand) => isMine(launch) && standOf(launch) === wanted && !isEnding()
  /** Friends help towards levels: each is a price to buy at. Cuts have to be complete. */
  const isCheaper = (launch: Launch) => stands(launch, 'process') && kindOf(launch) === 'help' && Number(savedBy(launch)) > 0
  const canHelp = (launch: Launch) => standOf(launch) === 'process' && !Number(launch.is_help) && !isEnding()
  const say = (key: string) => (launch: Launch) => wordOf(kindOf(launch), key)
  const price = ({ current_price }: Launch) => ({ price: formatMoney(current_price) })

  return [
    { key: 'alone', text: () => translate('launch.alone'), offered: launch => isMine(launch) && standOf(launch) === 'process' && !isCheaper(launch), run: openGoods },
    { key: 'join', text: () => translate('launch.join'), offered: launch => !isMine(launch), run: openGoods },
    { key: 'order', text: () => translate('launch.order'), offered: launch => isMine(launch) && !!orderOf(launch)?.order_no, run: launch => goToPage(orderPage(launch)) },
    { key: 'helpSelf', kind: 'second', text: say('helpSelf'), offered: launch => isMine(launch) && canHelp(launch) && isYes(launch.friend_help?.is_help_self), run: launch => help(launch, helped) },
    { key: 'buyNow', kind: 'second', text: launch => translate('launch.buyNow', { n: savedBy(launch) }), offered: isCheaper, run: launch => buyAtLaunchPrice(launch, mode) },
    {
      ...payOrder<Launch>(launch => stands(launch, 'unpaid'), {
        popup,
        trade: (launch) => {
          const { url, param } = orderPage(launch)
          return { type: 'friend_help', id: orderOf(launch)!.id, page: withQuery(url, param) }
        },
        refusal: launch => checkFriendHelpOrderPay(orderOf(launch)!.order_no),
      }),
      text: launch => translate('launch.pay', price(launch)),
    },
    { key: 'buy', kind: 'main', text: launch => translate('launch.buy', price(launch)), offered: launch => stands(launch, 'held'), run: launch => buyAtLaunchPrice(launch, mode) },
    { key: 'again', kind: 'main', text: () => translate('launch.again'), offered: launch => stands(launch, 'failed'), run: openGoods },
    { key: 'help', kind: 'main', text: say('help'), offered: launch => !isMine(launch) && canHelp(launch), run: launch => help(launch, helped) },
    { key: 'invite', kind: 'main', text: say('invite'), offered: launch => stands(launch, 'process'), run: invite },
  ]
}
