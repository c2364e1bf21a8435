import { type Component, shallowReactive } from 'vue'
import { nameOfWidget } from './widgetName'

type WidgetFile = { default: Component }

let files: Record<string, WidgetFile | (() => Promise<WidgetFile>)>

// A widget joins by standing in its folder. The browser has those of the first screen at hand and loads another when
// a page names it; a phone carries them all, since the styles of parts that load later never reach a phone build.
// #ifdef H5
files = {
  ...import.meta.glob<WidgetFile>(['/src/app/components/diy/*/index.vue', '/src/addon/*/components/diy/*/index.vue']),
  ...import.meta.glob<WidgetFile>(['/src/app/components/diy/{carousel-search,graphic-nav}/index.vue', '/src/addon/shop/components/diy/{goods-list,shop-goods-recommend}/index.vue'], { eager: true }),
}
// #endif
// #ifndef H5
files = import.meta.glob<WidgetFile>(['/src/app/components/diy/*/index.vue', '/src/addon/*/components/diy/*/index.vue'], { eager: true })
// #endif

const atHand: Record<string, Component | undefined> = {}
const later = new Map<string, () => Promise<WidgetFile>>()
for (const path in files) {
  const file = files[path]!
  if (typeof file === 'function') later.set(nameOfWidget(path), file)
  else atHand[nameOfWidget(path)] = file.default
}

/** The widgets at hand, by the name that a design calls them. */
export const diyComponentDispatch = shallowReactive(atHand)

/** For a page that comes with widgets which its design always names: they needn't be asked for after it. */
export function bringWidgets(widgets: Record<string, WidgetFile>) {
  for (const path in widgets) diyComponentDispatch[nameOfWidget(path)] = widgets[path]!.default
}

const isMissing = (name: string) => !diyComponentDispatch[name] && later.has(name)

/** How many, from the first on, can be drawn right now. */
export function countAtHand(names: string[]): number {
  const missing = names.findIndex(isMissing)
  return missing < 0 ? names.length : missing
}

/** Brings widgets in that aren't at hand yet; nothing when all are. One that can't be fetched is tried again next time. */
export function loadWidgets(names: string[]): Promise<unknown> | undefined {
  const missing = [...new Set(names)].filter(isMissing)
  if (!missing.length) return
  return Promise.all(missing.map(name => later.get(name)!().then(file => { diyComponentDispatch[name] = file.default }, () => {})))
}

/** Brings in what a page will probably name, before it does: one by one, since a browser stands still while it asks for many files. */
export async function loadWidgetsLike(name: RegExp) {
  for (const widget of later.keys()) {
    if (name.test(widget)) await loadWidgets([widget])
  }
}
