import { link, opens } from '../links'
import { fail, ok, picture, query, type Api } from '../kit'
import type { Pet } from '../data/pets'
import { defaultPet } from './pets'

type Settings = Record<string, unknown>
type Item = Settings & { componentName: string }

interface Design {
  title: string
  /** Some depend on the member's pet. */
  items: (Item | ((pet?: Pet) => Item[]))[]
  global?: Settings
  share?: { title: string, desc: string, url: string }
}

const margin = { top: 10, bottom: 0, both: 12 }

/** A widget that draws cards or pictures of its own. */
const plain = (componentName: string, settings: Settings = {}): Item => ({ componentName, margin, topRounded: 12, bottomRounded: 12, ...settings })
/** A widget on one white card. */
const card = (componentName: string, settings: Settings = {}) => plain(componentName, { componentStartBgColor: '#FFFFFF', ...settings })

const text = (title: string, url = '') => ({ titleStyle: { way: 'text', text: title }, moreStyle: url && opens({ url }) ? { text: '更多', link: link('更多', url) } : {} })

/** Entries of a navigation: [title, drawing, page]. Pages that the app lacks are left out. */
const entries = (folder: string, list: [string, string, string][]) =>
  list.filter(([, , url]) => opens({ url })).map(([title, drawing, url]) => ({ title, imgUrl: picture(`${folder}/${drawing}.svg`), link: link(title, url) }))

const banner = (drawing: string, title: string, subText = '', url = '', folder = 'banners') =>
  ({ imgUrl: picture(`${folder}/${drawing}.svg`), text: title, subText, link: url ? link(title, url) : {} })

/** Pictures that lead on; those of pages that the app lacks are left out. */
const leading = <Picture extends { link: { url?: string } }>(...list: Picture[]) => list.filter(({ link }) => link.url)

const goodsLink = (id: number) => link('商品', `/addon/shop/pages/goods/detail?goods_id=${id}`)

const search = { isShow: true, text: '搜索商品', link: link('搜索', '/addon/shop/pages/goods/search'), scanLink: link('扫一扫', '/app/pages/scan/index') }

const head = {
  scanLink: link('扫一扫', '/app/pages/scan/index'),
  settingLink: link('设置', '/app/pages/setting/index'),
  accounts: ['balance', 'point', 'coupon'],
  memberLink: link('开通会员卡', '/addon/svip_card/pages/card/purchase'),
}

const services = entries('line', [
  ['收货地址', 'address', '/app/pages/member/address'],
  ['商品收藏', 'collect', '/addon/shop/pages/goods/collect'],
  ['我的足迹', 'browse', '/addon/shop/pages/goods/browse'],
  ['优惠券', 'coupon', '/addon/shop/pages/member/my_coupon'],
  ['礼品卡', 'giftcard', '/addon/shop_giftcard/pages/member'],
  ['我的拼团', 'pintuan', '/addon/pintuan/pages/my_spell'],
  ['发票管理', 'invoice', '/addon/shop/pages/invoice/list'],
  ['积分商城', 'point', '/addon/shop/pages/point/index'],
  ['个人资料', 'personal', '/app/pages/member/personal'],
  ['联系客服', 'contact', '/app/pages/member/contact'],
  ['设置', 'setting', '/app/pages/setting/index'],
])

const petHome = '/addon/pet_ai/pages/home/index'

const ageOf = ({ birth_date }: Pet) => {
  const months = Math.floor((Date.now() - Date.parse(birth_date)) / 86400_000 / 30.4)
  return months < 12 ? `${months}个月` : `${Math.floor(months / 12)}岁`
}

/** The member's pet, or the way to the first one. */
const petCard = (pet?: Pet): Item[] => {
  if (!opens({ url: petHome })) return []
  const head = { titleStyle: { text: '我的宠物' } }
  if (!pet) {
    const start = link('添加宠物', petHome)
    return [card('Text', { ...head, imgUrl: picture('pets/cat-orange.svg'), text: '还没有宠物档案', subText: '建好档案，AI管家更懂它', link: start, btnStyle: { text: '去添加', link: start } })]
  }
  const archive = link('健康档案', `/addon/pet_ai/pages/pet-life/index?pet_id=${pet.id}`)
  const more = archive.url ? archive : link('宠物档案', `/addon/pet_ai/pages/pet/index?pet_id=${pet.id}`)
  return [card('Text', {
    ...head,
    moreStyle: { text: more.name, link: more },
    imgUrl: pet.avatar_url,
    text: pet.name,
    subText: [pet.breed_display_name, pet.birth_date && ageOf(pet), pet.weight_kg && `${pet.weight_kg}kg`].filter(Boolean).join(' · '),
    link: archive.url ? archive : link('AI管家', petHome),
    btnStyle: { text: '问问管家', link: link('问问管家', `/addon/pet_ai/pages/ai-chat/index?pet_id=${pet.id}`) },
  })]
}

const hot = card('ShopGoodsHot', {
  ...text('热卖好物', '/addon/shop/pages/goods/rank'),
  subTitleStyle: { text: '大家都在买' },
  btnStyle: { text: '去看看', link: link('商品列表', '/addon/shop/pages/goods/list') },
  goodsStyle: { source: 'all', num: 6, labelText: '热卖' },
})
const newcomer = card('ShopNewcomer', { style: { value: 'style-1' }, ...text('新人专享'), source: 'all', num: 6 })
const couponRow = card('GoodsCoupon', { ...text('领券中心', '/addon/shop/pages/coupon/list'), source: 'all', num: 4 })

/** First page of an activity, until its own widgets are designed. */
const titleBar = { isShow: true, style: 'style-1', textAlign: 'center' }

const landing = (title: string, drawing: string, subText: string): Design => ({
  title,
  global: { topStatusBar: titleBar },
  items: [
    plain('ImageAds', { list: [banner(drawing, title, subText)], rounded: 12 }),
    plain('GoodsList', { style: 'style-2', source: 'all', num: 10, ...text('热门商品') }),
  ],
})

/** The faint tint behind the member's head. */
const tint = { pageStartBgColor: 'var(--primary-color-light)', pageEndBgColor: '#F6F6F6', pageGradientAngle: 'to bottom', bgHeightScale: 40 }

const memberHead = plain('ShopMemberInfo', { margin: { ...margin, top: 0 }, ...head })
const cardStrip = opens({ url: '/addon/svip_card/pages/card/purchase' })
  ? [plain('MemberLevel', { titleStyle: { text: '开通会员卡' }, subTitleStyle: { text: '商品享会员价' }, btnStyle: { text: '去开通' }, link: head.memberLink })]
  : []

const designs: Record<string, Design> = {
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
      card('GraphicNav', {
        rowCount: 5, imageSize: 41,
        list: entries('nav', [
          ['限时秒杀', 'seckill', '/addon/seckill/pages/index'],
          ['拼团', 'pintuan', '/addon/pintuan/pages/index'],
          ['好友助力', 'help', '/addon/friend_help/pages/index'],
          ['领券中心', 'coupon', '/addon/shop/pages/coupon/list'],
          ['积分商城', 'point', '/addon/shop/pages/point/index'],
          ['AI管家', 'ai', '/addon/pet_ai/pages/home/index'],
          ['礼品卡', 'giftcard', '/addon/shop_giftcard/pages/index'],
          ['社区', 'community', '/addon/sow_community/pages/index'],
          ['会员卡', 'svip', '/addon/svip_card/pages/card/purchase'],
          ['新人专享', 'newcomer', '/addon/shop/pages/newcomer/list'],
        ]),
      }),
      card('ShopGoodsRecommend', { ...text('今日好价', '/addon/shop/pages/goods/list'), goodsStyle: { source: 'custom', num: 4, goodsIds: [8, 5, 9, 10] } }),
      plain('GoodsList', { style: 'style-2', source: 'all', num: 12, margin: { ...margin, bottom: 10 } }),
    ],
  },

  DIY_MEMBER_INDEX: {
    title: '我的',
    global: tint,
    items: [
      memberHead,
      ...cardStrip,
      card('ShopOrderInfo', { titleStyle: { text: '我的订单' }, moreStyle: { text: '全部订单' } }),
      petCard,
      card('GraphicNav', { ...text('常用服务'), rowCount: 4, imageSize: 24, list: services, margin: { ...margin, bottom: 10 } }),
    ],
  },

  DIY_SHOP_INDEX: {
    title: '商城',
    share: { title: '蓝榆舍商城', desc: '全场满199减30', url: picture('banners/new-season.svg') },
    items: [
      plain('ShopSearch', { margin: { ...margin, top: 0 }, position: 'top_fixed', pageStartBgColor: '#F6F6F6', text: '搜索商品', link: search.link, scanLink: search.scanLink }),
      plain('ImageAds', { rounded: 12, list: leading(banner('new-season', '换季焕新', '全场满199减30', '/addon/shop/pages/goods/list'), banner('flash-sale', '限时折扣', '每天十点更新', '/addon/shop/pages/discount/list')) }),
      couponRow,
      hot,
      newcomer,
      plain('ShopGoodsRanking', { ...text('排行榜', '/addon/shop/pages/goods/rank'), num: 3 }),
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

  DIY_SHOP_MEMBER_INDEX: {
    title: '个人中心',
    global: tint,
    items: [
      memberHead,
      ...cardStrip,
      card('ShopOrderInfo', { titleStyle: { text: '我的订单' }, moreStyle: { text: '全部订单' } }),
      card('GraphicNav', { ...text('常用服务'), rowCount: 4, imageSize: 24, list: services }),
      card('ShopGoodsRecommend', { ...text('为你推荐', '/addon/shop/pages/goods/list'), goodsStyle: { source: 'all', num: 8 }, margin: { ...margin, bottom: 10 } }),
    ],
  },

  DIY_SHOP_GOODS_DETAIL: {
    title: '商品详情',
    global: { bottomTabBar: { isShow: false } },
    items: [
      { componentName: 'ShopGoodsDetailBasicInfo', medium: { type: 'square', indicator: true }, saleInfo: ['underlined_price', 'sales'], menuContent: [] },
      card('ShopGoodsDetailPurchaseService', { serviceConfig: ['spec_select', 'delivery', 'guarantee'] }),
      card('ShopGoodsDetailEvaluate', { isShow: true, num: 1 }),
      () => opens({ url: '/addon/sow_community/pages/image/detail' }) ? [card('ShopGoodsDetailSow', { isShow: true, num: 6 })] : [],
      card('ShopGoodsDetailAttr', { isShow: true }),
      card('ShopGoodsDetailDesc', { isShow: true, margin: { ...margin, bottom: 10 } }),
      { componentName: 'SvipGuideBar', enabled: 1 },
      { componentName: 'ShopGoodsDetailBottom', menuContent: ['service', 'collect', 'cart'] },
    ],
  },

  DIY_SHOP_POINT_INDEX: landing('积分商城', 'membership', '积分当钱花'),
  DIY_FRIEND_HELP_INDEX: landing('好友助力', 'group-buying', '邀请好友，一起砍价'),
  DIY_PINTUAN_INDEX: landing('拼团', 'group-buying', '两人成团，拼着更省'),
  DIY_SECKILL_INDEX: landing('限时秒杀', 'flash-sale', '每天四场，先到先得'),
  DIY_SHOP_GIFTCARD_INDEX: landing('礼品卡', 'membership', '送给爱宠物的人'),
  DIY_SHOP_FENXIAO_ZONE: landing('分销专区', 'new-season', '分享好物，赚取佣金'),
}

designs.DIY_PINTUAN_MEMBER_INDEX = designs.DIY_SECKILL_MEMBER_INDEX = designs.DIY_SHOP_GIFTCARD_MEMBER_INDEX = designs.DIY_SHOP_MEMBER_INDEX!

/** One of every kind, to look at them side by side: app/pages/index/diy?name=DIY_SAMPLES. */
designs.DIY_SAMPLES = {
  title: '组件一览',
  global: { topStatusBar: titleBar, copyright: { isShow: true, textColor: '#636E79' }, bottomTabBar: { isShow: false } },
  items: [
    card('Notice', { list: [{ text: '国庆期间正常发货，快递可能延迟一到两天', link: {} }, { text: '满199减30，可与优惠券同享', link: link('领券', '/addon/shop/pages/coupon/list') }], interval: 4 }),
    plain('Text', { text: '秋天该换粮了', subText: '七天过渡，肠胃更舒服', textAlign: 'left' }),
    plain('RubikCube', {
      layout: '1+2', imageGap: 10, imgRounded: 12,
      list: ['scenes/picnic.svg', 'pets/dog-corgi.svg', 'pets/cat-orange.svg'].map(name => ({ imgUrl: picture(name), link: link('商品列表', '/addon/shop/pages/goods/list') })),
    }),
    plain('PictureShow', {
      list: [
        { text: '汪星人', subText: '吃好跑好', link: link('商品列表', '/addon/shop/pages/goods/list'), pictures: [{ imgUrl: picture('goods/dog-food.svg'), link: goodsLink(1) }, { imgUrl: picture('goods/ball.svg'), link: goodsLink(8) }] },
        { text: '喵星人', subText: '爬高睡好', link: link('商品列表', '/addon/shop/pages/goods/list'), pictures: [{ imgUrl: picture('goods/cat-tree.svg'), link: goodsLink(2) }, { imgUrl: picture('goods/bed.svg'), link: goodsLink(18) }] },
      ],
    }),
    card('ActiveCube', {
      ...text('正在进行'),
      list: [
        { text: '满199减30', subText: '全场参加', btnText: '去凑单', imgUrl: picture('goods/cat-food.svg'), link: link('商品列表', '/addon/shop/pages/goods/list') },
        { text: '玩具3件9折', subText: '混搭也算', btnText: '去看看', imgUrl: picture('goods/feather-toy.svg'), link: link('商品列表', '/addon/shop/pages/goods/list') },
      ],
    }),
    plain('HotArea', { imgUrl: picture('banners/group-buying.svg'), areas: [{ left: 0, top: 0, width: 50, height: 100, link: link('首页', '/app/pages/index/index') }] }),
    plain('HorzLine', { borderColor: '#CBD2D9', borderWidth: 1, borderStyle: 'dashed' }),
    card('RichText', { html: '<h3>换粮怎么换</h3><p>第一天新粮占<strong>四分之一</strong>，每两天加一点，七天换完。</p><table><tr><td>第1–2天</td><td>25%</td></tr><tr><td>第3–4天</td><td>50%</td></tr><tr><td>第5–6天</td><td>75%</td></tr></table>' }),
    card('SingleRecommend', { ...text('本周主推'), subTitleStyle: { text: '店长自己也在用' }, source: 'custom', goods_ids: [4], btnStyle: { text: '立即购买' } }),
    couponRow, hot, newcomer,
    plain('HorzBlank', { height: 20 }),
    plain('GoodsList', { style: 'style-1', source: 'all', num: 4, ...text('列表样式') }),
    plain('MemberInfo', head),
    plain('MemberLevel', { titleStyle: { text: '银卡会员' }, subTitleStyle: { text: '再买两次升金卡' }, btnStyle: { text: '看权益' }, link: head.memberLink }),
    ...['DIY_INDEX', 'DIY_SHOP_INDEX', 'DIY_SHOP_MEMBER_INDEX'].flatMap(name => designs[name]!.items.filter(item =>
      'componentName' in item && ['CarouselSearch', 'GraphicNav', 'ShopSearch', 'ImageAds', 'ShopGoodsRecommend', 'ShopGoodsRanking', 'ManyGoodsList', 'ShopMemberInfo', 'ShopOrderInfo'].includes(item.componentName))),
    plain('FloatBtn', { side: 'right', offset: 90, imageSize: 44, list: leading({ imgUrl: picture('nav/ai.svg'), link: link('AI管家', petHome) }) }),
  ],
}

/** Sixty widgets on one page, to see that it stays smooth. */
designs.DIY_LONG = {
  title: '长页面',
  items: Array.from({ length: 60 }, (_, index) => designs.DIY_SAMPLES!.items[index % (designs.DIY_SAMPLES!.items.length - 1)]!),
}

const names = Object.keys(designs)

const usualGlobal = {
  pageStartBgColor: '#F6F6F6', pageEndBgColor: '', pageGradientAngle: 'to bottom', bgUrl: '', bgHeightScale: 0,
  topStatusBar: { isShow: false }, popWindow: { show: false }, copyright: { isShow: false, textColor: '#636E79' },
  bottomTabBar: { isShow: true, designNav: { title: '蓝榆舍', key: 'app' } },
}

/** A page of the page builder, as the server sends it. */
export function pageDesign(name: string, pet?: Pet) {
  const { title, items, global, share } = designs[name]!
  return {
    id: names.indexOf(name) + 1,
    name,
    mode: 'diy',
    title,
    page: '',
    share: share ? JSON.stringify({ wechat: share, weapp: share }) : '',
    value: JSON.stringify({
      global: { title, ...usualGlobal, ...global },
      value: items.flatMap(item => typeof item === 'function' ? item(pet) : [item]).map((item, index) => ({ id: `${name}-${index + 1}`, ...item })),
    }),
  }
}

export default function design(api: Api) {
  api.get('diy/diy', (call) => {
    const { id, name } = query(call)
    const found = names[Number(id) - 1] ?? names.find(known => known === name)
    return found ? ok(pageDesign(found, defaultPet(call))) : fail('页面不存在')
  })
}
