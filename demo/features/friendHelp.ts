/*
 * Serves offers that get cheaper as friends help, and adds the module's colours, page designs,
 * links and posters to the shared module list. An offer is joined with its goods for display; a
 * launch is one member's attempt at an offer, to which helpers are added. Launches are opened and
 * judged by the shared friend help functions, while the routes here check the request first and
 * shape the reply. Importing the module is enough to register its entry; the routes need the
 * exported function.
 */
import { buyers, goodsRecord, idOfRow, stageOf, termsOf } from '../activityGoods'
import { helpOffers, type HelpOffer } from '../data/friendHelp'
import { strangers } from '../data/pintuan'
import { pageDesign } from '../designs'
import {
  allLaunches, boughtBy, findLaunch, findOffer, goodsOf, helpOf, launchOrders, launchRecord, launchStates, launchUnderWay, openLaunch, pricesOf, refusalOfHelp, shareTexts,
  skuRecord, stateOf,
} from '../friendHelp'
import { friendHelpDesigns, onMemberPage } from '../friendHelpDesigns'
import { body, fail, guestOrMember, member, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { modules, type Module } from '../modules'
import { sum } from '../pricing'
import { serviceRecord } from '../service'

const poster: NonNullable<Module['posters']>[string] = ({ friend_help_id, launch_id }) => {
  // An unknown offer falls back to the first one, so a poster can still be drawn. A launch_id
  // changes the note and adds lid to the url, which leads friends to that very launch.
  const offer = findOffer(friend_help_id) ?? helpOffers[0]!
  const goods = goodsOf(offer)
  return {
    title: goods.name, note: launch_id ? '帮我点一下，我就能便宜' : '好友帮忙更便宜', drawing: goods.picture, price: pricesOf(offer).lowest,
    url: `/addon/friend_help/pages/goods/detail?fhid=${offer.id}${launch_id ? `&lid=${launch_id}` : ''}`, from: 'friend_help',
  }
}

modules.friend_help = {
  colors: ['#AB5500', '#FBEFE8'],
  designs: friendHelpDesigns,
  additions: onMemberPage,
  home: [{ title: '好友助力', url: '/addon/friend_help/pages/index', drawing: 'help', place: 30 }],
  memberCentre: [{ title: '我的助力', url: '/addon/friend_help/pages/my_help', drawing: 'help', place: 62 }],
  posters: { friend_help_goods: poster, friend_help_bargain_goods: poster },
}

/**
 * Keyed by the offer's type. The line breaks matter: the config route sends the text as it is,
 * while infoOf splits it into paragraphs there.
 */
const RULES = {
  help: '发起助力后24小时内邀请好友帮忙，人数越多价格越低。\n随时可以按当前价格购买；人数凑满后，价格为您保留24小时。\n每位好友对同一次助力只能帮一次。',
  bargain: '发起砍价后24小时内邀请好友，每位好友帮砍一刀。\n砍到底价后即可购买，价格为您保留24小时。\n每位好友对同一次砍价只能砍一刀。',
}

function infoOf(call: Call, offer: HelpOffer) {
  const goods = goodsOf(offer)
  const skus = goods.skus.map(sku => skuRecord(call, offer, sku))
  // Launches marked alone are left out, so they don't raise the number of participants.
  const begun = allLaunches(call).filter(launch => launch.offer === offer.id && !launch.alone)
  const { lowest, usual } = pricesOf(offer)
  // member_num adds begun launches to the fixed gone count, while member_list draws only on gone.
  // view_num is made up from the id: offer 2 shows 1286 + 1954 = 3240. default_sku needs
  // goods.shown to be the id of one of the skus.
  return {
    id: offer.id, type: offer.type, status: offer.status, end_time: moment(offer.ends), poster_id: 1, is_help_self: offer.self ? 1 : 0,
    ...termsOf(goods), ...stageOf(offer.effect),
    desc: `<p>${RULES[offer.type].replaceAll('\n', '</p><p>')}</p>`,
    goods: {
      ...goodsRecord(goods), friend_help_id: offer.id, stock: sum(skus.map(({ stock }) => stock)), sale_num: offer.gone, view_num: 1286 + offer.id * 977,
      member_num: offer.gone + begun.length, member_list: strangers.slice(0, offer.gone).map(({ headimg }) => ({ launcher: { headimg } })),
      friend_help_price: lowest, original_price: usual, sku_list: skus, default_sku: skus.find(({ sku_id }) => sku_id === goods.shown),
    },
    diy_detail_info: pageDesign(call, offer.design),
  }
}

export default function friendHelp(api: Api) {
  api.get('friend_help/detail', (call) => {
    const { friend_help_id, launch_id } = query(call)
    const offer = findOffer(friend_help_id)
    // An unknown offer answers with an empty list, not an error.
    if (!offer) return ok([])
    const me = guestOrMember(call)?.member_id
    // launch is the one named in the request and may belong to someone else; own is the caller's
    // launch under way for this offer. launch_info is filled only when the caller is a member and
    // the launch belongs to this offer.
    const launch = findLaunch(call, launch_id)
    const own = launchUnderWay(call, offer, me)
    return ok({
      friend_help_info: infoOf(call, offer), process_launch: own ? { id: own.id, status: stateOf(call, own) } : null, share_config: shareTexts(goodsOf(offer).name),
      launch_info: me && launch?.offer === offer.id ? { id: launch.id, is_launcher: launch.member === me ? 1 : 0, is_help: helpOf(call, launch, me), status: stateOf(call, launch) } : [],
    })
  })

  api.get('friend_help/config', call => ok({
    ...serviceRecord(call, '好友助力'), banner: picture('tall/group-buying.svg'), friend_help_brief: RULES.help, friend_help_bargain_brief: RULES.bargain,
  }))

  api.get('friend_help/buyer', call => ok({ data: findOffer(query(call).friend_help_id)?.gone ? buyers(call) : [] }))

  api.get('friend_help/launchs', (call) => {
    // Shows only launches that can still be joined: same offer, not alone and in state 'process'.
    const open = allLaunches(call).filter(launch => launch.offer === Number(query(call).friend_help_id) && !launch.alone && stateOf(call, launch) === 'process')
    return ok(rows(open.map(launch => launchRecord(call, launch)), { limit: 100 }))
  })

  api.post('friend_help/launch/launch', async (call) => {
    const { member_id } = member(call)
    const { friend_help_id, goods_id, sku_id } = await body(call)
    const offer = findOffer(friend_help_id)
    const sku = offer && goodsOf(offer).skus.find(({ id }) => id === idOfRow(sku_id))
    // Offer, sku and goods_id all have to agree, so a sku of other goods is refused as an unknown
    // activity.
    if (!offer || !sku || offer.goods !== Number(goods_id)) return fail('活动不存在')
    if (offer.status !== 'process') return fail(offer.status === 'wait' ? '活动未开始' : '活动已结束')
    // No limit or 0 skips this check. With a limit of 2, a member who has bought 2 can't launch
    // again.
    if (offer.perMember && boughtBy(call, offer, member_id) >= offer.perMember) return fail('超出限购数量')
    return ok({ launch_id: openLaunch(call, offer, sku.id, member_id).id })
  })

  api.post('friend_help/launch/help', async (call) => {
    const { member_id } = member(call)
    const launch = findLaunch(call, (await body(call)).launch_id)
    // A missing launch gets a refusal too, which is why the assertion after the check holds.
    const refusal = launch ? refusalOfHelp(call, launch, member_id) : '该活动不存在'
    if (refusal) return fail(refusal)
    // Added straight to the stored launch, so later replies include the helper. It must follow the
    // refusal check, which reads the state before this help.
    launch!.helpers.push({ member: member_id, at: Date.now() })
    return ok()
  })

  api.get('friend_help/launch/process/:id', (call) => {
    member(call)
    // Looked up by id alone, so members can also open launches begun by others.
    const launch = findLaunch(call, call.req.param('id'))
    return launch ? ok({ error: [], info: launchRecord(call, launch) }) : fail('该活动不存在')
  })

  // refund_ing is added to the launch states because the list below can also be filtered by an
  // order's status.
  api.get('friend_help/launch/init', () => ok({ status_list: { ...launchStates, refund_ing: '退款中' } }))

  api.get('friend_help/launch/list', (call) => {
    const { member_id } = member(call)
    const { launch_status, goods_name = '', ...page } = query(call)
    // A launch marked alone appears only once it has an order. Each launch must refer to an
    // existing offer, as its goods name is read without a check.
    const own = allLaunches(call).filter(launch => launch.member === member_id && goodsOf(findOffer(launch.offer)!).name.includes(goods_name) && (!launch.alone || launchOrders.find(call, launch)))
    // The wanted status may be the state of the launch or that of its order, so one filter covers
    // both.
    const wanted = own.filter(launch => !launch_status || stateOf(call, launch) === launch_status || launchOrders.find(call, launch)?.status === launch_status)
    // Newest first. The array comes from filter, so sorting doesn't disturb the stored launches.
    return ok(rows(wanted.sort((a, b) => b.begun - a.begun).map(launch => launchRecord(call, launch)), page))
  })
}
