/*
 * Activates cards by number and password, once from a shared link as a guest and once by typing
 * them in, and checks which requests leave the page. Counting the activation posts shows that
 * neither a double tap nor a lost answer spends a card twice. The last test covers the other
 * direction, the link and poster that a sharing member hands out.
 */
import type { Page } from '@playwright/test'
import { expect, playAnswer, signIn, test } from './support/app'

const activation = (key: string) => `/addon/${key}/pages/card_secret/activate`
const agree = (page: Page) => page.getByRole('checkbox').click()
const activate = (page: Page) => page.getByRole('button', { name: '立即激活' }).click()
/**
 * The whole storage is turned into one text, so a password is found under whatever key it might be
 * kept.
 */
const stored = (page: Page) => page.evaluate(() => JSON.stringify(localStorage))

test('a guest opens a shared card, logs in, and finds it filled in; the same card can\'t be had twice', async ({ page, shop }) => {
  await page.goto(`${activation('svip_card')}?share_code=gift`)
  await signIn(page, 'linxia')
  // The share code has to survive the login, because the two fields are filled from it.
  await expect(page).toHaveURL(/card_secret\/activate\?share_code=gift/)
  await expect(page.locator('input').first()).toHaveValue('SV202700016')
  await expect(page.locator('input').nth(1)).toHaveValue('582046')
  // toEqual allows no further fields, so the password isn't sent along when the card is bound.
  expect((await shop.log('svip_card/card_secret/bind_share')).map(({ body }) => body)).toEqual([{ card_no: 'SV202700016' }])

  await activate(page)
  await expect(page.getByText('请先阅读并同意会员服务协议')).toBeVisible()
  // The agreement is asked for before anything is sent, so a missing tick costs no request.
  expect(await shop.posts('svip_card/card_secret/activate')).toBe(0)
  await agree(page)
  await page.getByRole('button', { name: '立即激活' }).dblclick()
  await expect(page.getByText('已成功开通会员卡')).toBeVisible()
  await expect(page.getByRole('button', { name: '查看我的会员卡' })).toBeVisible()
  expect(await shop.posts('svip_card/card_secret/activate')).toBe(1)
  expect(await stored(page)).not.toContain('582046')

  // The link still fills in the card after its use; it is the activation that gets refused.
  await page.goto(`${activation('svip_card')}?share_code=gift`)
  await expect(page.locator('input').first()).toHaveValue('SV202700016')
  await agree(page)
  await activate(page)
  await expect(page.getByText('该卡已被激活')).toBeVisible()
})

test('after a lost answer a member looks first, and finds the points of the card', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(activation('ai_point_card'))
  await page.locator('input').first().fill('AP202700038')
  await page.locator('input').nth(1).fill('164283')
  await agree(page)
  await playAnswer(page, 'ai_point_card/card_secret/activate', 'lost')
  await activate(page)
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // This second press sends nothing. It offers to look at the points instead, which is why the
  // count below stays at 1.
  await activate(page)
  await page.getByText('去看看').click()
  await expect(page).toHaveURL(/ai_member_card\/pages\/card\/point/)
  // The page opened last stands last in the document, so texts of the activation page behind it
  // don't match.
  const top = page.locator('uni-page').last()
  await expect(top.getByText('AI积分卡 常用包')).toBeVisible()
  await expect(top.getByText('+500')).toBeVisible()
  expect(await shop.posts('ai_point_card/card_secret/activate')).toBe(1)
  // The card's 500 points were gained, so they must vanish under the tab for points spent.
  await top.getByRole('tab', { name: '消耗' }).click()
  await expect(top.getByText('AI积分卡 常用包')).toBeHidden()
  await expect(top.getByText('健康测评')).toBeVisible()
})

test('a recommended card opens under the name of who shares it', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/ai_member_card/pages/card/share')
  // nth counts from 0, so this is the second card, and card_id is 2 in both the link and the
  // poster.
  await page.getByRole('button', { name: '分享', exact: true }).nth(1).click()
  await page.getByText('复制小程序链接').click()
  await expect.poll(() => shop.log('poster/shortlink')).toHaveLength(1)
  expect((await shop.log('poster/shortlink'))[0]!.query).toEqual({
    page: '/addon/ai_member_card/pages/card/purchase', query: '?card_id=2&mid=1&from=ai_member_card&invite_member_id=1',
  })
  expect((await shop.log('poster'))[0]!.query).toMatchObject({ type: 'ai_member_card', param: { card_id: '2', member_id: '1' } })
})
