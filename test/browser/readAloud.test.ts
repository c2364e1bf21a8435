/*
 * Opens pages of the app one after another and collects the elements that a screen reader could
 * not name. The check runs inside the browser, so it can use nothing from outside its own body,
 * and it returns pieces of HTML that show in the report which element is meant.
 */
import { expect, test } from './support/app'

/** What a screen reader would read as nothing, or letter by letter. */
const mute = () => {
  const named = (element: Element) => Boolean(element.getAttribute('aria-label') || element.textContent?.trim())
  // A picture inside one of these needs no name of its own, as the element around it is named or
  // hidden as a whole.
  const covered = (element: Element) => element.closest('[aria-hidden="true"], [role="button"], [role="img"], [role="radio"], [role="tab"]')
  // Earlier pages can remain in the document, so the last one is taken.
  const page = [...document.querySelectorAll('uni-page')].pop()!
  const found = (what: string, wrong: (element: Element) => unknown) => [...page.querySelectorAll(what)].filter(wrong).map(element => element.outerHTML.slice(0, 200))
  // An empty alt is accepted, as it marks a picture as mere decoration, but an empty aria-label
  // counts as missing.
  return [
    ...found('input, textarea', field => !field.getAttribute('aria-label')),
    ...found('[role="checkbox"], [role="radio"], [role="tab"], [role="button"], [role="img"]', element => !named(element)),
    ...found('[role="tab"]', tab => !tab.closest('[role="tablist"]')),
    ...found('img', picture => !picture.hasAttribute('alt') && !covered(picture)),
  ]
}

test('fields, buttons, tabs and pictures can be read aloud', async ({ page, loginAs }) => {
  test.slow()
  await loginAs(1)
  for (const [route, content] of [
    ['', '剑麻猫爬架 三层'],
    ['addon/shop/pages/goods/category', '洗护保健'],
    ['addon/shop/pages/goods/detail?goods_id=2', '立即购买'],
    ['addon/shop/pages/goods/cart', '结算'],
    ['addon/seckill/pages/index', '正在热抢'],
    ['addon/seckill/pages/goods/list', '立即抢'],
    ['addon/pintuan/pages/index', '人已拼成'],
    ['addon/pintuan/pages/goods/list', '立即开团'],
    ['app/pages/member/index', '林小满'],
    ['app/pages/member/address_edit', '收货人'],
    ['app/pages/index/diy_form?form_id=2', '提交'],
    ['addon/pet_ai/pages/pet/index', '宠物性别'],
    ['addon/pet_ai/pages/pet-life/index', '每日热量'],
    ['addon/pet_ai/pages/pet-life/medical-records', '后腿拍片'],
    ['addon/pet_ai/pages/capabilities/index', '填写问诊单'],
    ['addon/pet_ai/pages/report/index?task_id=503', '建议立即线下就医'],
  ]) {
    await page.goto(`/${route}`)
    await expect(page.getByText(content).first()).toBeVisible()
    await page.waitForLoadState('networkidle')
    // A soft check lets the remaining pages be tried after one has failed.
    expect.soft(await page.evaluate(mute), route).toEqual([])
  }
})
