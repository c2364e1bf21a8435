import type { Page } from '@playwright/test'
import { button, expect, field, playAnswer, test, top } from './support/app'

const agree = (page: Page) => top(page).getByRole('checkbox').click()
const press = (page: Page, name: string) => button(page, name).click()

async function register(page: Page, name: string) {
  await field(page, '请输入账号').fill(name)
  await field(page, '请输入密码').fill('123456')
  await field(page, '请再次确认密码').fill('123456')
  await agree(page)
  await press(page, '注册')
}

test('a registration without an answer ends in nobody\'s account, be the name a stranger\'s with the same password', async ({ page, shop }) => {
  await page.goto('/app/pages/auth/register?type=username')
  await playAnswer(page, 'register/username', 'lost')
  await register(page, 'linxia')
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  await press(page, '注册')
  await expect(page.getByText('账号可能已经注册好了')).toBeVisible()
  expect(await shop.posts('login/username')).toBe(0)
  await page.getByText('去登录', { exact: true }).last().click()
  await expect(page.getByText('输入账号密码登录')).toBeVisible()

  // The name and password don't fit: another registration goes out at once.
  await page.getByText('去注册').click()
  await register(page, 'doudou')
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  expect(await shop.posts('register/username')).toBe(2)
})

test('who comes back to a registration that has no answer yet reads that', async ({ page, shop }) => {
  await page.goto('/app/pages/auth/login?type=username')
  await page.getByText('去注册').click()
  const release = await playAnswer(page, 'register/username', 'late')
  await register(page, 'doudou')
  await page.getByText('去登录').click()
  await page.getByText('去注册').click()
  await register(page, 'doudou2')
  await expect(page.getByText('刚才的注册还没有结果，请稍候')).toBeVisible()
  await release()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  expect(await shop.posts('register/username')).toBe(1)
})
