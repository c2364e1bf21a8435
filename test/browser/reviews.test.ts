/*
 * Reviews the goods of an order and checks that a finished review takes the place of its form. The
 * address tells the two apart: after sending, or on opening the form of a reviewed order, the
 * browser has to end on the view. Further tests lose the answer, end the login on sending, or
 * leave nothing to review. Member 1 is logged in before each of them.
 */
import { button, expect, playAnswer, signIn, test, top, upload } from './support/app'

const PAGES = '/addon/shop/pages/evaluate'
const form = `${PAGES}/order_evaluate?order_id=7`
/**
 * The form's own address can't match, as it lacks _view. The question mark is escaped because this
 * is a pattern.
 */
const view = new RegExp(`${PAGES}/order_evaluate_view\\?order_id=7$`)

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('what was bought is reviewed, and from then on the review shows in place of the form', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/order/list?status=5')
  await button(page, '评价').first().click()
  await top(page).getByRole('radio', { name: '2星' }).click()
  await expect(top(page).getByText('中评')).toBeVisible()
  // Blanks alone count as no text. The blanks around the next text are cut off, as the stored
  // content shows.
  await top(page).locator('textarea').fill('   ')
  await button(page, '提交').click()
  await expect(page.getByText('请输入你的评价').last()).toBeVisible()

  await top(page).locator('textarea').fill(' 底座有点晃，垫了纸板才稳 ')
  // One picture at a time, each awaited, so that the stored images come in a known order.
  for (const count of [1, 2]) {
    await upload(button(page, '添加图片'))
    await expect(top(page).locator('.picture-tile')).toHaveCount(count)
  }
  await top(page).getByRole('checkbox', { name: '匿名' }).first().click()
  await button(page, '提交').click()
  await expect(page).toHaveURL(view)
  await expect(top(page).getByText('底座有点晃，垫了纸板才稳')).toBeVisible()
  await expect(top(page).getByRole('img', { name: '2星' })).toBeVisible()
  const { data: [review] } = await shop.api<{ data: unknown[] }>('GET', 'shop/goods/evaluate/list?goods_id=6')
  // Anonymous means that the list names no member. The images must be exactly these two, in the
  // order they were added.
  expect(review).toMatchObject({ member: null, scores: 2, content: '底座有点晃，垫了纸板才稳', images: [/mine\/1/, /mine\/2/].map(path => expect.stringMatching(path)) })

  await page.goBack()
  await expect(page).toHaveURL(/order\/list/)
  // Opening the form by its address again leads to the review, so the order can't be reviewed
  // twice this way.
  await page.goto(form)
  await expect(page).toHaveURL(view)
})

test('a review whose answer gets lost is there once, and shows', async ({ page, shop }) => {
  await page.goto(form)
  await top(page).locator('textarea').fill('猫很喜欢')
  await playAnswer(page, 'shop/goods/evaluate', 'lost')
  await button(page, '提交').click()
  await expect(page).toHaveURL(view)
  await expect(top(page).getByText('猫很喜欢')).toHaveCount(1)
  // The review was found by reading. Sending it again would count as a second post.
  expect(await shop.posts('shop/goods/evaluate')).toBe(1)
})

test('an order whose goods were all refunded has nothing to review', async ({ page, shop }) => {
  // The answer for the order is replaced by one with a single goods, so nothing is left for the
  // form.
  await shop.trouble({ path: 'shop/order/7', data: { order_id: 7, order_goods: [{ order_goods_id: 701, status: '3' }] } })
  await page.goto(form)
  await expect(top(page).getByText('该订单没有可评价的商品')).toBeVisible()
  await expect(button(page, '提交')).toBeHidden()
})

test('a review outlasts a login that ends when it is sent', async ({ page, shop }) => {
  await page.goto(form)
  await top(page).locator('textarea').fill('猫很喜欢')
  await top(page).getByRole('radio', { name: '4星' }).click()
  await shop.trouble({ path: 'shop/goods/evaluate', code: 401, times: 1 })
  await button(page, '提交').click()
  await signIn(page, 'linxia')
  // Words and stars both have to survive the login, and the member sends them again by hand.
  await expect(top(page).locator('textarea')).toHaveValue('猫很喜欢')
  await expect(top(page).getByRole('radio', { name: '4星' })).toBeChecked()
  await button(page, '提交').click()
  await expect(page).toHaveURL(view)
})
