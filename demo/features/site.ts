/*
 * Answers what the app asks about the site itself: start-up settings, login options, agreements
 * and share texts. Most answers are constants, while themes and add-ons are derived from the
 * shared modules registry on each request, so entries that feature files register while loading
 * are included. The init answer and the separate site and login routes use the same sources and
 * therefore agree.
 */
import { agreements } from '../data/agreements'
import { fail, ok, type Api, type Call } from '../kit'
import { modules } from '../modules'

/**
 * A module without colors takes those of app. If app has none either, the empty array makes
 * flatMap drop the module instead of sending a theme with undefined colors.
 */
const themes = () => Object.fromEntries(Object.entries(modules).flatMap(([key, { colors = modules.app?.colors }]) =>
  colors ? [[key, { theme: { '--primary-color': colors[0], '--primary-color-light': colors[1] } }]] : []))

const tabs = [
  { text: '首页', icon: 'home', icon_active: 'home', url: '/app/pages/index/index' },
  { text: '分类', icon: 'category', icon_active: 'category', url: '/addon/shop/pages/goods/category' },
  { text: '购物车', icon: 'cart', icon_active: 'cart', url: '/addon/shop/pages/goods/cart' },
  { text: '我的', icon: 'member', icon_active: 'member', url: '/app/pages/member/index' },
]

const loginConfig = {
  is_username: 1, is_mobile: 1, is_auth_register: 1, is_force_access_user_info: 0, is_bind_mobile: 0, agreement_show: 1, is_univerify: 1,
  wechat_error: '', bg_url: '', logo: 'upload/site/logo.svg', desc: '登录后同步宠物档案与订单',
}

/**
 * The app entry is the host of the others and is left out of site_addons; shop is typed 'app' and
 * the rest 'addon'. The address is the origin of the current request, so it follows whichever host
 * serves it.
 */
const site = (call: Call) => ({
  site_name: '蓝榆舍',
  status: 1,
  site_addons: Object.fromEntries(
    Object.keys(modules).filter(key => key !== 'app').map(key => [key, { type: key === 'shop' ? 'app' : 'addon' }]),
  ),
  wap_url: new URL(call.req.url).origin,
  front_end_logo: 'upload/site/logo.svg',
  front_end_icon: 'upload/site/icon.svg',
  phone: '400-820-6207',
})

export default function siteFeature(api: Api) {
  api.get('init', call => ok({
    tabbar_list: [
      { key: 'app', info: { type: 'app', title: '蓝榆舍' }, items: tabs },
      { key: 'shop', info: { type: 'addon', title: '商城' }, items: tabs },
    ],
    map_config: { map_type: 'tencent', key: '', tianditu_map_web_key: '', is_open: 1, valid_time: 30 },
    theme_list: themes(),
    site_info: site(call),
    copyright: {
      copyright_desc: '蓝榆舍宠物生活 版权所有', copyright_link: '', logo: '',
      icp: '浙ICP备20250000号', icp_app: '浙ICP备20250000号-1A', gov_record: '', gov_url: '',
    },
    member_level: [
      { level_id: 1, level_name: '普通会员', growth: 0 },
      { level_id: 2, level_name: '银榆会员', growth: 1000 },
      { level_id: 3, level_name: '金榆会员', growth: 5000 },
    ],
    login_config: loginConfig,
    member_exist: 1,
    app_config: { wechat_app_id: '', weapp_original: '' },
  }))

  api.get('site', call => ok(site(call)))
  api.get('login/config', () => ok(loginConfig))
  api.get('app/newversion', () => ok(null))
  api.get('sys/config/scan', () => ok({
    internal: [
      { path: '/addon/shop/pages/goods/detail', passthrough: ['goods_id', 'sku_id', 'type', 'mid', 'from'] },
      { path: '/addon/shop/pages/coupon/detail', passthrough: ['coupon_id', 'mid'] },
    ],
    external: [{ domain: 'news.lanyushe.example' }, { domain: '*.pets.example' }],
  }))

  api.get('agreement/:key', (call) => {
    // The key in the path is the property name in agreements; a key without an entry ends in the
    // failure below.
    const agreement = agreements[call.req.param('key')]
    if (!agreement) return fail('协议不存在')
    const { title, name, parts } = agreement
    // Sections keep the order in which their headings stand in the data. A heading with two texts
    // becomes one h3 followed by two paragraphs.
    const content = Object.entries(parts).map(([heading, texts]) => `<h3>${heading}</h3>${texts.map(text => `<p>${text}</p>`).join('')}`)
    return ok({ title, agreement_key_name: name, content: content.join('') })
  })

  api.get('diy/share', () => {
    const title = '蓝榆舍，陪它好好长大'
    const url = 'upload/banners/new-season.svg'
    return ok({ wechat: { title, desc: '新鲜口粮、贴心用品，还有懂它的AI管家', url }, weapp: { title, url } })
  })
}
