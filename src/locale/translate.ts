import { getCurrentInstance, type ComponentInternalInstance } from 'vue'
import { currentLocale } from './localeLoader'
import { at, groupsFor } from './messages'

type Params = Record<string, string | number>

/** The text of a short key for the page that asks, in the current language; empty when there is none. */
export function translate(key: string, params?: Params): string {
  const text = find(key, params)
  if (import.meta.env.DEV && key && text === undefined) console.warn(`There is no text "${key}" for ${drawnPage() || 'the app'}.`)
  return text ?? ''
}

function find(key: string, params?: Params): string | undefined {
  const path = key.includes('.') ? key.split('.') : undefined
  for (const group of groupsFor(drawnPage(), currentLocale.value)) {
    let text = path ? at(group, path) : group[key]
    // Titles are kept by their whole dotted key; the page's own texts may stand at its path.
    if (path && typeof text !== 'string') text = group[key]
    if (typeof text === 'string') return params ? interpolateMessage(text, params) : text
  }
}

/** The text of a key as a label, with the colon that its language sets. */
export const translateLabel = (key: string, chineseColon = '：'): string =>
  translate(key) + (currentLocale.value === 'en' ? ':\u00A0' : chineseColon)

export const translateOr = (key: string, fallback: string): string => find(key) || fallback

/** Fills the placeholders ("{point}") of a text. What follows a name is there for any other number than one: "{n} friend{n:s}". */
export const interpolateMessage = (text: string, params: Params): string =>
  text.replace(/\{(\w+)(?::(\w+))?\}/g, (placeholder, name, ending) => String((ending && Number(params[name]) === 1 ? '' : ending) ?? params[name] ?? placeholder))

interface PageChild extends ComponentInternalInstance { $pageInstance?: ComponentInternalInstance }

/** Route of the page that is being drawn, which is not always the one on top: pages below it redraw too. */
export function drawnPage(): string {
  const instance = getCurrentInstance() as PageChild | null
  const page = instance && (instance.$pageInstance ?? instance.root).proxy
  const route = (page as { $page?: { route: string } } | null)?.$page?.route
  if (route) return route
  const pages = getCurrentPages()
  return pages[pages.length - 1]?.route ?? ''
}
