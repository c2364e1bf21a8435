/*
 * Checks which text a key gives on an open page, how a change of language spreads, and that the
 * message files of both languages fit together. translate takes the page from the phone's open
 * pages and the language from shared state, so a test opens a page first and the language is put
 * back to Chinese before each test. The last part reads the JSON files themselves and compares
 * them by the dotted path of their texts.
 */
import { computed, type App } from 'vue'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { currentLocale, localeLoader, translate, translateOr } from '@/locale'
import { enBaseMessages } from '@/locale/baseMessages.en'
import { zhHansBaseMessages } from '@/locale/baseMessages.zh-Hans'
import enTitles from '@/locale/en.json'
import { addMessages, expandDottedKeys, type MessageGroup } from '@/locale/messages'
import zhHansTitles from '@/locale/zh-Hans.json'
import { phone } from './support/phone'

const open = (url: string) => uni.reLaunch({ url })

// The language outlives a test, as it belongs to the module; without this, a test that ends in
// English would change the next one.
beforeEach(() => localeLoader.setI18nLanguage('zh-Hans'))

describe('a text is looked up for the page that shows it', () => {
  const SCAN = '/app/pages/scan/index'
  const EXAMPLE = '/addon/example/pages/home'
  // The path carries the meaning: feature addon/example, language zh-Hans, page pages/home. The
  // content is given as JSON text, and there is no English file, so English has to fall back to
  // this one.
  addMessages({ 'addon/example/locale/zh-Hans/pages.home.json': '{ "greeting": "你好" }' })

  // A page's own text goes before that of its feature, and the app's texts come last. An empty
  // string has two sources here: a Chinese title left empty on purpose, which must not be replaced
  // by the English Index, and a key without a text for this page, including one that names a whole
  // group.
  it.each<[what: string, page: string, key: string, chinese: string, english: string]>([
    ['the page\'s own text', SCAN, 'scan.title', '扫一扫', 'Scan'],
    ['a text of the page in Chinese only', EXAMPLE, 'greeting', '你好', '你好'],
    ['its own text, not that of another feature\'s page of the same name',
      '/addon/ai_point_card/pages/card/purchase', 'purchaseRecord', '购买记录', 'Purchase Records'],
    ['a text of the feature', '/addon/shop_fenxiao/pages/team', 'sourceAll', '全部', 'All'],
    ['a text of the feature in English only there', '/addon/shop_fenxiao/pages/index', 'myReferralCode', '我的推荐码', 'My referral code'],
    ['a text of the feature\'s common file', '/addon/seckill/pages/index', 'activity.closed', '活动未开始', 'Not open yet'],
    ['what Apple\'s purchases say, on the order\'s page, too', '/addon/ai_member_card/pages/card/record_detail', 'restoreSuccess', '恢复购买成功', 'Purchases restored'],
    ['a text of the app', SCAN, 'pay.paySuccess', '支付成功', 'Payment successful'],
    ['the feature\'s own name for a title', '/addon/shop_fenxiao/pages/goods', 'shop_fenxiao.pages.goods', '推广商品', 'Distribution Goods'],
    ['a title at whose path the page\'s texts stand', '/addon/shop/pages/goods/cart', 'shop.pages.goods.cart', '购物车', 'Cart'],
    ['a title without English', '/addon/shop_fenxiao/pages/bill', 'shop_fenxiao.pages.bill', '账单', '账单'],
    ['a title that is empty on purpose', '/app/pages/index/index', 'pages.index.index', '', 'Index'],
    ['no text of another page', '/addon/shop_giftcard/pages/member', 'cancelTitle', '', ''],
    ['no text of another feature\'s page of the same name', '/addon/seckill/pages/refund/apply', 'refundTypeOnly', '', ''],
    ['a group is no text', SCAN, 'pay', '', ''],
  ])('%s', (_, page, key, chinese, english) => {
    open(page)
    expect(translate(key)).toBe(chinese)
    // The page stays open, so the second lookup differs in language alone.
    localeLoader.setI18nLanguage('en')
    expect(translate(key)).toBe(english)
  })

  it('finds the texts of the app before any page is open', () => {
    // Without an open page there is neither a page nor a feature to look in, and the app's texts
    // still have to be found.
    phone.pages = []
    expect(translate('submit')).toBe('提交')
    expect(translateOr('uploadTimeout', 'fallback')).toBe('上传超时，请检查网络后重试')
    expect(translateOr('noSuchText', 'fallback')).toBe('fallback')
  })

  it('fills placeholders', () => {
    open('/addon/ai_member_card/pages/card/purchase')
    expect(translate('benefitsTotal', { n: 5 })).toBe('共5项会员特权')
    // A value that looks like a placeholder is put in as it stands and not filled a second time.
    expect(translate('benefitsTotal', { n: '{n}' })).toBe('共{n}项会员特权')
    localeLoader.setI18nLanguage('en')
    // The number also picks the form in English: 1 gives benefit, 5 gives benefits.
    expect([1, 5].map(n => translate('benefitsTotal', { n }))).toEqual(['1 premium benefit in total', '5 premium benefits in total'])
  })
})

describe('the language', () => {
  it('changes on the open page at once, on the phone\'s own bars, and holds after a restart', async () => {
    open('/app/pages/setting/index')
    // The computed value is made once, so its later change proves that translate depends
    // reactively on the language.
    const label = computed(() => translate('switchLang'))
    expect(label.value).toBe('切换语言')
    localeLoader.setI18nLanguage('en')
    expect(label.value).toBe('Switch language')
    expect(phone.asked('setLocale')).toEqual(['en'])

    // Dropping the loaded modules makes the import run afresh, as at a start of the app, while
    // what the phone has stored stays.
    vi.resetModules()
    const restarted = await import('@/locale')
    expect(restarted.translate('switchLang')).toBe('切换语言')
    // The kept language is taken up when the plugin is installed, not when the module loads; until
    // then the text is Chinese.
    restarted.i18nPlugin.install({} as App)
    expect(restarted.translate('switchLang')).toBe('Switch language')
  })

  it('leaves the phone alone when that speaks it already, since Android restarts the app on a change', () => {
    phone.answers.getLocale = 'en'
    // en-GB is reduced to en, which the phone already has, so setLocale isn't called.
    localeLoader.setI18nLanguage('en-GB')
    expect(currentLocale.value).toBe('en')
    expect(phone.asked('setLocale')).toEqual([])
  })
})

it('a group keeps its place against a text', () => {
  const target: MessageGroup = {}
  // The clash comes in both orders: a.b is a text before it becomes a group, x.y is a group before
  // the text arrives. The group wins both times, so the order of keys in a file doesn't matter.
  expandDottedKeys(target, { 'a.b': 'lost', 'a.b.c': 'kept', 'x.y.z': 'kept', 'x.y': 'lost' })
  expect(target).toEqual({ a: { b: { c: 'kept' } }, x: { y: { z: 'kept' } } })
})

describe('the message files', () => {
  const files = import.meta.glob<MessageGroup>('@/{app,addon/*}/locale/**/*.json', { eager: true, import: 'default' })

  /** All texts of a group by their path. */
  const textsOf = (group: MessageGroup, prefix = ''): [string, string][] => Object.entries(group)
    .flatMap(([key, value]) => typeof value === 'string' ? [[prefix + key, value]] : textsOf(value, `${prefix}${key}.`))

  // Starts from the English files and finds the Chinese one by swapping the language in the path,
  // for single files like en.json as well as for folders. A missing Chinese file counts as an
  // empty group.
  const pairs: [name: string, chinese: MessageGroup, english: MessageGroup][] = Object.entries(files)
    .filter(([path]) => /\/locale\/en[./]/.test(path))
    .map(([path, english]) => [path, files[path.replace('/locale/en', '/locale/zh-Hans')] ?? {}, english])
  // The pattern above covers the app and the addons, so what lies in the common locale folder is
  // added by hand.
  pairs.push(['base texts', zhHansBaseMessages, enBaseMessages], ['titles', zhHansTitles, enTitles])

  it('have no empty label in Chinese; English may leave out a word of a sentence', () => {
    const empty = Object.entries(files)
      .filter(([path]) => !/\/locale\/en[./]/.test(path))
      .flatMap(([path, group]) => textsOf(group).filter(([, text]) => !text.trim()).map(([key]) => `${path} ${key}`))
    // The payment result has no title of its own.
    expect(empty).toEqual([expect.stringMatching(/shop\/locale\/zh-Hans\.json pages\.pay\.result$/)])
  })

  it('have the same placeholders in both languages', () => {
    // Sorted and without repeats, so a sentence may name its placeholders in another order or
    // twice. A text without any gives null, which makes an empty set.
    const placeholders = (text: string) => [...new Set(text.match(/\{\w+\}/g))].sort().join()
    const different = pairs.flatMap(([name, chinese, english]) => {
      // An English text without a Chinese counterpart is compared with itself and passes.
      const counterparts = new Map(textsOf(chinese))
      return textsOf(english)
        .filter(([key, text]) => placeholders(text) !== placeholders(counterparts.get(key) ?? text))
        .map(([key]) => `${name} ${key}`)
    })
    // Guards against a path pattern that finds no files, which would leave nothing to differ.
    expect(pairs.length).toBeGreaterThan(40)
    expect(different).toEqual([])
  })
})
