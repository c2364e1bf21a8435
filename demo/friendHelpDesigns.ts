/*
 * Lays out the pages for friends' help: a landing page and two goods pages, each with a title,
 * page-wide settings and an ordered list of components. The layouts are plain data, put together
 * when the module loads with the helpers of `./designs`, and they read nothing from a request.
 * Both goods pages share the settings of their description card and bottom bar. The block for the
 * member page is kept apart, because it goes into a page of group buying.
 */
import { overPicture } from './activityGoods'
import { banner, card, heading, margin, plain, titleBar } from './designs'
import type { Module } from './modules'

/**
 * The three headings of the landing page take this one path, so a change here moves them together.
 */
const GOODS_LIST = '/addon/friend_help/pages/goods/list'

/**
 * Spread into the bottom component of both goods pages. Each gets a record of its own, but
 * `menuContent` stays one array, so changing it in place would show on both.
 */
const bar = { menuContent: ['index', 'service', 'share'], isShowOriginalBuy: true, originalBuyName: '单独购买', helpBuyName: '发起助力', bargainBuyName: '发起砍价' }
/**
 * `bottom` comes after the spread, so 10 replaces the value from `margin`.
 */
const last = { isShow: true, margin: { ...margin, bottom: 10 } }

/** The pages of bargains that a shop designs. */
export const friendHelpDesigns: Module['designs'] = {
  DIY_FRIEND_HELP_INDEX: {
    title: '好友助力',
    global: { topStatusBar: titleBar },
    items: [
      plain('ImageAds', { list: [banner('group-buying', '好友助力', '好友帮一把，价格降一截')], rounded: 12 }),
      plain('FriendHelpCarousel', { goodsStyle: { source: 'custom', goodsIds: [1, 2, 8, 7, 12], startBgColor: '#FFFFFF', rounded: 12, imgRounded: 8 } }),
      card('FriendHelpHot', { ...heading('人气助力', GOODS_LIST), subTitleStyle: { text: '大家都在帮' }, goodsStyle: { source: 'all', num: 6, value: 'style-2' } }),
      card('FriendHelpHot', { ...heading('低价速抢', GOODS_LIST), goodsStyle: { source: 'custom', goodsIds: [7, 11, 13, 12, 9], value: 'style-1' } }),
      card('FriendHelpList', { ...heading('好友帮忙更便宜', GOODS_LIST), goodsStyle: { source: 'all', num: 10 }, btnStyle: { text: '去看看' }, margin: { ...margin, bottom: 10 } }),
    ],
  },

  DIY_FRIEND_HELP_GOODS_DETAIL: {
    title: '商品详情',
    global: { bottomTabBar: { isShow: false } },
    items: [
      { componentName: 'FriendHelpGoodsDetailBasicInfo', medium: { type: 'square', indicator: true }, saleInfo: ['underlined_price', 'stock', 'sales'], menuContent: ['index', 'goods_list', 'myHelp'] },
      card('FriendHelpGoodsDetailPurchaseService', { serviceConfig: ['spec_select', 'instructions', 'guarantee'] }),
      card('FriendHelpGoodsDetailProgress', { isShow: true, tipStyle: { text: '正在邀请好友' } }),
      card('FriendHelpGoodsDetailGameplay', { isShow: true }),
      card('FriendHelpGoodsDetailDesc', last),
      { componentName: 'FriendHelpGoodsDetailBottom', ...bar },
    ],
  },

  DIY_FRIEND_HELP_ACTIVITY_GOODS_DETAIL: {
    title: '商品详情',
    global: { bottomTabBar: { isShow: false } },
    items: [
      { componentName: 'FriendHelpActivityGoodsDetailBasicInfo', ...overPicture(['visitorsModule', 'friend_helpModule'], ['index', 'myHelp', 'poster', 'service']) },
      card('FriendHelpActivityGoodsDetailFriendHelpInfo', { friend_helpTitle: { text: '活动进行中' }, friend_helpInfo: { content: ['views', 'memberNum', 'orderNum'] } }),
      card('FriendHelpActivityGoodsDetailGoodsInfo', { serviceConfig: ['guarantee', 'instructions'], buyBtn: { isShow: true }, dividerLine: { isShow: true, color: '#EEF0F2' } }),
      card('FriendHelpActivityGoodsDetailProgress', { isShow: true, tipStyle: { text: '正在邀请好友' } }),
      card('FriendHelpActivityGoodsDetailGameplay', { isShow: true }),
      card('FriendHelpActivityGoodsDetailDesc', last),
      { componentName: 'FriendHelpActivityGoodsDetailBottom', ...bar },
    ],
  },
}

/** Group buying and bargains share one member page. */
export const onMemberPage: Module['additions'] = [{
  page: 'DIY_PINTUAN_MEMBER_INDEX', below: 'PintuanOrderInfo',
  // A function, so each call builds new cards instead of handing out shared ones.
  items: () => [card('FriendHelpMemberInfo'), card('FriendHelpOrderInfo', { titleStyle: { text: '助力订单' }, moreStyle: { text: '全部订单' } })],
}]
