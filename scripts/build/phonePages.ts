import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { transformWithEsbuild, type Plugin } from 'vite'
import { OLDEST } from './target'

/** The framework's script that draws a phone's pages, and the page that it runs in. */
const SCRIPT = 'uni-app-view.umd.js'
const PAGE = '__uniappview.html'

/** What `patches` mends for the browser, in the phones' packed script. */
const mends: [RegExp, string][] = [
  // A wheel that the finger leaves right on a row tells that row, too: else it shows one and tells another.
  [/this\._position!==(\w+)&&\(this\._snapping=!0,this\.scrollTo\(-\1\),/, '(this._position!==$1&&(this._snapping=!0,this.scrollTo(-$1)),'],
  // The point of ".5" stays until the 5 comes.
  [/if\((\w+)\.value\)\{if\((\w+)\.data==="\."\)/, 'if(!$1.value&&$2.data===".")return!1;$&'],
  // All of it is one function, called at once. Engines read that twice for each page that opens, unless it stands in brackets of its own, which packing takes away.
  [/^(\(\(\)=>\{\(function\(\w+\)\{[^}]*\}\)\()(?=function\(\)\{"use strict")/, '$1('],
  [/\}\);\}\)\(\);\s*$/, '}));})();'],
]

/**
 * What draws the pages on phones. It differs by phone, but the framework packs that of Android and iOS everywhere:
 * on HarmonyOS it waits for services that never come, and no page opens.
 */
export function phonePages(): Plugin {
  const compile = async (file: string) => (await transformWithEsbuild(readFileSync(file, 'utf8'), file, { minify: true, target: OLDEST, format: 'iife', sourcemap: false })).code
  return {
    name: 'phone-pages',
    apply: 'build',
    generateBundle: {
      order: 'post',
      async handler(_, files) {
        const half = { 'app': 'plus', 'app-plus': 'plus', 'app-harmony': 'harmony' }[process.env.UNI_PLATFORM ?? '']
        if (!half) return
        const framework = await compile(fileURLToPath(import.meta.resolve(`@dcloudio/uni-app-${half}/dist/${SCRIPT}`)))
        const mended = mends.reduce((code, [fault, mend]) => (fault.test(code) ? code.replace(fault, mend) : this.error(`The framework has no ${fault} any more: see phonePages.ts`)), framework)
        for (const sign of ['json://', 'wxs://', 'vdSync', 'UniViewJSBridge']) if (!framework.includes(sign)) this.error(`The framework talks to its pages without "${sign}": see wordsInPages.ts`)
        const ours = await compile(fileURLToPath(new URL('wordsInPages.ts', import.meta.url)))
        this.emitFile({ type: 'asset', fileName: SCRIPT, source: `${mended}${ours}` })

        const page = files[PAGE]
        if (page?.type !== 'asset') return
        // No element brings a script along in an attribute, whatever got past the filters. Engines before Chrome 75 and Safari 15.4 don't know this rule.
        const policy = `<meta http-equiv="Content-Security-Policy" content="script-src-attr 'none'">`
        // The framework is sent the page as soon as it runs. Scripts that belong to its elements have to be there by then: it never looks for them again.
        const framed = `<script src="${SCRIPT}"></script>`
        page.source = String(page.source).replace('<head>', `$&\n    ${policy}`).replace(framed, '').replace('</body>', `  ${framed}\n  $&`)
        for (const part of [policy, framed]) if (!page.source.includes(part)) this.error(`${PAGE} has no place for ${part}`)
      },
    },
  }
}
