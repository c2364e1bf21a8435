/*
 * Adds group buying to the shop: page designs, menu entries and a poster, plus the requests behind
 * the goods page. Offers, groups and prices come from the shared group-buying functions; here they
 * are put into the shape that the pages read. `infoOf` builds the full record of an offer, and the
 * detail request adds the group that a shared link names. The shorter requests list the open
 * groups, find the member's own one or check whether joining is possible.
 */
import { buyers, goodsRecord, overPicture, stageOf, termsOf } from '../activityGoods'
import { shownSku } from '../catalogue'
import { groupOffers, strangers, type GroupOffer } from '../data/pintuan'
import { banner, card, heading, margin, memberPage, pageDesign, plain, titleBar } from '../designs'
import { body, guestOrMember, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { link } from '../links'
import { modules } from '../modules'
import { findGroup, findOffer, goodsOf, groupPrice, groupRecord, openGroups, refusal, skuRecord, type GroupAsked } from '../pintuan'
import { sum, yuan } from '../pricing'
import { serviceRecord } from '../service'

const GOODS_PAGE = '/addon/pintuan/pages/goods/detail'
const GOODS_LIST = '/addon/pintuan/pages/goods/list'

/**
 * Shared by the progress cards of both goods page designs, so a change here shows on the two of
 * them.
 */
const button = { textColor: '#FFFFFF', bgColor: '#BB365C', fontSize: 12, rounded: 16 }

// Filled while the module loads, so importing it registers the designs, the entries and the
// poster. The two goods designs offer the same purchase in different layouts, and `infoOf` picks
// the one named by the offer's `design`. Ids listed under `pintuanIds` are those of offers, not of
// goods.
modules.pintuan = {
  colors: ['#BB365C', '#FBEDEF'],
  designs: {
    DIY_PINTUAN_INDEX: {
      title: '拼团',
      global: { topStatusBar: titleBar },
      items: [
        plain('ImageAds', { list: [banner('group-buying', '拼团', '两人成团，拼着更省')], rounded: 12 }),
        card('PintuanImmediately', { ...heading('马上拼成', GOODS_LIST), goodsStyle: { source: 'custom', pintuanIds: [1, 2, 9, 6, 3] }, btnStyle: { text: '一键拼成' } }),
        card('PintuanHot', {
          titleStyle: { text: '人气拼团' }, subTitleStyle: { text: '大家都在拼' }, btnStyle: { text: '去看看', link: link('全部拼团', GOODS_LIST) },
          goodsStyle: { source: 'custom', pintuanIds: [7, 6, 2, 9, 8], labelText: '热拼' },
        }),
        card('PintuanLimit', { ...heading('限时补贴', GOODS_LIST), subTitleStyle: { text: '拼得越多省得越多' }, headStyle: { value: 'style-1' }, goodsStyle: { value: 'style-2', source: 'all', num: 6 } }),
        card('PintuanList', { ...heading('好物一起拼', GOODS_LIST), list: [{ source: 'all', num: 10 }], btnStyle: { text: '去拼团' }, margin: { ...margin, bottom: 10 } }),
      ],
    },
    DIY_PINTUAN_MEMBER_INDEX: memberPage('个人中心', [], 'Pintuan'),

    DIY_PINTUAN_GOODS_DETAIL: {
      title: '商品详情',
      global: { bottomTabBar: { isShow: false } },
      items: [
        { componentName: 'PintuanGoodsDetailBasicInfo', medium: { type: 'square', indicator: true }, saleInfo: ['underlined_price', 'stock', 'sales'], menuContent: ['index', 'goods_list', 'mySpell', 'member'] },
        card('PintuanGoodsDetailPurchaseService', { serviceConfig: ['spec_select', 'instructions', 'guarantee'] }),
        card('PintuanGoodsDetailProgress', { isShow: true, btnStyle: button }),
        card('PintuanGoodsDetailGameplay', { isShow: true }),
        card('PintuanGoodsDetailDesc', { isShow: true, margin: { ...margin, bottom: 10 } }),
        { componentName: 'PintuanGoodsDetailBottom', menuContent: ['index', 'service', 'share'], isShowOriginalBuy: true, originalBuyName: '单独购买', buyName: '发起拼团' },
      ],
    },

    DIY_PINTUAN_BANNER_GOODS_DETAIL: {
      title: '商品详情',
      global: { bottomTabBar: { isShow: false } },
      items: [
        { componentName: 'PintuanActivityGoodsDetailBasicInfo', ...overPicture(['visitorsModule', 'pintuanModule'], ['index', 'mySpell', 'poster', 'service']) },
        card('PintuanActivityGoodsDetailPintuanInfo', { pintuanTitle: { text: '多人拼团' }, pintuanInfo: { content: ['views', 'memberNum', 'orderNum'] } }),
        card('PintuanActivityGoodsDetailGoodsInfo', { serviceConfig: ['guarantee', 'instructions'], buyBtn: { isShow: true, text: '马上开团' }, dividerLine: { isShow: true, color: '#EEF0F2' } }),
        card('PintuanActivityGoodsDetailProgress', { isShow: true, btnStyle: button }),
        card('PintuanActivityGoodsDetailGameplay', { isShow: true }),
        card('PintuanActivityGoodsDetailDesc', { isShow: true, margin: { ...margin, bottom: 10 } }),
        { componentName: 'PintuanActivityGoodsDetailBottom', menuContent: ['index', 'service', 'share'], isShowOriginalBuy: true, originalBuyName: '单独购买', buyName: '发起拼团' },
      ],
    },
  },
  home: [{ title: '拼团', url: '/addon/pintuan/pages/index', drawing: 'pintuan', place: 20 }],
  memberCentre: [{ title: '我的拼团', url: '/addon/pintuan/pages/my_spell', drawing: 'pintuan', place: 60 }],
  posters: {
    // With a group the poster invites people to join it, without one it just advertises the offer.
    // Offer 3 and group 12 give an address ending in `?ptid=3&gid=12`; without a group the `gid`
    // part is left out.
    pintuan_goods({ pintuan_id, group_id }) {
      // An unknown offer falls back to the first one, so a poster can be drawn anyway. This needs
      // at least one entry in `groupOffers`.
      const offer = findOffer(pintuan_id) ?? groupOffers[0]!
      const goods = goodsOf(offer)
      return {
        title: goods.name, note: group_id ? '和我一起拼，还差你一个' : '一起拼，更便宜', drawing: goods.picture, price: yuan(groupPrice(offer, shownSku(goods))),
        url: `${GOODS_PAGE}?ptid=${offer.id}${group_id ? `&gid=${group_id}` : ''}`, from: 'pintuan',
      }
    },
  },
}

function infoOf(call: Call, offer: GroupOffer) {
  const goods = goodsOf(offer)
  // Worked out per call and used three times below: for the list of variants, the default one and
  // the total stock, so these agree with each other.
  const skus = goods.skus.map(sku => skuRecord(call, offer, sku))
  // `goods.shown` has to name one of the goods' own variants. The `!` only quiets the type check,
  // and reading the prices below would throw without a match.
  const shown = skus.find(({ sku_id }) => sku_id === goods.shown)!
  // Groups still open for this offer; their members are added up below, so two groups with one and
  // two people count as 3.
  const open = openGroups(call, offer)
  // An offer with more than one size is a ladder: sizes 2, 3 and 5 become steps 1, 2 and 3, and
  // the first size is the target shown. `check_ladder` starts at step 1, and the detail request
  // replaces it when a group is given. The sales figure is `gone` doubled, while `member_num` is
  // `gone` itself, and the faces shown are cut to that number or to as many strangers as there
  // are.
  return {
    id: offer.id, status: offer.status, end_time: moment(offer.ends), target_num: offer.sizes[0], type: offer.sizes.length > 1 ? 'ladder' : 'normal',
    member_num_config: { ladder: offer.sizes.map((member_num, place) => ({ ladder: place + 1, member_num })) }, leader_discount: offer.leaderDiscount ? 'on' : 'off',
    ...termsOf(goods), ...stageOf(offer.effect),
    desc: '<p>付款后开团或参团，24小时内人数凑齐即拼团成功。</p><p>没有凑齐的，货款会原路退回。</p><p>拼团价不与优惠券、满减同享。</p>',
    pintuan_current_num: sum(open.map(({ members }) => members.length)), check_ladder: 1,
    goods: {
      ...goodsRecord(goods), pintuan_id: offer.id, stock: sum(skus.map(({ stock }) => stock)), sale_num: offer.gone * 2, view_num: 1286 + offer.id * 977,
      member_num: offer.gone, member_list: strangers.slice(0, offer.gone).map(({ headimg }) => ({ member: { headimg } })),
      pintuan_price: shown.price_config.pintuan, original_price: shown.price_config.original, sku_list: skus, default_sku: shown,
    },
    diy_detail_info: pageDesign(call, offer.design),
  }
}

export default function pintuan(api: Api) {
  api.get('pintuan/detail', (call) => {
    const { pintuan_id, group_id } = query(call)
    const offer = findOffer(pintuan_id)
    // An unknown offer gets an empty list instead of a failure, so there is no `pintuan_info` to
    // read in that case.
    if (!offer) return ok([])
    const group = findGroup(call, group_id)
    const { name } = goodsOf(offer)
    // The group is added only if it belongs to this offer, so a link that mixes two offers shows
    // the plain page. It has to follow `infoOf`, because its level overrides the `check_ladder`
    // set there. Without a group the comparison is false, and spreading that adds nothing.
    return ok({
      pintuan_info: {
        ...infoOf(call, offer), ...group?.offer === offer.id && { group_info: groupRecord(call, group), check_ladder: group.level },
        share_config: { normal: { title: `${name} 拼团更便宜`, desc: '约上朋友一起买' }, group: { title: `快来和我拼${name}`, desc: '人齐就发货，还差你一个' } },
      },
    })
  })

  api.get('pintuan/group/process', (call) => {
    const offer = findOffer(query(call).pintuan_id)
    const me = guestOrMember(call)?.member_id
    // Only the first place in the member list is compared, so a group that the member joined later
    // isn't found here.
    const own = offer && openGroups(call, offer).find(({ members }) => members[0] === me)
    // Null covers an unknown offer, a guest and a member without an open group at the first place.
    return ok(own ? groupRecord(call, own) : null)
  })

  api.get('pintuan/group/list/:id', (call) => {
    const offer = findOffer(call.req.param('id'))
    // An unknown offer gives an empty list, in the same paged form as a full one.
    const list = offer ? openGroups(call, offer).map(group => groupRecord(call, group)) : []
    return ok(rows(list, { limit: 100 }))
  })

  // The refusal travels as `error` inside a normal response, so the page has to read that field to
  // learn whether joining is possible.
  api.post('pintuan/group/check', async call => ok({ error: refusal(call, await body<GroupAsked>(call)) }))

  // An offer that is unknown or has a `gone` of zero shows no buyers.
  api.get('pintuan/buyer', call => ok({ data: findOffer(query(call).pintuan_id)?.gone ? buyers(call) : [] }))

  api.get('pintuan/config', call => ok({
    ...serviceRecord(call, '拼团'),
    banner: picture('tall/group-buying.svg'), pintuan_brief: '付款后开团或参团，24小时内人数凑齐即拼团成功。\n没有凑齐的，货款会原路退回。',
    share_config: { common: { common_title: '蓝榆舍拼团', common_desc: '约上朋友一起买，更便宜' } },
  }))
}
