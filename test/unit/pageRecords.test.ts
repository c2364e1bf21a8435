/*
 * Has the framework's own plugin write its pages module from pages.json, puts that text through
 * shareRecords, and runs both texts to compare the routes they leave on window. A change in how
 * the framework writes pages must raise an error instead of passing silently.
 */
import { createRequire } from 'node:module'
import { beforeAll, expect, test, vi } from 'vitest'
import { shareRecords } from '../../scripts/pageRecords'
import config from '../../src/pages.json'

interface PageRecord { path: string, alias?: string, meta: object, loader: () => Promise<unknown> }

let written: string

beforeAll(() => {
  vi.stubEnv('UNI_PLATFORM', 'h5')
  vi.stubEnv('UNI_INPUT_DIR', `${process.cwd()}/src`)
  // The inner package is looked up from the place of the outer plugin, since it is that plugin's
  // dependency and needn't be reachable from here.
  const { uniPagesJsonPlugin } = createRequire(createRequire(import.meta.url).resolve('@dcloudio/vite-plugin-uni'))('@dcloudio/uni-h5-vite/dist/plugins/pagesJson.js')
  const plugin = uniPagesJsonPlugin()
  plugin.configResolved({ command: 'build', define: {} })
  written = plugin.transform(JSON.stringify(config), `${process.env.UNI_INPUT_DIR}/pages-json-js`).code
})

/** The records that the module leaves for the router when a browser runs it. */
function run(code: string): PageRecord[] {
  // new Function takes no import or export lines, so they go, and the virtual import becomes the
  // local promise files.
  const body = code.replace(/^import .*|^export .*/gm, '').replace(/import\.meta\.glob\(.*\)/, '{}').replace(/import\('virtual:.*?'\)/, 'files')
  const window: { __uniRoutes?: PageRecord[] } = {}
  // Each page but the first gets a loader that answers with its own path, which shows later
  // whether a record loads the right code.
  const files = Promise.resolve({ default: config.pages.slice(1).map(({ path }) => async () => ({ path })) })
  const names = [...code.matchAll(/^import \{(.*?)\}/gm)].flatMap(([, list]) => list!.split(',').map(name => name.trim()))
  const known = { window, files, pagesJson: config, addEventListener: () => {}, upx2px: 0, async: {}, setupPage: (page: unknown) => page, defineAsyncComponent: (page: unknown) => page }
  // What the module imports must at least exist as a name; known comes last and fills in those
  // that are really used.
  const all = { ...Object.fromEntries(names.map(name => [name, undefined])), ...known }
  new Function(...Object.keys(all), body)(...Object.values(all))
  return window.__uniRoutes!
}

test('pages have the records that the framework wrote for them, and load their own code', async () => {
  const records = run(shareRecords(written, config.pages))
  const plain = (all: PageRecord[]) => all.map(({ path, alias, meta }) => ({ path, alias, meta }))
  expect(plain(records)).toEqual(plain(run(written)))
  // The first page isn't among the files, and a record's path has a leading slash that the config
  // lacks.
  for (const { path, loader } of records.slice(1)) expect(await loader()).toEqual({ path: path.slice(1) })
})

test('a framework that writes its pages in another way is noticed', () => {
  expect(() => shareRecords(written.replaceAll('setupPage(com.default', 'preparePage(com.default'), config.pages)).toThrow('no longer writes its pages')
})
