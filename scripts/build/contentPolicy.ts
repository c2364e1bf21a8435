import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'

const SCRIPT = /<script(?![^>]*\ssrc=)[^>]*>([^]*?)<\/script>/g

/**
 * The browser's second wall: should strangers' words ever become markup, no script in them runs. Scripts come from the
 * app's own address, or stand in the start page since the build. Whoever enters a map service's key under "h5" in the
 * manifest has to name the service's address here.
 */
export const contentPolicy: Plugin = {
  name: 'content-policy',
  apply: 'build',
  enforce: 'post',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const own = [...html.matchAll(SCRIPT)].map(([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`)
      const policy = `script-src 'self' ${own.join(' ')}; object-src 'none'; base-uri 'none'`
      return html.replace(/<meta charset[^>]*>/i, `$&\n    <meta http-equiv="Content-Security-Policy" content="${policy}" />`)
    },
  },
}
