/*
 * Enters text and goes on within a single run of script in the browser, so that the app has to act
 * before its framework has passed on the last letters. The shop's log, or the field itself, then
 * shows whether the whole entry was used.
 */
import type { Locator } from '@playwright/test'
import { button, expect, test, top } from './support/app'

/** Types and goes on by a tap, or else with Enter, before the framework tells of more than the first letter. */
async function typeAndGoOn(field: Locator, text: string, next?: Locator) {
  // The script in the page can use an element but not a locator, so it is resolved beforehand.
  // Without `next` it stays undefined, and Enter is sent instead.
  const tapped = await next?.elementHandle()
  await field.evaluate((input: HTMLInputElement, { text, tapped }) => {
    input.focus()
    input.select()
    for (const letter of text) document.execCommand('insertText', false, letter)
    if (!tapped) return void input.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter' }))
    input.blur()
    ;(tapped as HTMLElement).click()
  }, { text, tapped })
}

test('a search takes the whole word, however quickly Enter follows', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/goods/list')
  await typeAndGoOn(top(page).getByRole('searchbox'), '羽毛逗猫')
  await expect(top(page).getByText('羽毛逗猫棒')).toBeVisible()
  expect((await shop.log('shop/goods/pages')).at(-1)?.query.keyword).toBe('羽毛逗猫')
})

test('a withdrawal is of the sum in its field, however quickly the button follows', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/apply_cash_out')
  await top(page).getByRole('radio', { name: '提现至鹤川通' }).click()
  await typeAndGoOn(top(page).getByLabel('提现金额', { exact: true }), '45.50', button(page, '立即提现'))
  await expect(top(page).getByText('待审核')).toBeVisible()
  // The path is logged for other methods too, so the withdrawal itself is picked out by POST.
  expect((await shop.log('member/cash_out')).find(({ method }) => method === 'POST')?.body).toMatchObject({ money: '45.50' })
})

test('a sum may begin with its point', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/apply_cash_out')
  const sum = top(page).getByLabel('提现金额', { exact: true })
  await sum.click()
  // The pause gives the app time to react to the lone point, which must still be there when the 5
  // comes.
  await page.keyboard.type('.5', { delay: 150 })
  await sum.blur()
  await expect(sum).toHaveValue(/^0?\.5$/)
})

test('an amount above the stock becomes what there is, and stays so when the last digits are told of late', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/cart')
  const amount = top(page).getByLabel('数量', { exact: true }).first()
  await typeAndGoOn(amount, '888888')
  // 888888 exceeds the stock of 5.
  await expect(amount).toHaveValue('5')
})
