import { enBaseMessages } from './baseMessages.en'
import { zhHansBaseMessages } from './baseMessages.zh-Hans'
import enTitles from './en.json'
import zhHansTitles from './zh-Hans.json'

export type Locale = 'zh-Hans' | 'en'
export interface MessageGroup { [key: string]: string | MessageGroup }

/** The complete language: where the other one has no text, this one's is shown. */
export const defaultLocale: Locale = 'zh-Hans'

export const normalizeLocale = (lang: string): Locale => lang.startsWith('en') ? 'en' : defaultLocale

const localeMessages: Record<Locale, MessageGroup> = {
  'zh-Hans': { ...zhHansBaseMessages, ...zhHansTitles },
  en: { ...enBaseMessages, ...enTitles },
}

const FILE_PATH = /(?:app|addon\/([^/]+))\/locale\/([^/.]+)(?:\/([^/]+))?\.json$/

/** Takes in message files by their path: addon/<feature>/locale/<lang>.json or .../locale/<lang>/<page>.json. */
export function addMessages(files: Record<string, MessageGroup>) {
  for (const path in files) {
    const [, feature, lang, page] = FILE_PATH.exec(path) ?? []
    const tree = localeMessages[normalizeLocale(lang)]
    if (page) {
      const place = page.split('.')
      // Pages of one name lend each other texts: the order pages of the shop and of its activities say much the same.
      Object.assign(groupAt(tree, place), files[path])
      if (feature) Object.assign(groupAt(tree, [feature, ...place]), files[path])
    } else if (feature) {
      expandDottedKeys(groupAt(tree, [feature]), files[path])
    }
  }
  searched['zh-Hans'].clear()
  searched.en.clear()
}

/** Writes messages into a group, a dotted key as nested groups. Of a group and a text in one place the group stays. */
export function expandDottedKeys(target: MessageGroup, messages: MessageGroup) {
  for (const key in messages) {
    const path = key.split('.')
    const last = path.pop()!
    const group = groupAt(target, path)
    if (typeof group[last] !== 'object') group[last] = messages[key]
  }
}

function groupAt(group: MessageGroup, path: string[]): MessageGroup {
  for (const part of path) {
    const next = group[part]
    group = typeof next === 'object' ? next : (group[part] = {})
  }
  return group
}

/** What stands at a path, if anything. */
export function at(group: MessageGroup, path: string[]): MessageGroup[string] | undefined {
  let found: MessageGroup[string] | undefined = group
  for (const part of path) found = typeof found === 'object' ? found[part] : undefined
  return found
}

const searched: Record<Locale, Map<string, MessageGroup[]>> = { 'zh-Hans': new Map(), en: new Map() }

/** Where the texts of a page are looked for, nearest first. */
export function groupsFor(page: string, locale: Locale): MessageGroup[] {
  let groups = searched[locale].get(page)
  if (!groups) {
    const tree = localeMessages[locale]
    groups = [...getFileKeys(page).map(key => at(tree, key)).filter(found => typeof found === 'object'), tree]
    if (locale !== defaultLocale) groups.push(...groupsFor(page, defaultLocale))
    searched[locale].set(page, groups)
  }
  return groups
}

/** 'addon/shop/pages/goods/cart' reads shop.pages.goods.cart, pages.goods.cart, shop.common and shop. */
function getFileKeys(page: string): string[][] {
  const [root, ...path] = page.split('/')
  if (root !== 'addon') return path.length ? [path] : []
  const [feature, ...file] = path
  return [path, file, [feature, 'common'], [feature]]
}

addMessages(import.meta.glob(
  ['../addon/*/locale/*.json', '../addon/*/locale/*/common.json'],
  { eager: true, import: 'default' },
))
