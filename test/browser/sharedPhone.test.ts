/*
 * Lets several people use one browser and checks that they don't get each other's data. The first
 * test is about drafts: a text typed while the app doesn't know its member must later turn up for
 * its writer and for nobody else. The second has two tabs of one browser context, which share
 * their storage, and changes the member in one of them.
 */
import type { Page } from '@playwright/test'
import { button, expect, showAgain, signIn, test, top } from './support/app'

const editor = '/addon/sow_community/pages/create'
const long = '豆豆从周三开始不肯吃饭，水也喝得少了，明天带它去看医生。'
const words = (page: Page) => top(page).locator('textarea')

test('what is typed before it is known who has logged in is found by its writer alone, and takes nothing from her', async ({ page, shop, context }) => {
  const lost = { path: 'member/member', text: '', status: 502 }
  /** The login runs out, and somebody logs in. */
  const handTo = async (name: string, ...troubles: object[]) => {
    await shop.trouble({ path: 'member/address', code: 401, times: 1 }, ...troubles as typeof lost[])
    await page.goto('/app/pages/member/address')
    await signIn(page, name)
    await expect(page).toHaveURL(/member\/address$/)
    await page.goto(editor)
  }

  // One answer is lost: it is asked for again before anything can be typed.
  await shop.trouble({ ...lost, times: 1 })
  await page.goto(editor)
  await signIn(page, 'linxia')
  await words(page).fill(long)

  // None comes at all until the network is back.
  await handTo('linxia', lost)
  // Her earlier draft is kept back as long as the app can't tell that it is her.
  await expect(words(page)).toHaveValue('')
  await words(page).fill('今天好多了')
  await shop.trouble()
  // Going offline and back makes the app ask again who is logged in. The wait for that answer
  // starts in between, so it can't be missed.
  await context.setOffline(true)
  const known = page.waitForResponse(/member\/member/)
  await context.setOffline(false)
  await known

  // Another member finds an empty editor, though two texts of the first are stored.
  await handTo('zhouyi')
  await expect(words(page)).toHaveValue('')

  await handTo('linxia')
  await expect(words(page)).toHaveValue('今天好多了')
  // The newer text comes first. Clearing it must not touch the longer one typed before, which
  // returns when the editor is opened again.
  await button(page, '清空内容').click()
  await page.getByText('确定', { exact: true }).click()
  await expect(words(page)).toHaveValue('')
  await page.goto(editor)
  await expect(words(page)).toHaveValue(long)
})

test('who logs in as somebody else in one tab is that member in the others, and stays so', async ({ page, context }) => {
  // Finds whichever of the two names is shown, so that the check after it tells which member the
  // tab believes in.
  const name = (tab: Page) => top(tab).getByText(/^(林小满|米米)$/).first()
  await page.goto('/app/pages/member/personal')
  await signIn(page, 'linxia')
  await expect(name(page)).toHaveText('林小满')

  const other = await context.newPage()
  await other.goto('/app/pages/setting/index')
  await button(other, '退出登录').click()
  await expect(top(other).getByText('今日好价')).toBeVisible()
  await other.goto('/app/pages/member/personal')
  await signIn(other, 'mimi')
  await expect(name(other)).toHaveText('米米')

  // The first tab has loaded nothing since the change and still shows the old member until it is
  // looked at again.
  await showAgain(page)
  await expect(name(page)).toHaveText('米米')
  // The first tab must have taken over the new login, not written its old one back, which the
  // reload would bring to light.
  await other.reload()
  await expect(name(other)).toHaveText('米米')
})
