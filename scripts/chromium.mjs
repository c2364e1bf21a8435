import { spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

/** First the one without windows, which starts three times as fast. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** The browser that tests and screenshots use: the setting CHROMIUM, else one on the PATH, else none. */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  for (const name of names) {
    for (const folder of (process.env.PATH ?? '').split(delimiter)) {
      try {
        accessSync(join(folder, name), constants.X_OK)
        return join(folder, name)
      }
      catch { /* not in this folder */ }
    }
  }
}

const run = (command, ...args) => spawnSync(command, args, {
  encoding: 'utf8',
  stdio: ['ignore', 'pipe', 'inherit'],
  env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
})

/** Installs the browser and a font with Chinese characters where they are missing and this user may; gives a line for the user otherwise. */
export function prepareChromium() {
  const fonts = run('fc-list', ':lang=zh')
  const missing = [
    ...findChromium() ? [] : ['chromium-headless-shell', 'fontconfig'],
    // Without the program that lists fonts there is also no font installed by hand.
    ...process.platform !== 'linux' || fonts.stdout?.trim() ? [] : ['fontconfig', 'fonts-noto-cjk'],
  ]
  if (!missing.length) return
  const names = [...new Set(missing)].join(' ')
  if (process.getuid?.() === 0 && run('apt-get', '--version').status === 0) {
    console.log(`Installing ${names} …`)
    run('apt-get', 'update', '-qq')
    if (run('apt-get', 'install', '-y', '-qq', ...names.split(' ')).status === 0) return
  }
  return `please install ${names} (on Debian: sudo apt-get install ${names}), or set CHROMIUM to a browser's path.`
}
