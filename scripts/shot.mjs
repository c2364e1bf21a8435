// A picture of one page of the running dev server, or of the last phone build.
import { parseArgs } from 'node:util'
import { chromium } from '@playwright/test'
import { build } from 'esbuild'
import { findChromium } from './chromium.mjs'
import { root } from './install.mjs'

const usage = `node scripts/shot.mjs ROUTE OUT.png [options]
  ROUTE                 "app/pages/member/index" or "addon/shop/pages/goods/detail?id=1"
  --port 5173           of the dev server on this machine; or APP_URL=http://host:port
  --phone android       of the last phone build, as this phone shows it (or ios, harmony); the server answers it
  --member 1            logged in as this demo member
  --width 320 --height 844
  --click "text"        taps it (the last one with exactly this text, else the last that holds it); may be repeated
  --fill "label=value"  fills the field with this placeholder or label
  --scroll 600          scrolls down by so many px
  --wait 500            waits so many ms
  --full                the whole page, not only the screen
  --text                prints the text on the page
Steps (click, fill, scroll, wait) run in the order given.`

const { values, positionals: [route, out], tokens } = parseArgs({
  allowPositionals: true,
  tokens: true,
  options: {
    port: { type: 'string', default: '5173' },
    phone: { type: 'string' },
    member: { type: 'string' },
    width: { type: 'string', default: '390' },
    height: { type: 'string', default: '844' },
    click: { type: 'string', multiple: true },
    fill: { type: 'string', multiple: true },
    scroll: { type: 'string', multiple: true },
    wait: { type: 'string', multiple: true },
    full: { type: 'boolean' },
    text: { type: 'boolean' },
  },
})
if (route === undefined || !out) {
  console.error(usage)
  process.exit(2)
}

const address = process.env.APP_URL ?? `http://localhost:${values.port}`
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage({
  viewport: { width: Number(values.width), height: Number(values.height) },
  deviceScaleFactor: 2,
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
})
page.setDefaultTimeout(5000)
if (!values.phone) page.on('pageerror', error => console.log(`error: ${error.stack ?? error.message}`))
page.on('console', message => ['error', 'warning'].includes(message.type()) && console.log(`${message.type()}: ${message.text().slice(0, 600)}`))
page.on('response', response => response.status() >= 400 && console.log(`${response.status()}: ${response.url()}`))
if (values.member && !values.phone) {
  await page.addInitScript((id) => {
    if (!sessionStorage.shot) localStorage.setItem('wapToken', `member-${id}-shot`)
    sessionStorage.shot = 1
  }, values.member)
}

/** The page as a person sees it; on a phone it stands in a frame of the screen. */
let view = page
let errors = []

async function openOnPhone(device) {
  await build({ entryPoints: [`${root}/test/phone/screen.ts`], outfile: `${root}/dist/phone.mjs`, bundle: true, packages: 'external', platform: 'node', format: 'esm' })
  const { openPhone } = await import('../dist/phone.mjs')
  const phone = await openPhone(page, device, address, values.member && { wapToken: `member-${values.member}-shot` })
  view = phone.top
  errors = phone.errors
  await view.locator('uni-view').first().waitFor()
  await phone.open(`/${route.replace(/^\//, '')}`)
}

const settle = async () => {
  // What the app asks for on a phone is no request of the browser.
  if (values.phone) return page.waitForTimeout(1000)
  await page.waitForLoadState('networkidle', { timeout: 15_000 }).catch(() => console.log('the network never got quiet'))
  await page.waitForTimeout(400)
}

const steps = {
  async click(text) {
    const exact = view.getByText(text, { exact: true }).filter({ visible: true })
    await (await exact.count() ? exact : view.getByText(text).filter({ visible: true })).last().click()
  },
  async fill(pair) {
    const [label, value] = pair.split(/=(.*)/s)
    // The framework draws the placeholder beside the input, in one wrapper with it.
    const field = view.locator('uni-input, uni-textarea').filter({ hasText: label }).locator('input, textarea')
    await field.or(view.getByPlaceholder(label)).or(view.getByLabel(label)).first().fill(value)
  },
  scroll: distance => view.locator('body').evaluate((_, top) => window.scrollBy(0, top), Number(distance)),
  wait: ms => page.waitForTimeout(Number(ms)),
}

let failed = false
try {
  if (values.phone) await openOnPhone(values.phone)
  else await page.goto(`${address}/${route.replace(/^\//, '')}`, { timeout: 30_000 })
  await page.addStyleTag({ content: 'vite-error-overlay { display: none }' })
  await settle()
  for (const { kind, name, value } of tokens) {
    if (kind !== 'option' || !(name in steps)) continue
    await steps[name](value)
    await settle()
  }
}
catch (error) {
  failed = true
  console.log((error.message ?? error.errMsg).split('\n')[0])
}
await page.screenshot({ path: out, fullPage: values.full }).catch(error => console.log(error.message))
if (values.text) console.log(await view.locator('body').innerText())
for (const error of errors) console.log(`error: ${error}`)
console.log(`${out}: ${values.phone ?? page.url().replace(address, '')}`)
await browser.close()
process.exit(failed ? 1 : 0)
