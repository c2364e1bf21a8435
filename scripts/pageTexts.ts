import type { Plugin } from 'vite'

/**
 * The texts of pages are in the app's script as text, read when a page asks for them.
 * In the browser a page brings its own, so that the start doesn't carry those of every page.
 */
export const pageTexts = (): Plugin => ({
  name: 'page-texts',
  transform(code, id) {
    // The framework leaves a bare string of a JSON file that is asked for as text.
    if (id.endsWith('.json?raw')) return { code: `export default ${JSON.stringify(JSON.stringify(JSON.parse(JSON.parse(code))))}`, map: null }
    if (process.env.UNI_PLATFORM !== 'h5') return
    if (id.endsWith('/src/locale/pageMessages.ts')) return { code: 'export {}', map: null }
    // The framework's own table of titles begins with Chinese alone, too.
    if (id.endsWith('/src/pages-json-js')) return { code: code.replace("import.meta.glob('./locale/*.json', { eager: true })", "{ ...import.meta.glob('./locale/zh-Hans.json', { eager: true }), './locale/en.json': {} }"), map: null }
    const page = /\/src\/(?:app|addon\/[^/]+)\/(pages\/[^?]+)\.vue$/.exec(id)?.[1]
    if (!page) return
    const files = `/src/{app,addon/*}/locale/zh-Hans/${page.replaceAll('/', '.')}.json`
    return {
      code: `import { addMessages } from '@/locale/messages'
${code}
addMessages(import.meta.glob('${files}', { eager: true, query: '?raw', import: 'default' }))`,
      map: null,
    }
  },
})
