import { isDeepStrictEqual } from 'node:util'
import type { Plugin } from 'vite'
import config from '../src/pages.json'

const FILES = 'virtual:page-files'

/** What the framework writes for each page: how its code is loaded, and its record for the router. */
const loading = (name: string, load: string, file: string) => `const ${name}Loader = ()=>${load}.then(com => setupPage(com.default || com, ${file}))
const ${name} = defineAsyncComponent(extend({loader:${name}Loader},AsyncComponentOptions))`
const record = (name: string, path: string, meta: string) => `{
  path:${path},
  component:{setup(){ const app = getApp(); const query = app && app.$route && app.$route.query || {}; return ()=>renderPage(${name},query)}},
  loader: ${name}Loader,
  meta: ${meta}
}`

type Style = { navigationBarTitleText: string, navigationStyle?: string }
const usualMeta = ({ navigationBarTitleText: titleText, navigationStyle: style }: Style) =>
  ({ navigationBar: { titleText, ...style && { style }, type: 'default' }, isNVue: false })

/** The framework's module of pages, where one function makes from the route table what was written for each page but the first. */
export function shareRecords(code: string, pages: { path: string, style: Style }[]): string {
  const replace = (was: string, is: string) => {
    if (!code.includes(was)) throw new Error(`The framework no longer writes its pages like this: ${was}`)
    code = code.replace(was, () => is)
  }
  const unusual: Record<string, unknown> = {}
  for (const { path, style } of pages.slice(1)) {
    const [, name = path, meta = '{}'] = new RegExp(`const (\\w+)Loader = \\(\\)=>import\\('./${path}.vue'\\)[^]*?\\n  path:'/${path}',[^]*?\\n  meta: (.*)`).exec(code) ?? []
    replace(loading(name, `import('./${path}.vue')`, `'${path}.vue'`), '')
    replace(`,${record(name, `'/${path}'`, meta)}`, '')
    if (!isDeepStrictEqual(JSON.parse(meta), usualMeta(style))) unusual[path] = JSON.parse(meta)
  }
  replace('\nwindow.__uniRoutes=[', `
import pagesJson from './pages.json'
const pageFiles = ()=>import('${FILES}')
addEventListener('load', () => pageFiles().catch(() => {}))
const usualMeta = ${usualMeta}
const unusual = ${JSON.stringify(unusual)}
const pageRecord = ({ path, style }, index) => {
  ${loading('page', 'pageFiles().then(files => files.default[index]())', `path + '.vue'`)}
  return ${record('page', `'/' + path`, 'unusual[path] || usualMeta(style)')}
}
window.__uniRoutes=[`)
  replace('].map(uniRoute=>', ',...pagesJson.pages.slice(1).map(pageRecord)].map(uniRoute=>')
  return code
}

/**
 * What the pages but the first need is told by a file of its own: the browser's first script doesn't carry the names of hundreds of files.
 * The home page fetches it when all else has come, any other page beside the script.
 */
export const pageRecords = (): Plugin => ({
  name: 'page-records',
  apply: 'build',
  resolveId: source => (source === FILES ? source : undefined),
  load: id => (id === FILES ? `export default [${config.pages.slice(1).map(({ path }) => `()=>import('@/${path}.vue')`).join()}]` : undefined),
  transform: (code, id) => (process.env.UNI_PLATFORM === 'h5' && id.endsWith('/pages-json-js') ? { code: shareRecords(code, config.pages), map: null } : undefined),
  transformIndexHtml: {
    order: 'post',
    handler: (_, { bundle = {} }) => {
      const files = Object.values(bundle).find(file => file.type === 'chunk' && file.moduleIds.includes(FILES))
      return files && [{ tag: 'script', children: `if (location.pathname !== '/') document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href: '/${files.fileName}' }))` }]
    },
  },
})
