import { getCurrentInstance, type ComponentInternalInstance } from 'vue'
import { currentLocale } from './localeLoader'
import { defaultLocale, messagesOf, type Locale, type MessageGroup } from './messages'

type Params = Record<string, string | number>

/** The text of a short key for the page that asks, in the current language; empty when there is none. */
export function translate(key: string, params?: Params): string {
  const path = key.includes('.') ? key.split('.') : undefined
  for (const group of groupsFor(currentPage(), currentLocale.value)) {
    const text = path ? textAt(group, path) ?? group[key] : group[key]
    if (typeof text === 'string') return params ? interpolateMessage(text, params) : text
  }
  return ''
}

export const translateOr = (key: string, fallback: string): string => translate(key) || fallback

/** Fills the placeholders ("{point}") of a text. */
export const interpolateMessage = (text: string, params: Params): string =>
  text.replace(/\{(\w+)\}/g, (placeholder, name) => String(params[name] ?? placeholder))

function textAt(group: MessageGroup, path: string[]): string | undefined {
  let found: MessageGroup[string] | undefined = group
  for (const part of path) found = typeof found === 'object' ? found[part] : undefined
  return typeof found === 'string' ? found : undefined
}

const searched: Record<Locale, Map<string, MessageGroup[]>> = { 'zh-Hans': new Map(), en: new Map() }

/** Where the texts of a page are looked for, nearest first; after the current language comes the complete one. */
function groupsFor(page: string, locale: Locale): MessageGroup[] {
  let groups = searched[locale].get(page)
  if (!groups) {
    const tree = messagesOf(locale)
    groups = getFileKeys(page).map(fileKey => groupOf(tree, fileKey)).filter(group => group !== undefined)
    groups.push(tree)
    if (locale !== defaultLocale) groups.push(...groupsFor(page, defaultLocale))
    searched[locale].set(page, groups)
  }
  return groups
}

/** 'addon/shop/pages/goods/cart' reads shop.pages.goods.cart, pages.goods.cart and shop.common. */
function getFileKeys(page: string): string[][] {
  const [root, ...path] = page.split('/')
  if (root !== 'addon') return path.length ? [path] : []
  const [feature, ...file] = path
  return [path, file, [feature, 'common']]
}

function groupOf(tree: MessageGroup, path: string[]): MessageGroup | undefined {
  let found: MessageGroup[string] | undefined = tree
  for (const part of path) found = typeof found === 'object' ? found[part] : undefined
  return typeof found === 'object' ? found : undefined
}

interface PageChild extends ComponentInternalInstance { $pageInstance?: ComponentInternalInstance }

/** The page that a label is drawn for, which is not always the one on top: pages below it redraw too. */
function currentPage(): string {
  const instance = getCurrentInstance() as PageChild | null
  const page = instance && (instance.$pageInstance ?? instance.root).proxy
  const route = (page as { $page?: { route: string } } | null)?.$page?.route
  if (route) return route
  const pages = getCurrentPages()
  return pages[pages.length - 1]?.route ?? ''
}
