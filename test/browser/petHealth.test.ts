/*
 * Tests a pet's health archive: the member's own rating, papers from the vet, and switching
 * between pets while answers are slow or fail. Photos and taps go in through the page, while
 * recordsOf reads the stored records past it, so that a save is checked on both sides. Trouble is
 * set after the page has opened and just before the action it is meant for, because opening the
 * archive uses some of the same paths. Counts of posts tell a save or an upload that was repeated
 * from one that was done once.
 */
import type { Page, Request } from '@playwright/test'
import { button, expect, placeOf, playAnswer, signIn, test, top, upload } from './support/app'
import { seen, watchFor } from './support/seen'

const archive = '/addon/pet_ai/pages/pet-life/index'
const records = 'pet/health/medical-records'
/**
 * Every photo has the same bytes and differs in name alone, so the tests can count photos but not
 * tell their contents apart.
 */
const photo = (name: string) => ({ name, mimeType: 'image/png', buffer: Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64') })

/**
 * Asks as member 1 whatever the page's login is, so it suits only tests that run as that member.
 */
const recordsOf = (shop: { api: <T>(method: string, path: string, data: unknown, member: number) => Promise<T> }, pet: number) =>
  shop.api<{ title: string, image_paths: string[] }[]>('GET', `${records}?pet_id=${pet}`, undefined, 1)

/** Draws the row of a record aside, which uncovers its button. */
async function swipe(page: Page, title: string) {
  // On the ancestor axis [1] is the nearest match going outwards, hence the row around this title
  // and not a wider element.
  const row = top(page).getByText(title).locator('xpath=ancestor::*[contains(@class, "wd-swipe-action")][1]')
  const { x, y, width } = await placeOf(row)
  // CDP sessions exist in Chromium only. This one sends raw touch events, so that the row gets a
  // finger's drag and not a mouse's.
  const client = await page.context().newCDPSession(page)
  // The finger starts 40 pixels in from the right edge, and by moves it left. In a row at x 0 that
  // is 375 wide, a by of 120 puts it at 215. A touchEnd carries no points, because no finger is
  // left on the screen.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', by: number) =>
    client.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x: x + width - 40 - by, y: y + 20 }] })
  await touch('touchStart', 0)
  // Moves in several steps, so that the row sees a drag it can follow and not one jump.
  for (const by of [10, 40, 80, 120]) await touch('touchMove', by)
  await touch('touchEnd', 0)
}

test('a member judges how fat the pet is, files papers from the vet and throws one away', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await page.getByText('健康档案').click()
  await expect(top(page).getByText('豆豆的健康档案')).toBeVisible()
  for (const text of ['柯基犬', '稳定阶段', '年度体检：血常规、生化与胸腹部X光', '每日热量', '软便没有好转前，先不加新的零食。']) await expect(top(page).getByText(text)).toBeVisible()

  await button(page, '主人自评（1–9）').click()
  await top(page).getByRole('radio', { name: '7' }).click()
  await button(page, '保存自评').click()
  await expect(page.getByText('体况自评已保存')).toBeVisible()
  await expect(top(page).getByText('7/9')).toBeVisible()

  await upload(button(page, '添加病历'), [photo('a.png'), photo('b.png')])
  await expect(top(page).getByRole('img', { name: '病历图片' })).toHaveCount(2)
  await button(page, '确认保存').click()
  await expect(page.getByText('病历草稿已保存')).toBeVisible()
  // The new record comes first and holds both photos; the other four numbers belong to records
  // that were there before. After the deletion below, four of the five must be left.
  expect((await recordsOf(shop, 1)).map(({ image_paths: { length } }) => length)).toEqual([2, 1, 3, 1, 1])

  await top(page).getByText('查看全部').click()
  await expect(top(page).getByRole('progressbar')).toHaveAttribute('aria-valuenow', '45')
  await swipe(page, '宠物病历')
  await button(page, '删除').first().click()
  await page.getByText('删除', { exact: true }).last().click()
  await expect(page.getByText('病历已删除')).toBeVisible()
  await expect(top(page).getByText('宠物病历')).toHaveCount(0)
  expect(await recordsOf(shop, 1)).toHaveLength(4)

  await button(page, '年糕').click()
  await expect(top(page).getByText('还没有病历档案')).toBeVisible()
})

test('a record whose answer gets lost is there once; photos are sent once, and the sheet waits', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${archive}?pet_id=2`)
  await upload(button(page, '选择病历图片'), [photo('a.png')])
  // Neither the answer nor the list tells whether it was done: the photos stay, and the next tap looks first.
  await shop.trouble({ path: records, method: 'POST', done: true, text: '', status: 502, times: 1 }, { path: records, method: 'GET', code: 0, times: 1 })
  await button(page, '确认保存').dblclick()
  await expect.poll(() => shop.posts(records)).toBe(1)
  await expect(button(page, '确认保存')).toBeVisible()
  await button(page, '确认保存').click()
  await expect(top(page).getByText('宠物病历')).toHaveCount(1)
  // The second tap finds the record in the list, so neither the record nor its photo is sent
  // again: one post, one upload, one stored record.
  expect([await shop.posts(records), await shop.posts('file/image'), (await recordsOf(shop, 2)).length]).toEqual([1, 1, 1])

  const release = await playAnswer(page, records, 'late')
  await upload(button(page, '添加病历'), [photo('b.png')])
  await button(page, '确认保存').click()
  // force skips the check that the button can take a tap. Neither button may close the sheet while
  // the save is under way.
  await button(page, '关闭').click({ force: true })
  await button(page, '取消').click({ force: true })
  await expect(button(page, '保存中…')).toBeVisible()
  release()
  await expect(top(page).getByText('宠物病历')).toHaveCount(2)
  expect(await recordsOf(shop, 2)).toHaveLength(2)
})

test('below a name stands only what belongs to it, however late the answers come', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${archive}?pet_id=2`)
  await expect(top(page).getByText('年糕的健康档案')).toBeVisible()
  const asked = ['pet/health/archive', 'pet/health/medical-records', 'pet/timeline/list', 'pet/memory/*/list', 'pet/reminder/list']
  // Each pattern holds back one request. The delay is used up by the visit to 豆豆, so the answers
  // for 年糕 can overtake the ones asked for earlier.
  await shop.trouble(...asked.map(path => ({ path, late: 1500, times: 1 })))
  const late = new Set<Request>()
  // Listens before the tap so that no request for pet 1 is missed. What is left in the set is
  // still on its way.
  page.on('request', (request) => { if (request.url().includes('pet_id=1')) late.add(request) })
  page.on('requestfinished', request => late.delete(request))
  await button(page, '豆豆').click()
  await expect(top(page).getByText('年糕的健康档案')).toHaveCount(0)
  await button(page, '年糕').click()
  await expect(top(page).getByText('年糕的健康档案')).toBeVisible()
  // Until the late answers for 豆豆 are in, the checks below would prove nothing, as nothing could
  // have spilled over yet.
  await expect.poll(() => late.size).toBe(0)
  await expect(top(page).getByText('还没有病历档案')).toBeVisible()
  await expect(top(page).getByText('待生成建议')).toBeVisible()
  await expect(top(page).getByText('0 条')).toHaveCount(2)
})

test('the first pet opens its archive; what can\'t be read keeps what stood there', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(archive)
  await top(page).getByText('立即建档').click()
  await expect(top(page).getByText('保存档案')).toBeVisible()
  // Made past the open form, so the archive can learn of 小黑 only by reading again on the way back.
  await shop.api('POST', 'pet/pet', { name: '小黑', species: 'cat' }, 2)
  await page.goBack()
  await expect(top(page).getByText('小黑的健康档案')).toBeVisible()

  // Only what has been read can be out of date.
  await expect(top(page).getByText('幼年期')).toBeVisible()
  await expect(top(page).getByText('还没有病历档案')).toBeVisible()
  // Not before the page is back: on its way a message is taken down.
  await shop.trouble({ path: 'pet/health/*', code: 0, msg: '', late: 500 })
  await top(page).getByText('编辑信息').click()
  await expect(top(page).getByText('保存档案')).toBeVisible()
  // The watch begins before going back, because the message may have gone again by the time an
  // ordinary check looks for it.
  await watchFor(page, ['暂时无法读取'])
  await page.goBack()
  await expect.poll(async () => (await seen(page)).length).toBeGreaterThan(0)
  await expect(top(page).getByText('小黑的健康档案')).toBeVisible()
  await expect(top(page).getByText('还没有病历档案')).toBeVisible()
})

test('photos outlast a login that ends when they are saved', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${archive}?pet_id=2`)
  await upload(button(page, '选择病历图片'), [photo('a.png')])
  // Only the POST of the record is refused, so the photo has already been uploaded by then. The
  // single upload counted at the end shows that it is used again after signing in.
  await shop.trouble({ path: records, method: 'POST', code: 401 })
  await button(page, '确认保存').click()
  await expect(page).toHaveURL(/auth/)
  await shop.trouble()
  await signIn(page, 'linxia')
  await button(page, '确认保存').click()
  await expect(top(page).getByText('宠物病历')).toHaveCount(1)
  expect(await shop.posts('file/image')).toBe(1)
})
