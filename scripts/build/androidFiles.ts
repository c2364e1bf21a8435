import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** What Android reads before the app runs. Its question for consent links to the agreements, so it has to name the shop's site itself. */
export const androidFiles = (): Plugin => {
  let site = ''
  return {
    name: 'android-files',
    apply: 'build',
    configResolved({ env }) {
      site = String(env.VITE_APP_BASE_URL).replace(/\/api\/?$/, '')
    },
    // The framework copies the question while it writes.
    writeBundle: {
      order: 'post',
      sequential: true,
      handler() {
        const { UNI_INPUT_DIR: from, UNI_OUTPUT_DIR: to, UNI_PLATFORM: platform } = process.env
        const question = `${to}/androidPrivacy.json`
        if (existsSync(question)) writeFileSync(question, readFileSync(question, 'utf8').replaceAll('SITE', site))
        if (platform === 'app') copyFileSync(`${from}/AndroidManifest.xml`, `${to}/AndroidManifest.xml`)
      },
    },
  }
}
