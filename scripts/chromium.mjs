import { execFileSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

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

const works = (command, ...args) => {
  try {
    return execFileSync(command, args, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] })
  }
  catch {
    return ''
  }
}

/** Installs the browser and a font with Chinese characters where they are missing and this user may; gives a line for the user otherwise. */
export function prepareChromium() {
  const missing = [
    !findChromium() && 'chromium',
    !works('fc-list', ':lang=zh').trim() && process.platform === 'linux' && 'fonts-noto-cjk',
  ].filter(Boolean)
  if (!missing.length) return
  if (process.getuid?.() === 0 && works('apt-get', '--version')) {
    console.log(`Installing ${missing.join(' and ')} …`)
    const apt = (...args) => execFileSync('apt-get', args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
    try {
      apt('update', '-qq')
      apt('install', '-y', '-qq', ...missing)
      return
    }
    catch { /* told below */ }
  }
  return `Please install ${missing.join(' and ')} (on Debian: sudo apt-get install ${missing.join(' ')}), or set CHROMIUM to a browser's path.`
}
