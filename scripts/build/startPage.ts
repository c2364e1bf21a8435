import { build } from 'esbuild'
import type { OutputBundle } from 'rollup'
import type { Plugin } from 'vite'
import { linkedPages } from '../../src/platform/linkedPages'
import { OLDEST } from './target'

/** What a page needs beside the first script. */
function filesOf(page: string, bundle: OutputBundle) {
  const chunks = Object.values(bundle).filter(file => file.type === 'chunk')
  const files = new Set<string>()
  const add = (name?: string) => {
    const chunk = chunks.find(({ fileName }) => fileName === name)
    if (!chunk || chunk.isEntry || files.has(chunk.fileName)) return
    files.add(chunk.fileName)
    chunk.imports.forEach(add)
    chunk.viteMetadata?.importedCss.forEach(css => files.add(css))
  }
  add(chunks.find(({ moduleIds }) => moduleIds.some(id => id.endsWith(`/src/${page}.vue`)))?.fileName)
  return [...files]
}

/** Puts `startScript.ts` into the browser's start page, and tells it the files of linked pages. */
export function startPage(): Plugin {
  let server: Record<string, unknown> = {}
  return {
    name: 'start-page',
    configResolved(config) {
      // Not all settings: they stand in the page, for everybody to read.
      const { VITE_APP_BASE_HOST, VITE_APP_BASE_URL, VITE_IMG_DOMAIN } = config.env
      server = { VITE_APP_BASE_HOST, VITE_APP_BASE_URL, VITE_IMG_DOMAIN }
    },
    transformIndexHtml: {
      order: 'post',
      async handler(_, { bundle = {} }) {
        const files = Object.fromEntries(Object.keys(linkedPages).map(page => [page, filesOf(page, bundle)]))
        const { outputFiles: [script] } = await build({
          entryPoints: ['src/platform/startScript.ts'],
          bundle: true,
          minify: true,
          write: false,
          target: OLDEST,
          define: { 'import.meta.env': JSON.stringify(server), 'PAGE_FILES': JSON.stringify(files) },
        })
        return [{ tag: 'script', children: script!.text, injectTo: 'head' }]
      },
    },
  }
}
