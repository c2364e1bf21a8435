import type { Plugin } from 'vite'

/** In the browser a page brings its own texts, so that the start doesn't carry those of every page. */
export const pageTexts = (): Plugin => ({
  name: 'page-texts',
  apply: () => process.env.UNI_PLATFORM === 'h5',
  transform(code, id) {
    if (id.endsWith('/src/locale/pageMessages.ts')) return { code: 'export {}', map: null }
    const page = /\/src\/(?:app|addon\/[^/]+)\/(pages\/[^?]+)\.vue$/.exec(id)?.[1]
    if (!page) return
    const files = `/src/{app,addon/*}/locale/*/${page.replaceAll('/', '.')}.json`
    return {
      code: `import { addMessages } from '@/locale/messages'
${code}
addMessages(import.meta.glob('${files}', { eager: true, import: 'default' }))`,
      map: null,
    }
  },
})
