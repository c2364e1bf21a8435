import type { Plugin } from 'vite'
import { forPhones } from './target'

/** A phone runs the app as one script, so its builds can't be split; the browser keeps its lazy pieces. */
export const onePieceForPhones: Plugin = {
  name: 'one-piece-for-phones',
  enforce: 'post',
  // Letters beyond ASCII would make the engine keep, and read, the whole script at two bytes a letter.
  config: () => (forPhones() ? { build: { terserOptions: { format: { ascii_only: true } } } } : undefined),
  outputOptions(options) {
    // The first script names every file that may follow, so their names are short. What is below 1 kB joins another one.
    if (!forPhones()) return { ...options, experimentalMinChunkSize: 1000, chunkFileNames: 'assets/[hash].js', assetFileNames: 'assets/[hash][extname]' }
    const { manualChunks: _, ...rest } = options
    return { ...rest, inlineDynamicImports: true }
  },
  /** All pages call the framework through one record, by its long names. Taken out of it once, they become short ones: an eighth of the script. */
  renderChunk(code) {
    if (!forPhones()) return
    const names = new Set<string>()
    const short = code.replace(/\bvue\.([a-z]\w*)/gi, (_, name: string) => (names.add(name), `vue_${name}`))
    if (names.size) return { code: short.replace(/(['"])use strict\1;/, `$&\nconst { ${[...names].map(name => `${name}: vue_${name}`).join()} } = vue;`), map: null }
  },
}
