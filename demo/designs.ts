import { link, opens } from './links'
import { picture, type Call } from './kit'
import { modules, type Design, type Item } from './modules'

export const margin = { top: 10, bottom: 0, both: 12 }

/** A widget that draws cards or pictures of its own. */
export const plain = (componentName: string, settings: Omit<Item, 'componentName'> = {}): Item => ({ componentName, margin, topRounded: 12, bottomRounded: 12, ...settings })
/** A widget on one white card. */
export const card = (componentName: string, settings: Omit<Item, 'componentName'> = {}) => plain(componentName, { componentStartBgColor: '#FFFFFF', ...settings })

/** The title of a widget, and "更多" beside it when the app has the page. */
export const heading = (title: string, url = '') => ({ titleStyle: { way: 'text', text: title }, moreStyle: url && opens({ url }) ? { text: '更多', link: link('更多', url) } : {} })

export const banner = (drawing: string, title: string, subText = '', url = '', folder = 'banners') =>
  ({ imgUrl: picture(`${folder}/${drawing}.svg`), text: title, subText, link: url ? link(title, url) : {} })

/** Pictures that lead on; those of pages that the app lacks are left out. */
export const leading = <Picture extends { link: { url?: string } }>(...list: Picture[]) => list.filter(({ link }) => link.url)

/** The ways that the modules brought for one place, as a list of `GraphicNav`. */
const ways = (place: 'home' | 'memberCentre', folder: string) => Object.values(modules)
  .flatMap(module => module[place] ?? [])
  .filter(opens)
  .sort((a, b) => a.place - b.place)
  .map(({ title, drawing, url }) => ({ title, imgUrl: picture(`${folder}/${drawing}.svg`), link: link(title, url) }))

/** The entries on the home page. */
export const homeNav = () => [card('GraphicNav', { rowCount: 5, imageSize: 41, list: ways('home', 'nav') })]

export const titleBar = { isShow: true, style: 'style-1', textAlign: 'center' }

export const memberHead = {
  scanLink: link('扫一扫', '/app/pages/scan/index'),
  settingLink: link('设置', '/app/pages/setting/index'),
  accounts: ['balance', 'point', 'coupon'],
  memberLink: link('开通会员卡', '/addon/svip_card/pages/card/purchase'),
}

/** The member centre of the app and of its modules. `last` stands at its end; `whose` names the widgets with member and orders. */
export const memberPage = (title: string, last: Item[] = [], whose = 'Shop'): Design => ({
  title,
  // The faint tint behind the member's head.
  global: { pageStartBgColor: 'var(--primary-color-light)', pageEndBgColor: '#F6F6F6', pageGradientAngle: 'to bottom', bgHeightScale: 40 },
  items: [
    plain(`${whose}MemberInfo`, { margin: { ...margin, top: 0 }, ...memberHead }),
    card(`${whose}OrderInfo`, { titleStyle: { text: '我的订单' }, moreStyle: { text: '全部订单' } }),
    () => [card('GraphicNav', { ...heading('常用服务'), rowCount: 4, imageSize: 24, list: ways('memberCentre', 'line'), margin: { ...margin, bottom: last.length ? 0 : 10 } })],
    ...last,
  ],
})

const usualGlobal = {
  pageStartBgColor: '#F6F6F6', pageEndBgColor: '', pageGradientAngle: 'to bottom', bgUrl: '', bgHeightScale: 0,
  topStatusBar: { isShow: false }, popWindow: { show: false }, copyright: { isShow: false, textColor: '#636E79' },
  bottomTabBar: { isShow: true, designNav: { title: '蓝榆舍', key: 'app' } },
}

/** All pages of the page builder, in the same order after every start. */
export const allDesigns = () => Object.values(modules)
  .flatMap(({ designs = {} }) => Object.entries(designs))
  .sort(([a], [b]) => (a < b ? -1 : 1))

/** The widgets of a page, with what other modules add to it. */
export function itemsOf(call: Call, name: string, { items }: Design): Item[] {
  const additions = Object.values(modules).flatMap(module => module.additions ?? []).filter(({ page }) => page === name)
  return items
    .flatMap(item => typeof item === 'function' ? item(call) : [item])
    .flatMap(item => [item, ...additions.filter(({ below }) => below === item.componentName).flatMap(({ items }) => items(call))])
}

/** A page of the page builder as the server sends it, by its name or its id; none when there is no such page. */
export function pageDesign(call: Call, nameOrId: string) {
  const all = allDesigns()
  const index = all.findIndex(([name], index) => name === nameOrId || index + 1 === Number(nameOrId))
  if (index < 0) return undefined
  const [name, design] = all[index]!
  const { title, global, share } = design
  return {
    id: index + 1,
    name,
    mode: 'diy',
    title,
    page: '',
    share: share ? JSON.stringify({ wechat: share, weapp: share }) : '',
    value: JSON.stringify({
      global: { title, ...usualGlobal, ...global },
      value: itemsOf(call, name, design).map((item, index) => ({ id: `${name}-${index + 1}`, ...item })),
    }),
  }
}
