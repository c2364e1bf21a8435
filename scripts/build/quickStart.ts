import type { Plugin } from 'vite'
import { forPhones } from './target'

/** How the first script and the browser's start page are put, so that engines get through them sooner. */
export const quickStart: Plugin = {
  name: 'quick-start',
  apply: 'build',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_, files) {
      for (const file of Object.values(files)) {
        // The first picture waits for the styles, but not for icons: in the browser their fonts, the app's and the video player's, are files of their own.
        if (file.type === 'asset' && file.fileName.endsWith('.css') && !forPhones()) {
          file.source = String(file.source).replace(/"?data:font\/ttf;(?:charset=utf-8;)?base64,([^")]+)"?/, (_, data: string) => {
            const font = this.emitFile({ type: 'asset', name: 'font.ttf', source: Buffer.from(data, 'base64') })
            return this.getFileName(font).replace(/.*\//, '')
          })
        }
        if (file.type !== 'chunk' || !file.isEntry) continue
        // A phone's script is one function. Marked as called at once, it isn't read twice.
        if (forPhones()) file.code = file.code.replace(/,(?=function\(\w+\)\{"use strict")/, ',!')
        // The first script is needed whole: the browser may compile it while it loads, not function by function.
        else file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      }
    },
  },
  // The start picture shows without the app's styles; the app's code still waits for them.
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const links: string[] = []
      const rest = html.replace(/ *<link rel="stylesheet".*>\n/g, link => (links.push(link), ''))
      return rest.replace('  </body>', `${links.join('')}  </body>`)
    },
  },
}
