// A picture of one page of the running dev server, as a phone shows it.
import { parseArgs } from 'node:util'
import { chromium } from '@playwright/test'
import { findChromium } from './chromium.mjs'

const usage = `node scripts/shot.mjs ROUTE OUT.png [options]
  ROUTE                 "app/pages/member/index" or "addon/shop/pages/goods/detail?id=1"
  --port 5173           of the dev server on this machine; or APP_URL=http://host:port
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
page.on('pageerror', error => console.log(`error: ${error.stack ?? error.message}`))
page.on('console', message => ['error', 'warning'].includes(message.type()) && console.log(`${message.type()}: ${message.text().slice(0, 600)}`))
page.on('response', response => response.status() >= 400 && console.log(`${response.status()}: ${response.url()}`))
if (values.member) {
  await page.addInitScript((id) => {
    if (!sessionStorage.shot) localStorage.setItem('wapToken', `member-${id}-shot`)
    sessionStorage.shot = 1
  }, values.member)
}

const settle = async () => {
  await page.waitForLoadState('networkidle', { timeout: 15_000 }).catch(() => console.log('the network never got quiet'))
  await page.waitForTimeout(400)
}

const steps = {
  async click(text) {
    const exact = page.getByText(text, { exact: true }).filter({ visible: true })
    await (await exact.count() ? exact : page.getByText(text).filter({ visible: true })).last().click()
  },
  async fill(pair) {
    const [label, value] = pair.split(/=(.*)/s)
    // The framework draws the placeholder beside the input, in one wrapper with it.
    const field = page.locator('uni-input, uni-textarea').filter({ hasText: label }).locator('input, textarea')
    await field.or(page.getByPlaceholder(label)).or(page.getByLabel(label)).first().fill(value)
  },
  scroll: distance => page.evaluate(top => window.scrollBy(0, top), Number(distance)),
  wait: ms => page.waitForTimeout(Number(ms)),
}

let failed = false
try {
  await page.goto(`${address}/${route.replace(/^\//, '')}`, { timeout: 30_000 })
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
  console.log(error.message.split('\n')[0])
}
await page.screenshot({ path: out, fullPage: values.full }).catch(error => console.log(error.message))
if (values.text) console.log(await page.locator('body').innerText())
console.log(`${out}: ${page.url().replace(address, '')}`)
await browser.close()
process.exit(failed ? 1 : 0)
