/*
 * Builds three pages for looking at widgets: one of the kinds side by side, one with long texts on
 * coloured ground, and one with sixty widgets. They share the fixed list `shown` and the function
 * `others`, which adds the kinds that `shown` lacks. That part is a function of the request
 * because it reads the designs of other pages, so it runs when a page's items are wanted and not
 * when the module loads.
 */
import { allDesigns, card, heading, itemsOf, leading, memberHead, plain, titleBar } from './designs'
import { link } from './links'
import { picture } from './kit'
import type { Design, Item, LateItems } from './modules'

const goodsList = link('商品列表', '/addon/shop/pages/goods/list')
const goodsLink = (id: number) => link('商品', `/addon/shop/pages/goods/detail?goods_id=${id}`)

/**
 * All three pages take these same objects, so whoever wants them different must copy them, as
 * `longer` does. A kind may stand here more than once, like ShopNewcomer with its three styles;
 * the rule of one per kind holds just for what `others` adds.
 */
const shown: Item[] = [
  card('Notice', { list: [{ text: '国庆期间正常发货，快递可能延迟一到两天', link: {} }, { text: '满199减30，可与优惠券同享', link: link('领券', '/addon/shop/pages/coupon/list') }], interval: 4 }),
  plain('Text', { text: '秋天该换粮了', subText: '七天过渡，肠胃更舒服', textAlign: 'left' }),
  plain('RubikCube', {
    layout: '1+2', imageGap: 10, imgRounded: 12,
    list: ['scenes/picnic.svg', 'pets/dog-corgi.svg', 'pets/cat-orange.svg'].map(name => ({ imgUrl: picture(name), link: goodsList })),
  }),
  plain('PictureShow', {
    list: [
      { text: '汪星人', subText: '吃好跑好', link: goodsList, pictures: [{ imgUrl: picture('goods/dog-food.svg'), link: goodsLink(1) }, { imgUrl: picture('goods/ball.svg'), link: goodsLink(8) }] },
      { text: '喵星人', subText: '爬高睡好', link: goodsList, pictures: [{ imgUrl: picture('goods/cat-tree.svg'), link: goodsLink(2) }, { imgUrl: picture('goods/bed.svg'), link: goodsLink(18) }] },
    ],
  }),
  card('ActiveCube', {
    ...heading('正在进行'),
    list: [
      { text: '满199减30', subText: '全场参加', btnText: '去凑单', imgUrl: picture('goods/cat-food.svg'), link: goodsList },
      { text: '玩具3件9折', subText: '混搭也算', btnText: '去看看', imgUrl: picture('goods/feather-toy.svg'), link: goodsList },
    ],
  }),
  plain('HotArea', { imgUrl: picture('banners/group-buying.svg'), areas: [{ left: 0, top: 0, width: 50, height: 100, link: link('首页', '/app/pages/index/index') }] }),
  plain('HorzLine', { borderColor: '#CBD2D9', borderWidth: 1, borderStyle: 'dashed' }),
  card('RichText', { html: '<h3>换粮怎么换</h3><p>第一天新粮占<strong>四分之一</strong>，每两天加一点，七天换完。</p><table><tr><td>第1–2天</td><td>25%</td></tr><tr><td>第3–4天</td><td>50%</td></tr><tr><td>第5–6天</td><td>75%</td></tr></table>' }),
  card('SingleRecommend', { ...heading('本周主推'), subTitleStyle: { text: '店长自己也在用' }, source: 'custom', goods_ids: [4], btnStyle: { text: '立即购买' } }),
  plain('HorzBlank', { height: 20 }),
  plain('GoodsList', { style: 'style-1', source: 'all', num: 4, ...heading('列表样式') }),
  plain('MemberInfo', memberHead),
  plain('MemberLevel', { titleStyle: { text: '银卡会员' }, subTitleStyle: { text: '再买两次升金卡' }, btnStyle: { text: '看权益' }, link: memberHead.memberLink }),
  ...['style-2', 'style-3', 'style-4'].map(value =>
    card('ShopNewcomer', { style: { value }, subTitle: { text: '新人必看', link: goodsList }, source: 'all', num: 6 })),
  card('GraphicNav', {
    rowCount: 5, imageSize: 41,
    list: ['seckill', 'pintuan', 'help', 'point', 'ai'].map((name, index) => ({ title: '角标', imgUrl: picture(`nav/${name}.svg`), link: goodsList, label: { text: ['新', '限时五折', '热', '两人成团', '新品首发'][index] } })),
  }),
  plain('FloatBtn', { side: 'right', offset: 90, imageSize: 44, list: leading({ imgUrl: picture('nav/ai.svg'), link: link('AI管家', '/addon/pet_ai/pages/home/index') }) }),
]

/** The first of each further kind on the pages of all modules, but those of one goods. */
const others: LateItems = (call) => {
  // Starts with the kinds shown already and grows while the last filter runs: `add` returns the
  // set, which is truthy, so the first widget of a new kind passes and a second one finds its name
  // taken. It is made anew on each call; a set kept between calls would let nothing through the
  // second time.
  const kinds = new Set(shown.map(({ componentName }) => componentName))
  // The three designs of this module are left out because their own items come from `others`;
  // gathering from them here would run in a circle.
  return allDesigns()
    .filter(([name, design]) => ![samples, crowded, long].includes(design) && !name.endsWith('GOODS_DETAIL'))
    .flatMap(([name, design]) => itemsOf(call, name, design))
    .filter(({ componentName }) => !kinds.has(componentName) && kinds.add(componentName))
}

/** One of every kind, to look at them side by side: app/pages/index/diy?name=DIY_SAMPLES. */
export const samples: Design = {
  title: '组件一览',
  global: { topStatusBar: titleBar, copyright: { isShow: true, textColor: '#636E79' }, bottomTabBar: { isShow: false } },
  items: [...shown, others],
}

/** Every text of a widget's settings several times in a row. */
const longer = (value: unknown, key = ''): unknown => {
  // Chosen by key, as other strings are paths, colours or styles that would break when repeated.
  // 'btnText', 'subText' and 'text' match the pattern and 'title' is named outright, while
  // 'imgUrl' and 'textAlign' stay. A text 'ab' becomes 'ab，ab，ab，ab，'.
  if (typeof value === 'string') return /text$/i.test(key) || key === 'title' ? `${value}，`.repeat(4) : value
  // Items get no key, so a bare string in a list stays as it is, while objects in it are searched
  // by their own keys.
  if (Array.isArray(value)) return value.map(item => longer(item))
  // Builds new objects instead of changing the old ones, which the other pages still show. The
  // check for a value comes first because null is an object to `typeof`.
  if (value && typeof value === 'object') return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, longer(inner, key)]))
  return value
}

/** The same with long texts and on a ground of their own: where something sticks, runs over or goes missing. */
export const crowded: Design = {
  ...samples,
  title: '长文本与底色',
  items: [call => [...shown, ...others(call)].map(item => ({ ...longer(item) as Item, componentStartBgColor: '#C3DCF0', componentEndBgColor: '' }))],
}

/** Sixty widgets on one page, to see that it stays smooth. */
export const long: Design = {
  title: '长页面',
  items: [(call) => {
    // FloatBtn is taken out before the repeating, so it doesn't appear on this page at all.
    const kinds = [...shown, ...others(call)].filter(({ componentName }) => componentName !== 'FloatBtn')
    // The remainder starts the list over: with 25 widgets, place 25 gets the first again and place
    // 59 the tenth. Repeats are the same object, not copies. The list can't be empty, since
    // `shown` has other kinds than FloatBtn.
    return Array.from({ length: 60 }, (_, index) => kinds[index % kinds.length]!)
  }],
}
