import { enBaseMessages, zhHansBaseMessages } from './baseMessages'
import enTitles from './en.json'
import zhHansTitles from './zh-Hans.json'

export type Locale = 'zh-Hans' | 'en'
export interface MessageGroup { [key: string]: string | MessageGroup }

export const defaultLocale: Locale = 'zh-Hans'

export const normalizeLocale = (lang: string): Locale => lang.startsWith('en') ? 'en' : defaultLocale

const files = import.meta.glob<MessageGroup>(
  ['../app/locale/*/*.json', '../addon/*/locale/*.json', '../addon/*/locale/*/*.json'],
  { eager: true, import: 'default' },
)

const FILE_PATH = /^\.\.\/(?:app|addon\/([^/]+))\/locale\/([^/]+?)(?:\/([^/]+))?\.json$/

const localeMessages: Partial<Record<Locale, MessageGroup>> = {}

/** All texts of one language, merged when the language is first used. */
export const messagesOf = (locale: Locale): MessageGroup => localeMessages[locale] ??= mergeMessages(locale)

function mergeMessages(locale: Locale): MessageGroup {
  const tree: MessageGroup = locale === 'en'
    ? { ...enBaseMessages, ...enTitles }
    : { ...zhHansBaseMessages, ...zhHansTitles }
  for (const path in files) {
    const [, feature, lang, page] = FILE_PATH.exec(path)!
    if (normalizeLocale(lang) !== locale) continue
    // A page's texts also stand under the bare page name, where features with a page of that name share them.
    if (page) expandDottedKeys(groupAt(tree, page.split('.')), files[path])
    if (feature) expandDottedKeys(groupAt(tree, page ? [feature, ...page.split('.')] : [feature]), files[path])
  }
  return tree
}

/** Writes messages into a group, a dotted key as nested groups. Where a group and a text want one place, the group has it. */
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
