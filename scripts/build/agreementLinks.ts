import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Android asks for consent before the app runs, so its links to the agreements have to name the shop's site themselves. */
export const agreementLinks = (): Plugin => {
  let site = ''
  return {
    name: 'agreement-links',
    apply: 'build',
    configResolved({ env }) {
      site = String(env.VITE_APP_BASE_URL).replace(/\/api\/?$/, '')
    },
    // The framework copies the file while it writes.
    writeBundle: {
      order: 'post',
      sequential: true,
      handler() {
        const file = `${process.env.UNI_OUTPUT_DIR}/androidPrivacy.json`
        if (existsSync(file)) writeFileSync(file, readFileSync(file, 'utf8').replaceAll('SITE', site))
      },
    },
  }
}
