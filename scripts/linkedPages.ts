import type { ManualChunkMeta, OutputBundle } from 'rollup'
import type { Plugin } from 'vite'
import config from '../src/pages.json'

const OTHERS = 'virtual:other-pages'

/**
 * Pages that people open cold, by a friend's link: `ask` is the page's first request, with what the link says in braces
 * ("|" parts the names that it may have), `picture` the field of the answer that names the main picture, or its address, and
 * `place` the style that puts it where the page will draw it, if it can be shown before the app is there.
 */
const linked = config.pages.flatMap(page => ('linked' in page ? [page] : []))
const isLinked = (path: string) => linked.some(page => page.path === path)

const forBrowsers = () => process.env.UNI_PLATFORM === 'h5' && process.env.NODE_ENV !== 'development'

/** What linked pages share comes in a few files instead of thirty: over a slow line each one waits for its turn. Every file here stands for what the same of them need. */
const SHARED = [
  'diy/goods/GoodsPage.vue',
  'kits/activity/ActivityGoodsPage.vue',
  'addon/friend_help/launch.ts',
  'addon/pintuan/activity.ts',
  'addon/sow_community/posts.ts',
  'addon/sow_community/components/comments/useComments.ts',
  'addon/shop_giftcard/receiving.ts',
]
/** What more pages need stays alone, so that the others don't load the rest with it. */
const FEW = 20

/** Which of the shared files a module of the browser build belongs to. */
export function sharedFiles() {
  let files: Map<string, string> | undefined
  return (id: string, graph: ManualChunkMeta) => (files ??= assign(graph)).get(id)
}

function assign({ getModuleIds, getModuleInfo }: ManualChunkMeta) {
  const ids = [...getModuleIds()]
  const find = (file: string) => ids.find(id => id.endsWith(`/src/${file}`))!
  // The framework's file hands on all its pieces; who imports it needs those that it names.
  const framework = ids.find(id => id.endsWith('/uni-h5.es.js'))!
  const pieces = new Map([...getModuleInfo(framework)!.code!.matchAll(/(\w+) \} from '\.\/(.+?)'/g)].map(([, name, file]) => [name!, framework.replace('uni-h5.es.js', file!)]))
  const needs = (id: string): string[] => {
    const { importedIds = [], code = '' } = getModuleInfo(id) ?? {}
    if (id === framework) return importedIds.filter(id => id.endsWith('/piece-start.js'))
    const names = [...code!.matchAll(/import\s*\{([^}]*)\}\s*from\s*['"]@dcloudio\/uni-h5['"]/g)].flatMap(([, names]) => names!.split(',').map(name => name.trim().split(/\s/)[0]!))
    return [...importedIds, ...names.flatMap(name => pieces.get(name) ?? [])]
  }
  const reach = (id: string, found = new Set<string>()) => {
    if (found.has(id)) return found
    found.add(id)
    needs(id).forEach(next => reach(next, found))
    return found
  }

  const start = reach(find('main.ts'))
  const users = new Map<string, string[]>()
  for (const { path } of config.pages) {
    for (const id of reach(find(`${path}.vue`))) if (!start.has(id)) users.set(id, [...users.get(id) ?? [], path])
  }
  const links = (id: string) => users.get(id)!.filter(isLinked).join()
  const names = new Map(SHARED.map(file => [links(find(file)), file]))
  const files = new Map<string, string>()
  for (const [id, { length }] of users) {
    const file = length < FEW && names.get(links(id))
    if (file) files.set(id, file)
  }
  return files
}

/** What most pages tell the framework; also runs in the browser. */
const metaOf = ({ style: { navigationBarTitleText: titleText, navigationStyle: style } }: { style: { navigationBarTitleText: string, navigationStyle?: string } }) =>
  ({ navigationBar: { titleText, style, type: 'default' }, isNVue: false })

/** What a module needs beside the first script. */
function filesOf(module: string, bundle: OutputBundle) {
  const chunks = Object.values(bundle).filter(file => file.type === 'chunk')
  const files = new Set<string>()
  const add = (name?: string) => {
    const chunk = chunks.find(({ fileName }) => fileName === name)
    if (!chunk || chunk.isEntry || files.has(chunk.fileName)) return
    files.add(chunk.fileName)
    chunk.imports.forEach(add)
    chunk.viteMetadata?.importedCss.forEach(css => files.add(css))
  }
  add(chunks.find(({ moduleIds }) => moduleIds.some(id => id.endsWith(module)))?.fileName)
  return [...files]
}

/** Tells the browser's start page what linked pages need, so that it sets out together with the first script. */
export const linkedPages = (): Plugin => ({
  name: 'linked-pages',
  buildStart() {
    // The bundler has to know that the first script is there before them, else it takes that apart.
    if (forBrowsers()) SHARED.forEach(file => this.emitFile({ type: 'chunk', id: `/src/${file}`, implicitlyLoadedAfterOneOf: ['/src/main.ts'] }))
  },
  resolveId: source => (source === OTHERS ? source : undefined),
  load: id => (id.endsWith('/src/pages.json') ? JSON.stringify({ ...config, pages: config.pages.map(page => ({ ...page, linked: undefined })) }) : id === OTHERS ? `export default {${config.pages.filter(({ path }) => !isLinked(path)).map(({ path }) => `'${path}':()=>import('@/${path}.vue')`).join()}}` : undefined),
  // The framework writes out an entry and a loader for each page, beside the route table that the app reads: 12 kB, packed, in the first script.
  // Made from the table instead, most entries are a line of it; the names of all other pages' files are in a file of their own.
  transform(code, id) {
    if (!forBrowsers() || !id.endsWith('/pages-json-js')) return
    const [before, after] = code.split(/const \w+Loader = [^]*(?=function renderPage)/)
    const [render, list, end] = after?.split(/window\.__uniRoutes=\[([^]*)(?=\]\.map\()/) ?? []
    const entries = [...list?.matchAll(/path:'(.+)',\n(?: {2}alias:'(.+)',\n)? {2}component:.*\n {2}loader: \w+,\n {2}meta: (.+)/g) ?? []]
    if (entries.length !== config.pages.length) throw new Error('The framework writes its pages in another way now')
    const own = entries.flatMap(([, path, alias, meta], place) => {
      const page = config.pages[place]!
      return !alias && meta === JSON.stringify(metaOf(page)) ? [] : [[page.path, { path, alias, meta: JSON.parse(meta!) }]]
    })
    return {
      code: `import { pages } from './pages.json'
${before}
${render}
const own = ${JSON.stringify(Object.fromEntries(own))}
const linked = {${linked.map(({ path }) => `'${path}':()=>import('@/${path}.vue')`).join()}}
const others = () => import('${OTHERS}')
addEventListener('load', () => others().catch(() => {}))
const metaOf = ${metaOf}
window.__uniRoutes=[...pages.map((page) => {
  const { path } = page
  const loader = () => (linked[path] ? linked[path]() : others().then(pages => pages.default[path]())).then(com => setupPage(com.default || com))
  const drawn = defineAsyncComponent(extend({ loader }, AsyncComponentOptions))
  return { path: '/' + path, loader, component: { setup() { const query = getApp()?.$route?.query ?? {}; return () => renderPage(drawn, query) } }, meta: metaOf(page), ...own[path] }
})${end}`,
      map: null,
    }
  },
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {} }) {
      const pages = linked.map(({ path, linked }) => [path, { ...linked, files: filesOf(`/src/${path}.vue`, bundle) }])
      return html.replace('LINKED_PAGES', () => JSON.stringify({ ...Object.fromEntries(pages), other: { files: filesOf(OTHERS, bundle) } }))
    },
  },
})
