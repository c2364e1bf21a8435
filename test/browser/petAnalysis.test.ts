/*
 * Drives the photo, sound, video and assessment pages of pet_ai as member 1 and holds what they
 * show against what the shop fixture logged. A test logs in, has consent given either in the
 * dialog or over the API, hands in its file or answers, and follows the analysis to its report.
 * Reloads, double taps, lost answers and refusals come in between. Counts of posts and the point
 * balance then tell whether one analysis was sent and paid for, which the page alone can't show.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, test, top, upload } from './support/app'

const signs = '/addon/pet_ai/pages/sign-recognition/index'
const assessment = '/addon/pet_ai/pages/health-assessment/index'
const media = '/addon/pet_ai/pages/media-analysis/index'

const photo = (page: Page) => top(page).getByRole('button', { name: '拍摄或选择一张照片' })
/**
 * The member number is fixed at 1, so this helps only a test that has called loginAs(1).
 */
const consent = (shop: { api: (method: string, path: string, data: unknown, member: number) => Promise<unknown> }) => shop.api('POST', 'pet/ai/consent/grant', {}, 1)

test('from the hub to a photo, away and back to its urgent report', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/pet_ai/pages/capabilities/index')
  // A locator is looked up anew at each use, so this one serves for the first tap, the tap after
  // coming back and the last check on the hub.
  const skin = top(page).getByRole('button', { name: /^皮肤/ })
  await skin.click()
  await button(page, '同意并继续').click()
  await expect(top(page).getByRole('radio', { name: '皮肤' })).toBeChecked()
  await upload(photo(page))
  await button(page, '开始分析').click()
  await expect(top(page).getByText('可以先离开')).toBeVisible()
  await page.goBack()
  await skin.click()
  await expect(top(page).getByText('建议立即线下就医')).toBeVisible()
  // The order counts as well as the number: one start, then the reads of summary and report. A
  // second start in the list would mean that coming back had begun another analysis.
  expect((await shop.log('pet/ai/capability/skin')).map(({ body }) => (body as { operation: string }).operation)).toEqual(['start', 'summary', 'report'])
  // The report stands in place of the page that led to it.
  await page.goBack()
  await expect(skin).toBeVisible()
})

test('an assessment waits for the rest of its answers', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await consent(shop)
  await page.goto(assessment)
  await button(page, '开始测评').click()
  // The taps are awaited one by one. Without exact, 没有 would also match 没有变化, and a click on two
  // matches fails.
  const answer = async (names: string[]) => { for (const name of names) await top(page).getByRole('radio', { name, exact: true }).click() }
  await answer(['和平时一样', '活跃，愿意玩', '没有变化'])
  await expect(button(page, '已回答 3 / 6')).toBeVisible()
  // A reload empties the page's memory, so a radio that is still checked shows that the three
  // answers were kept elsewhere. The three tapped after it make up the six.
  await page.reload()
  await expect(top(page).getByRole('radio', { name: '活跃，愿意玩' })).toBeChecked()
  await answer(['成形', '没有', '一个月以内'])
  await button(page, '提交回答').click()
  await expect(top(page).getByText('健康测评报告')).toBeVisible()
})

test('a start without an answer is held; whoever looks, or gives it up and starts anew, pays once', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await consent(shop)
  await page.goto(`${signs}?capability=eye`)
  await upload(photo(page))
  // Set before the tap, or the request would get its usual answer.
  await playAnswer(page, 'pet/ai/capability/eye', 'lost')
  await button(page, '开始分析').dblclick()
  const held = top(page).getByText('分析可能已经提交，结果还没有确认。请不要重复提交。')
  await expect(held).toBeVisible()
  await page.reload()
  await expect(held).toBeVisible()
  await expect(button(page, '开始分析')).toHaveCount(0)
  // Counted after the reload, so it covers both taps of the double tap and whatever the page sends
  // when it opens again.
  expect(await shop.posts('pet/ai/capability/eye')).toBe(1)

  await button(page, '放弃这次分析').click()
  await expect(page.getByText('重新分析可能会再次扣除积分')).toBeVisible()
  await page.getByText('放弃', { exact: true }).last().click()
  await upload(photo(page))
  await button(page, '开始分析').click()
  // The server knows the first one: that one goes on, and is paid once.
  await expect(held).toBeVisible()
  await button(page, '查看进展').click()
  await expect(top(page).getByText('眼睛识别报告')).toBeVisible()
  // The page would look the same after a second charge; the total wouldn't.
  expect(await shop.api('GET', 'ai_member_card/point/balance', undefined, 1)).toMatchObject({ total: 250 })
})

test('nothing goes out without consent; without a card or points the photo stays', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(signs)
  await upload(photo(page))
  await button(page, '开始分析').click()
  await button(page, '暂不同意').click()
  // The upload is counted too, since a refusal has to keep the photo itself from leaving, not just
  // the analysis.
  expect([await shop.posts('file/image'), await shop.posts('pet/ai/capability/eye')]).toEqual([0, 0])
  await consent(shop)
  // Each refusal has to bring up its own sheet. The photo must survive 取消, or the next round would
  // have nothing to analyse.
  for (const [msg, title] of [['PET_AI_MEMBER_REQUIRED', '开通 AI 会员，解锁智能服务'], ['PET_AI_POINT_NOT_ENOUGH', '积分不足']]) {
    await shop.trouble({ path: 'pet/ai/capability/eye', code: 0, msg })
    await button(page, '开始分析').click()
    await expect(top(page).getByText(title!, { exact: true })).toBeVisible()
    await button(page, '取消').click()
    await expect(top(page).getByRole('img', { name: '要分析的照片' })).toBeVisible()
  }
  await shop.trouble()
  await button(page, '开始分析').click()
  await expect(top(page).getByText('可以先离开')).toBeVisible()
  // Three starts followed the consent, two refused and one accepted, but the photo went up once:
  // the uploaded picture is used again.
  expect(await shop.posts('file/image')).toBe(1)
})

test('a sound can be heard before it goes out; a video needs no more than itself', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await consent(shop)
  await page.goto(`${media}?capability=sound_emotion`)
  // The buffer holds four letters and no playable sound, so this checks that the play button is
  // offered, not that anything is heard.
  await upload(top(page).getByRole('button', { name: '选择一段声音' }), { name: 'bark.mp3', mimeType: 'audio/mpeg', buffer: Buffer.from('bark') })
  await expect(button(page, '播放录音')).toBeVisible()
  await button(page, '开始分析').click()
  await expect(top(page).getByText('期待')).toBeVisible()

  await page.goto(`${media}?capability=video`)
  await upload(top(page).getByRole('button', { name: '拍摄或选择一段视频' }), { name: 'run.mp4', mimeType: 'video/mp4', buffer: Buffer.from('run') })
  await button(page, '开始分析').click()
  await expect(top(page).getByText('行为识别报告')).toBeVisible()

  // The last result of a sound is found here, and nowhere else.
  await page.goto(media)
  // The address names no capability this time, so the checked radio is the page's own choice.
  await expect(top(page).getByRole('radio', { name: '叫声识别' })).toBeChecked()
  await button(page, '查看报告').click()
  await expect(top(page).getByText('期待')).toBeVisible()
})
