import { test as base, expect, type Browser, type BrowserContext, type FrameLocator, type Locator, type Page } from '@playwright/test'
import type { LoggedRequest, Trouble } from '../../../demo/world'

/** The demo shop of this test alone: every test is a new browser and so has a fresh world. */
export class Shop {
  constructor(private page: Page) {}

  /** From now on these requests run into trouble, and no others. */
  async trouble(...troubles: Trouble[]) {
    await this.page.request.put('/demo/troubles', { data: troubles })
  }

  /** The requests so far, all or those to one path ("member/member"). */
  async log(path?: string): Promise<LoggedRequest[]> {
    const log: LoggedRequest[] = await (await this.page.request.get('/demo/log')).json()
    return path ? log.filter(request => request.path === path) : log
  }

  /** How many records the app asked the server to add. */
  posts = async (path: string) => (await this.log(path)).filter(({ method }) => method === 'POST').length

  async clearLog() {
    await this.page.request.delete('/demo/log')
  }

  /** Asks the API as the app would, for what a test needs to have happened before; under a login of its own, which stays. */
  async api<T = unknown>(method: string, path: string, data?: unknown, member?: number): Promise<T> {
    const headers = { 'demo-whole': '1', ...(member && { token: `member-${member}-shop` }) }
    const answer = await (await this.page.request.fetch(`/api/${path}`, { method, data, headers })).json()
    expect(answer.code, answer.msg).toBe(1)
    return answer.data
  }
}

interface Fixtures {
  shop: Shop
  /** Logs a demo member in, for the next page that is opened. */
  loginAs: (member: number) => Promise<void>
}

export const test = base.extend<Fixtures>({
  context: async ({ context, baseURL }, use) => {
    await context.addCookies([{ name: 'demo-world', value: crypto.randomUUID(), url: baseURL! }])
    const refused: string[] = []
    context.on('console', message => /Security Policy directive.{0,3}(script|object|base)/.test(message.text()) && refused.push(message.text()))
    await use(context)
    // Whatever the policy of the start page stops here, members would miss.
    expect(refused).toEqual([])
  },
  shop: async ({ page }, use) => use(new Shop(page)),
  loginAs: async ({ page }, use) => use(async (member) => {
    await page.addInitScript((id) => {
      // Once: a member who logs out in the test stays logged out.
      if (!sessionStorage.loggedIn) localStorage.setItem('wapToken', `member-${id}-test`)
      sessionStorage.loggedIn = '1'
    }, member)
  }),
})

/** Another phone in the same shop, with this member on it. */
export async function phoneOf(member: number, browser: Browser, context: BrowserContext) {
  const other = await browser.newContext()
  await other.addCookies(await context.cookies())
  await other.addInitScript(id => localStorage.setItem('wapToken', `member-${id}-test`), member)
  return other.newPage()
}

/** The page that a person sees; while it opens, the one before may still be there. */
export const top = (page: Page) => page.locator('uni-page').last()
export const button = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name, exact: true })

/** To the app the demo shop is a real one: its answers lack the sign. */
export const playRealShop = (page: Page) => page.route('**/api/**', async (route) => {
  const answer = async () => {
    const response = await route.fetch()
    const { 'demo-shop': _, ...headers } = response.headers()
    await route.fulfill({ response, headers })
  }
  // An answer may come when the test is over.
  await answer().catch((failure) => { if (!/disposed|closed/.test(String(failure))) throw failure })
})

export type AnswerFault = 'lost' | 'a code 502' | 'empty' | 'late'

/** The next request to this path does its work, but its answer gets lost, or comes only when the test lets it: by the function it gets, which ends once the page has the answer. */
export async function playAnswer(page: Page, path: string, fault: AnswerFault): Promise<() => Promise<void>> {
  let release = () => {}
  const released = new Promise<void>((resolve) => { release = resolve })
  let arrive = () => {}
  const arrived = new Promise<void>((resolve) => { arrive = resolve })
  await page.route(`**/api/${path}`, async (route) => {
    const response = await route.fetch()
    if (fault === 'lost') return route.fulfill({ status: 502, body: '<html>Bad gateway</html>' })
    if (fault === 'a code 502') return route.fulfill({ json: { code: 502, msg: 'Bad gateway', data: null } })
    if (fault === 'empty') return route.fulfill({ json: { code: 1, msg: '操作成功', data: [] } })
    await released
    try {
      await route.fulfill({ response })
      await (await route.request().response())?.finished()
      // The page's own script has had its turn by then.
      await page.evaluate(() => {})
    } catch { /* The page that asked is gone. */ }
    arrive()
  }, { times: 1 })
  return async () => {
    release()
    await arrived
  }
}

/** The app goes to the background and comes to the front again. */
export const showAgain = (page: Page) => page.evaluate(() => {
  for (const value of ['hidden', 'visible']) {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }
})

/** Where something stands, once it moves no more. */
export async function placeOf(thing: Locator) {
  // It waits for that before it looks whether to scroll.
  await thing.scrollIntoViewIfNeeded()
  return (await thing.boundingBox())!
}

/** From now on time passes for the page only by `page.clock`: a slow machine misses no moment. */
export async function stopClock(page: Page) {
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 1000)
}

/** With the clock stopped: lets just so much time pass that this text shows. */
export async function runUntil(page: Page, text: string) {
  await expect(async () => {
    await page.clock.runFor(50)
    expect(await page.getByText(text).isVisible()).toBe(true)
  }).toPass({ timeout: 20_000 })
}

/** Taps a button, and its place once more in the very moment when something opens there. */
export async function tapAsItOpens(page: Page, opener: Locator, opened: string) {
  const { x, y, width, height } = await placeOf(opener)
  const tapped = page.evaluate(({ x, y, opened }) => new Promise<void>((resolve) => {
    new MutationObserver((_, observer) => {
      if (!document.querySelector(opened)) return
      observer.disconnect()
      ;(document.elementFromPoint(x, y) as HTMLElement).click()
      resolve()
    }).observe(document.body, { childList: true, subtree: true })
  }), { x: x + width / 2, y: y + height / 2, opened })
  await opener.click()
  await tapped
}

export const field = (page: Page | FrameLocator, hint: string) => page.locator('uni-input', { hasText: hint }).locator('input')

/** Fills the form of a new address, and saves it. */
export async function saveAddress(page: Page) {
  const field = (label: string) => top(page).getByLabel(label, { exact: true })
  await field('收货人').fill('米米')
  await field('手机号码').fill('13700001111')
  await field('详细地址').fill('榆荫路1号')
  await page.getByRole('button', { name: '请选择地区' }).click()
  for (const area of ['浙江省', '杭州市', '临平区']) await page.getByRole('option', { name: area }).click()
  await button(page, '保存').click()
}

/** Has a code sent to the number and types it. */
export async function proveMobile(page: Page, mobile?: string) {
  if (mobile) await field(page, '请输入手机号').fill(mobile)
  await page.getByText('获取验证码').click()
  await field(page, '请输入图形验证码').fill('8264')
  await page.getByRole('dialog').getByText('确定').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByText(/^\d+秒后重新获取$/)).toBeVisible()
  await field(page, '请输入验证码').fill('1234')
}

/** On the login page, with a demo member's user name. */
export async function signIn(page: Page | FrameLocator, name: string) {
  await page.getByRole('button', { name: '账号密码登录' }).click()
  await field(page, '请输入账号').fill(name)
  await field(page, '请输入密码').fill('123456')
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '登录', exact: true }).click()
}

/** The next payment can be made on a web page only. */
export const offerWebPage: Trouble = { path: 'pay/info/*', times: 1, data: { money: '136.00', status: 1, pay_type_list: [{ key: 'webpay', name: '网页支付', icon: '' }] } }

/** Pays what was just ordered. */
export async function pay(page: Page, way: 'balance' | 'WeChat') {
  if (way === 'balance') await page.getByText('余额支付').click()
  await page.getByRole('button', { name: '确认支付' }).click()
  if (way === 'WeChat') await page.getByText('付款成功', { exact: true }).click()
  await expect(page.getByText('支付成功')).toBeVisible()
  await page.getByRole('button', { name: '完成', exact: true }).click()
}

const picture = { name: 'home.png', mimeType: 'image/png', buffer: Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64') }

/** Taps what opens the phone's chooser, and chooses a picture or other files there; a large one by its path. */
export async function upload(opener: Locator, files: typeof picture | (typeof picture)[] | string = picture) {
  const [chooser] = await Promise.all([opener.page().waitForEvent('filechooser'), opener.click()])
  await chooser.setFiles(files)
}

export { expect }
