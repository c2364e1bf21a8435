import type { Plugin } from 'vite'

const TEXTS = 'virtual:texts/'

/**
 * The texts of features and pages are in the app's script as text, read when a page asks for them.
 * In the browser pages and widgets bring their own in Chinese, so that the start doesn't carry those of every page: 70 kB, packed 19.
 */
export const pageTexts = (): Plugin => ({
  name: 'page-texts',
  resolveId: id => (id.startsWith(TEXTS) ? id : undefined),
  load(id) {
    if (!id.startsWith(TEXTS)) return
    return `import { addMessages } from '@/locale/messages'
addMessages(import.meta.glob('/src/${id.slice(TEXTS.length)}.json', { eager: true, query: '?raw', import: 'default' }))`
  },
  transform(code, id) {
    // The framework leaves a bare string of a JSON file that is asked for as text.
    if (id.endsWith('.json?raw')) return { code: `export default ${JSON.stringify(JSON.stringify(JSON.parse(JSON.parse(code))))}`, map: null }
    if (process.env.UNI_PLATFORM !== 'h5') return
    if (id.endsWith('/src/locale/pageMessages.ts')) return { code: 'export {}', map: null }
    // The framework's own table of titles begins with Chinese alone, too.
    if (id.endsWith('/src/pages-json-js')) return { code: code.replace("import.meta.glob('./locale/*.json', { eager: true })", "{ ...import.meta.glob('./locale/zh-Hans.json', { eager: true }), './locale/en.json': {} }"), map: null }
    const [, room, page] = /\/src\/(app|addon\/[^/]+)\/(?:(pages\/[^?]+)|components\/diy\/[^?]+)\.vue$/.exec(id) ?? []
    const files = room?.startsWith('addon/') ? ['zh-Hans', 'zh-Hans/common'] : []
    if (page) files.push(`zh-Hans/${page.replaceAll('/', '.')}`)
    const imports = files.map(file => `import '${TEXTS}${room}/locale/${file}'\n`)
    if (imports.length) return { code: imports.join('') + code, map: null }
  },
})
