/*
 * Describes the pages that are put together from components, along with the menu entries of the
 * app and the shop, and serves one page at a time on request. Loading it registers both modules in
 * the shared list; the route then asks pageDesign for a page by id or name. Cards used for the
 * shop's front page are built once at the top, and the pages spread shared values such as margin
 * and heading into their own components.
 */
import { findSku } from '../catalogue'
import { allGoods } from '../data/goods'
import { banner, card, heading, homeNav, leading, margin, memberPage, pageDesign, plain, titleBar } from '../designs'
import { fail, ok, picture, query, type Api } from '../kit'
import { link } from '../links'
import { modules } from '../modules'
import { crowded, long, samples } from '../samples'

/**
 * Used in two forms: the app's front page takes the whole object inside its carousel, while the
 * shop's search bar takes only the two links and states its text itself.
 */
const search = { isShow: true, text: '搜索商品', link: link('搜索', '/addon/shop/pages/goods/search'), scanLink: link('扫一扫', '/app/pages/scan/index') }

/**
 * heading is spread first and supplies the title part with its link; the lines after it add the
 * subtitle, the button and the choice of goods.
 */
const hot = card('ShopGoodsHot', {
  ...heading('热卖好物', '/addon/shop/pages/goods/rank'),
  subTitleStyle: { text: '大家都在买' },
  btnStyle: { text: '去看看', link: link('商品列表', '/addon/shop/pages/goods/list') },
  goodsStyle: { source: 'all', num: 6, labelText: '热卖' },
})
/**
 * Called without an address, unlike the headings around it, so this one gets a title only.
 */
const newcomer = card('ShopNewcomer', { style: { value: 'style-1' }, ...heading('新人专享'), source: 'all', num: 6 })
const couponRow = card('GoodsCoupon', { ...heading('领券中心', '/addon/shop/pages/coupon/list'), source: 'all', num: 4 })

// The keys under designs are page names. Wherever margin is spread, it stands before the side that
// is changed, because the later key wins: { ...margin, top: 0 } keeps the other sides and clears
// only the top. Where goods are chosen by hand, as in the recommended card with its four ids and
// num 4, the two should be changed together.
modules.app = {
  colors: ['#2F6DB5', '#E9F1F8'],
  designs: {
    DIY_INDEX: {
      title: '蓝榆舍',
      share: { title: '蓝榆舍，陪它好好长大', desc: '新鲜口粮、贴心用品，还有懂它的AI管家', url: picture('banners/new-season.svg') },
      items: [
        plain('CarouselSearch', {
          margin: { ...margin, top: 0 },
          titleStyle: { text: '蓝榆舍' },
          search,
          swiper: {
            isShow: true, height: 92, rounded: 12, interval: 5,
            list: leading(
              banner('new-season', '换季新粮到家', '全场满199减30', '/addon/shop/pages/goods/list', 'slim'),
              banner('membership', '会员日领券', '满99减10，每人两张', '/addon/shop/pages/coupon/list', 'slim'),
              banner('ai-assistant', '它怎么了？', '问问懂它的AI管家', '/addon/pet_ai/pages/home/index', 'slim'),
            ),
          },
        }),
        homeNav,
        card('ShopGoodsRecommend', { ...heading('今日好价', '/addon/shop/pages/index'), goodsStyle: { source: 'custom', num: 4, goodsIds: [8, 5, 9, 10] } }),
        plain('GoodsList', { style: 'style-2', source: 'all', num: 12, margin: { ...margin, bottom: 10 } }),
      ],
    },

    DIY_MEMBER_INDEX: memberPage('我的'),
    DIY_SAMPLES: samples,
    DIY_CROWDED: crowded,
    DIY_LONG: long,
  },
  memberCentre: [
    { title: '收货地址', url: '/app/pages/member/address', drawing: 'address', place: 10 },
    { title: '会员等级', url: '/app/pages/member/level', drawing: 'level', place: 85 },
    { title: '每日签到', url: '/app/pages/member/sign_in', drawing: 'sign-in', place: 50 },
    { title: '个人资料', url: '/app/pages/member/personal', drawing: 'personal', place: 90 },
    { title: '联系客服', url: '/app/pages/member/contact', drawing: 'contact', place: 91 },
    { title: '核销台', url: '/app/pages/verify/index', drawing: 'verify', place: 92 },
    { title: '设置', url: '/app/pages/setting/index', drawing: 'setting', place: 99 },
  ],
}

// The community module adds its card to DIY_SHOP_GOODS_DETAIL below ShopGoodsDetailEvaluate and
// names both as plain text, so renaming either here means changing it there too. The places in
// memberCentre interleave with those of the app module: 10 is there, 20, 30 and 40 are here, 50 is
// there again. A new entry therefore needs a number chosen with both lists in view.
modules.shop = {
  designs: {
    DIY_SHOP_INDEX: {
      title: '商城',
      share: { title: '蓝榆舍商城', desc: '全场满199减30', url: picture('banners/new-season.svg') },
      items: [
        plain('ShopSearch', { margin: { ...margin, top: 0 }, position: 'top_fixed', pageStartBgColor: '#F6F6F6', text: '搜索商品', link: search.link, scanLink: search.scanLink }),
        plain('ImageAds', { rounded: 12, list: leading(banner('new-season', '换季焕新', '全场满199减30', '/addon/shop/pages/goods/list'), banner('flash-sale', '限时折扣', '每天十点更新', '/addon/shop/pages/discount/list')) }),
        couponRow,
        hot,
        newcomer,
        plain('ShopGoodsRanking', { ...heading('排行榜', '/addon/shop/pages/goods/rank'), num: 3 }),
        plain('ManyGoodsList', {
          style: 'style-2', margin: { ...margin, bottom: 10 },
          list: [
            { title: '推荐', source: 'all', num: 10 },
            { title: '狗狗', source: 'custom', goods_ids: [1, 13, 14, 11, 12, 8, 15] },
            { title: '猫咪', source: 'custom', goods_ids: [7, 5, 3, 2, 6, 10, 16] },
            { title: '用品', source: 'custom', goods_ids: [4, 17, 18, 19, 20, 21] },
          ],
        }),
      ],
    },

    DIY_SHOP_MEMBER_INDEX: memberPage('个人中心', [card('ShopGoodsRecommend', { ...heading('为你推荐', '/addon/shop/pages/goods/list'), goodsStyle: { source: 'all', num: 8 }, margin: { ...margin, bottom: 10 } })]),

    DIY_SHOP_GOODS_DETAIL: {
      title: '商品详情',
      global: { bottomTabBar: { isShow: false } },
      items: [
        { componentName: 'ShopGoodsDetailBasicInfo', medium: { type: 'square', indicator: true }, saleInfo: ['underlined_price', 'sales'], menuContent: [] },
        card('ShopGoodsDetailPurchaseService', { serviceConfig: ['spec_select', 'delivery', 'guarantee'] }),
        card('ShopGoodsDetailEvaluate', { isShow: true, num: 1 }),
        card('ShopGoodsDetailAttr', { isShow: true }),
        card('ShopGoodsDetailDesc', { isShow: true, margin: { ...margin, bottom: 10 } }),
        { componentName: 'ShopGoodsDetailBottom', menuContent: ['service', 'collect', 'cart'] },
      ],
    },

    DIY_SHOP_POINT_INDEX: {
      title: '积分商城',
      global: { topStatusBar: titleBar },
      items: [
        card('ShopExchangeInfo'),
        plain('ShopExchangeGoods', { style: 'style-2', source: 'all', num: 10, ...heading('积分好礼', '/addon/shop/pages/point/list'), margin: { ...margin, bottom: 10 } }),
      ],
    },
  },
  home: [
    { title: '领券中心', url: '/addon/shop/pages/coupon/list', drawing: 'coupon', place: 40 },
    { title: '积分商城', url: '/addon/shop/pages/point/index', drawing: 'point', place: 50 },
    { title: '新人专享', url: '/addon/shop/pages/newcomer/list', drawing: 'newcomer', place: 99 },
  ],
  memberCentre: [
    { title: '商品收藏', url: '/addon/shop/pages/goods/collect', drawing: 'collect', place: 20 },
    { title: '我的足迹', url: '/addon/shop/pages/goods/browse', drawing: 'browse', place: 30 },
    { title: '优惠券', url: '/addon/shop/pages/member/my_coupon', drawing: 'coupon', place: 40 },
    { title: '发票管理', url: '/addon/shop/pages/invoice/list', drawing: 'invoice', place: 70 },
    { title: '积分商城', url: '/addon/shop/pages/point/index', drawing: 'point', place: 80 },
  ],
  posters: {
    // Gives what a poster needs to show for one article: its texts, its drawing, its price and the
    // address it leads to.
    shop_goods({ sku_id }) {
      // An unknown or missing sku_id falls back to the first goods with its first sku, so a poster
      // can still be drawn. This relies on that first entry having at least one sku.
      const { goods, sku } = findSku(sku_id) ?? { goods: allGoods[0]!, sku: allGoods[0]!.skus[0]! }
      // The address uses the id of the sku that was found, not the one asked for, so that the
      // fallback also links to the article it shows. The price becomes text with two decimals: 59
      // is shown as 59.00.
      return { title: goods.name, note: goods.subTitle, drawing: goods.picture, price: sku.price.toFixed(2), url: `/addon/shop/pages/goods/detail?sku_id=${sku.id}`, from: 'goods' }
    },
  },
}

export default function design(api: Api) {
  api.get('diy/diy', (call) => {
    const { id, name = '' } = query(call)
    // The id wins when both are sent, and the name is used only when the id is missing or empty.
    // With neither, an empty text is looked up.
    const found = pageDesign(call, id || name)
    return found ? ok(found) : fail('页面不存在')
  })
}

