import { zhHansBaseMessages } from './baseMessages.zh-Hans'
import zhHansTitles from './zh-Hans.json'

export type Locale = 'zh-Hans' | 'en'
export interface MessageGroup { [key: string]: string | MessageGroup }

/** The complete language: where the other one has no text, this one's is shown. */
export const defaultLocale: Locale = 'zh-Hans'

export const normalizeLocale = (lang: string): Locale => lang.startsWith('en') ? 'en' : defaultLocale

const baseMessages: Partial<Record<Locale, MessageGroup[]>> = { [defaultLocale]: [zhHansBaseMessages, zhHansTitles] }

// The files stay text until somebody asks: on a phone those of all pages are in the script that runs at every start.
const files: Record<string, string> = {}

/** Takes in message files of features and pages by their path: addon/<feature>/locale/<lang>.json, and <lang>/common.json or <lang>/<page>.json. */
export function addMessages(more: Record<string, string>) {
  Object.assign(files, more)
  trees = {}
  searched['zh-Hans'].clear()
  searched.en.clear()
}

/** Takes in a whole language: its texts that belong to no file of a feature or a page, and those files. */
export function addLanguage(locale: Locale, base: MessageGroup[], more: Record<string, string>) {
  baseMessages[locale] = base
  addMessages(more)
}

export const isAtHand = (locale: Locale) => !!baseMessages[locale]

let trees: Partial<Record<Locale, MessageGroup>> = {}

/** All texts of a language but those of pages. A feature's join them when somebody asks for one. */
const treeOf = (locale: Locale): MessageGroup => trees[locale] ??= new Proxy<MessageGroup>(Object.assign({}, ...baseMessages[locale] ?? []), {
  get: (tree, name: string) => tree[name] ??= featureTexts(locale, name),
})

function featureTexts(locale: Locale, feature: string): MessageGroup {
  const texts: MessageGroup = {}
  expandDottedKeys(texts, readFiles(`/${feature}/locale/${locale}.json`))
  Object.assign(groupAt(texts, ['common']), textsOf(locale, 'common', feature))
  return texts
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
    const tree = treeOf(locale)
    const [root, ...path] = page.split('/')
    const feature = root === 'addon' ? path.shift() : undefined
    const name = path.join('.')
    groups = [textsOf(locale, name, feature)]
    if (feature) groups.push(...[at(tree, [feature, 'common']), tree[feature]].filter(found => typeof found === 'object'))
    groups.push(tree)
    if (locale !== defaultLocale) groups.push(...groupsFor(page, defaultLocale))
    searched[locale].set(page, groups)
  }
  return groups
}

/** The texts of a page, a core one or of a feature. */
const textsOf = (locale: Locale, page: string, feature = 'app') => readFiles(`/${feature}/locale/${locale}/${page}.json`)

const readFiles = (end: string): MessageGroup =>
  Object.assign({}, ...Object.keys(files).filter(path => path.endsWith(end)).map(path => JSON.parse(files[path]) as MessageGroup))
