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

/** The texts of pages by the page's name, such as "pages.goods.cart", each with the feature that it belongs to. */
const pageTexts: Record<Locale, Map<string, [feature: string, texts: MessageGroup][]>> = { 'zh-Hans': new Map(), en: new Map() }

/** Takes in message files by their path: addon/<feature>/locale/<lang>.json or .../locale/<lang>/<page>.json. */
export function addMessages(files: Record<string, MessageGroup>) {
  for (const path in files) {
    const [, feature = '', lang, page] = FILE_PATH.exec(path) ?? []
    const locale = normalizeLocale(lang)
    const tree = localeMessages[locale]
    if (page === 'common') {
      Object.assign(groupAt(tree, [feature, page]), files[path])
    } else if (!page) {
      if (feature) expandDottedKeys(groupAt(tree, [feature]), files[path])
    } else {
      const sameName = pageTexts[locale].get(page)
      if (sameName) sameName.push([feature, files[path]])
      else pageTexts[locale].set(page, [[feature, files[path]]])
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
    const [root, ...path] = page.split('/')
    const feature = root === 'addon' ? path.shift() : undefined
    const name = path.join('.')
    // Pages of one name lend each other texts: the order pages of the shop and of its activities say much the same.
    groups = [textsOf(locale, name)]
    if (feature) groups = [textsOf(locale, name, feature), ...groups, ...[at(tree, [feature, 'common']), tree[feature]].filter(found => typeof found === 'object')]
    groups.push(tree)
    if (locale !== defaultLocale) groups.push(...groupsFor(page, defaultLocale))
    searched[locale].set(page, groups)
  }
  return groups
}

const textsOf = (locale: Locale, page: string, feature?: string): MessageGroup =>
  Object.assign({}, ...(pageTexts[locale].get(page) ?? []).flatMap(([owner, texts]) => (!feature || owner === feature ? texts : [])))

addMessages(import.meta.glob(
  ['../addon/*/locale/*.json', '../addon/*/locale/*/common.json'],
  { eager: true, import: 'default' },
))
