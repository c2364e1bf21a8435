/*
 * Browser tests of the pet reports: the hub, the consent before a consultation, the history and a
 * single report with its poster. The tests act on the page through top and button, while shop
 * stands for the server: it counts posts, writes records directly and answers wrongly on demand. A
 * fault given to shop.trouble has to be in place before the page asks, and is taken away by a call
 * without arguments. Guests log in on the way; the other tests call loginAs before the first goto.
 */
import type { Page } from '@playwright/test'
import { expect, placeOf, signIn, test, top } from './support/app'

const hub = '/addon/pet_ai/pages/capabilities/index'
const history = '/addon/pet_ai/pages/report-history/index'
const report = (task: number) => `/addon/pet_ai/pages/report/index?task_id=${task}`

/**
 * A string name matches any part of a button's name, so 年糕 also finds a longer label; the patterns
 * with ^ bind the start instead.
 */
const button = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name })

test('a guest sees the hub and logs in at the first tap; the consent is asked for once', async ({ page, shop }) => {
  await page.goto(hub)
  await expect(top(page).getByText('非AI会员')).toBeVisible()
  await button(page, /^皮肤/).click()
  await signIn(page, 'linxia')
  await expect(top(page).getByText('安心卡 年度版')).toBeVisible()
  await expect(top(page).getByText('260')).toBeVisible()

  await button(page, '填写问诊单').click()
  await expect(top(page).getByText('本次未发送任何 AI 请求')).toBeVisible()
  await button(page, '我知道了').click()

  await button(page, '立即咨询').click()
  await button(page, '暂不同意').click()
  // Refusing only closes the question: the hub stays, and the next tap has to ask again.
  await expect(page).toHaveURL(hub)
  await button(page, '立即咨询').click()
  await top(page).getByText('查看授权协议').click()
  await expect(top(page).getByText('AI 分析服务协议').first()).toBeVisible()
  await page.goBack()
  // The double tap must still grant the consent once, which the count below proves. The other pet
  // then gets its consultation without being asked.
  await button(page, '同意并继续').dblclick()
  await expect(top(page).getByText('我是豆豆的养宠管家')).toBeVisible()
  expect(await shop.posts('pet/ai/consent/grant')).toBe(1)
  await page.goBack()
  await button(page, '年糕').click()
  await expect(top(page).getByText('年糕 · ')).toBeVisible()
  await button(page, '立即咨询').click()
  await expect(top(page).getByText('我是年糕的养宠管家')).toBeVisible()
})

test('a member without a pet is asked for the first one, which then stands on the hub', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(hub)
  await button(page, /^眼睛/).click()
  await button(page, '立即建档').click()
  await expect(page).toHaveURL(/pages\/pet\/index/)
  // The pet is written straight to the server, so the hub can only know it by asking again on
  // return. The weight 4.25 lies half way between two steps and is expected as 4.3.
  await shop.api('POST', 'pet/pet', { name: '小黑', species: 'cat', weight_kg: 4.25 }, 2)
  await page.goBack()
  await expect(top(page).getByText('小黑 · 4.3 kg')).toBeVisible()
})

test('an urgent report begins with the way to the vet, and so does its poster; it stands in the history', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(hub)
  await top(page).getByText('报告记录').click()
  await expect(top(page).getByText('建议就医')).toHaveCount(1)
  await top(page).getByText('皮肤识别报告').click()
  const urgent = top(page).getByText('建议立即线下就医')
  await expect(urgent).toBeVisible()
  // A smaller y is higher on the page: the advice has to stand above the report's own title.
  expect((await placeOf(urgent)).y).toBeLessThan((await placeOf(top(page).getByText('皮肤识别报告'))).y)
  // The wait for the download begins before the click; begun after it, a quick download could be
  // missed.
  const [poster] = await Promise.all([page.waitForEvent('download'), button(page, '保存海报').click()])
  expect(poster.suggestedFilename()).toMatch(/\.png$/)
  await expect(page.getByText('保存成功')).toBeVisible()

  await page.goBack()
  await button(page, '年糕').click()
  await top(page).getByText('去做一次分析').click()
  await expect(top(page).getByText('年糕 · ')).toBeVisible()
})

test('what can\'t be read is no report, and nobody sees those of another member', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: 'pet/ai/capability/reports', code: 0 })
  // Once the app has started, it asks again by itself.
  await page.goto(history, { waitUntil: 'networkidle' })
  await expect(top(page).getByText('请检查网络后重试，已有报告不会丢失。')).toBeVisible()
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(top(page).getByText('眼睛识别报告')).toBeVisible()

  // The answer counts as a success but carries only two fields. The page must treat it as no
  // report and offer no poster.
  await shop.trouble({ path: 'pet/ai/capability/report/*', text: JSON.stringify({ code: 1, msg: '', data: { capability: 'eye', verdict: 'healthy' } }) })
  await page.goto(report(502))
  await expect(top(page).getByText('这里还没有报告')).toBeVisible()
  await expect(button(page, '保存海报')).toHaveCount(0)

  await shop.trouble({ path: 'pet/ai/capability/report/*', code: 0, msg: '系统维护中' })
  await page.goto(report(503))
  await expect(top(page).getByText('系统维护中')).toBeVisible()

  await shop.trouble({ path: 'pet/ai/capability/report/*', code: 401 })
  await page.goto(report(503))
  await expect(page).toHaveURL(/auth/)
  // The fault goes before the login, so that the page then gets the server's real answer for the
  // other member, which is a refusal.
  await shop.trouble()
  await signIn(page, 'zhouyi')
  await expect(top(page).getByText('宠物档案不存在')).toBeVisible()
  await expect(top(page).getByText('皮肤识别报告')).toHaveCount(0)
})
