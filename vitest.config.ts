import { readFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { fileURLToPath, URL } from 'node:url'
import { defineConfig } from 'vitest/config'
import { compileScript, parse } from 'vue/compiler-sfc'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Each test file reads the app anew: texts, pictures and screens come with the module that gathers them, not as hundreds of their own. */
const gatherFiles = (code: string, id: string) =>
  code.includes('__vite_glob_')
    ? code
        .replace(/import \{ default as (__vite_glob_\w+) \} from "([^"]+\.(?:json|svg))(\?[^"]*)?"/g, (_, name: string, path: string, query?: string) => {
          const text = readFileSync(path.startsWith('/') ? here(path.slice(1)) : resolve(dirname(id), path), 'utf8')
          return `const ${name} = ${path.endsWith('.json') && query !== '?raw' ? text : JSON.stringify(text)}`
        })
        .replace(/import \* as (__vite_glob_\w+) from "[^"]+\.vue"/g, 'const $1 = { default: {} }')
    : undefined

export default defineConfig({
  plugins: [
    // Nothing is drawn here: a screen that rules lead to is an empty one. A test that asks for `?script.ts` gets its script.
    {
      name: 'no-screens',
      enforce: 'pre',
      load(id) {
        const [file, query] = id.split('?')
        if (!file!.endsWith('.vue')) return undefined
        if (query !== 'script.ts') return 'export default {}'
        return compileScript(parse(readFileSync(file!, 'utf8')).descriptor, { id: file! }).content
      },
    },
    { name: 'gather-files', enforce: 'post', transform: gatherFiles },
  ],
  resolve: {
    alias: {
      '@dcloudio/uni-app': here('test/unit/support/framework.ts'),
      '@': here('src'),
    },
  },
  test: {
    include: ['test/unit/**/*.test.ts'],
    setupFiles: ['test/unit/support/setup.ts'],
    // Dates that the app shows are the member's own.
    env: { TZ: 'Asia/Shanghai' },
    // A busy machine is no fault.
    testTimeout: 30_000,
  },
})
