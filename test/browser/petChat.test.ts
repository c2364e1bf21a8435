/*
 * Drives the chat page through whole conversations: making a pet, asking, waiting, stopping,
 * asking again and reading back through a long history. Late, failing or made-up answers are set
 * with playAnswer or shop.trouble before the tap they are meant for, and a bare shop.trouble()
 * brings back the usual ones. The page is then held against the log, where a path that ends in
 * /message is a question, so a question sent twice or not at all is noticed even if the screen
 * looks right. Several tests check the scroll position as well, because an answer that arrives
 * mustn't move what is being read.
 */
import type { Page } from '@playwright/test'
import { expect, placeOf, playAnswer, signIn, test } from './support/app'

const chat = '/addon/pet_ai/pages/ai-chat/index'
const box = (page: Page) => page.locator('textarea')
const sendButton = (page: Page) => page.getByRole('button', { name: '发送消息' })

/**
 * Goes by the ending because the conversation's id stands in the middle of the path. Reading a
 * history ends in /messages and so isn't counted.
 */
const asked = async (shop: { log: () => Promise<{ path: string }[]> }) => (await shop.log()).filter(({ path }) => path.endsWith('/message')).length

/**
 * Comes back once the button is tapped, not once there is an answer; the caller waits for what it
 * expects. Whatever stood in the box is replaced.
 */
async function ask(page: Page, question: string) {
  await box(page).fill(question)
  await sendButton(page).click()
}

test('a member without pets tells of the first one and asks about it', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(chat)
  await expect(page.getByText('还没有宠物档案，建档后即可开始对话。')).toBeVisible()
  await page.getByText('立即建档').click()

  await page.getByText('请输入爱宠名称').click()
  await page.getByRole('dialog', { name: '编辑宠物昵称' }).getByRole('textbox').fill('豆豆')
  await page.getByText('确定昵称').click()
  await page.getByText('请选择爱宠品种').click()
  const breeds = page.getByRole('dialog', { name: '选择宠物品种' })
  await breeds.getByText('狗狗').click()
  await breeds.getByText('柯基').first().click()
  await page.getByText('选择 ta 的出生日期').click()
  // Neither this wheel nor the one for the weight is turned: confirming takes the value it opens
  // with.
  await page.getByRole('dialog', { name: '选择日期' }).getByText('确定').click()
  await page.getByText('请选择爱宠体重（kg）').click()
  await page.getByRole('dialog', { name: '选择体重' }).getByText('确定').click()
  await page.getByText('保存档案').click()

  await expect(page.getByText('我是豆豆的养宠管家—蓝榆舍')).toBeVisible()
  // The answer is held until comes() is called, so the waiting state can't pass before the next
  // two checks have looked at it.
  const comes = await playAnswer(page, 'pet/ai/conversation/*/message', 'late')
  await ask(page, '豆豆吐了两次，要紧吗？')
  await expect(page.getByText('正在生成中')).toBeInViewport()
  await expect(box(page)).toBeDisabled()
  await comes()
  await expect(page.getByRole('heading', { name: '先看这三点' })).toBeInViewport()
  // The computed weight shows that the word is really drawn bold, which its text alone wouldn't
  // tell.
  await expect(page.getByText('精神：', { exact: true })).toHaveCSS('font-weight', '600')
  await expect(page.getByText('健康提示')).toBeVisible()
  await expect(page.getByText('换粮七日过渡法')).toBeVisible()
  await expect(box(page)).toHaveValue('')

  // Leaves the log with nothing but what the next question sends.
  await shop.clearLog()
  await ask(page, '今天天气怎么样')
  await expect(page.getByText('我是宠物 AI 管家，只解答宠物养护、健康、行为相关的问题。')).toBeInViewport()
  // A question off the subject is answered without any request to pet/ai. Its text stays in the
  // box to be reworded, while the answered question above left the box empty.
  expect((await shop.log()).filter(({ path }) => path.startsWith('pet/ai'))).toEqual([])
  await expect(box(page)).toHaveValue('今天天气怎么样')
})

test('an earlier conversation opens at its newest message; one that can\'t be read says so', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(chat)
  await page.getByRole('button', { name: '打开对话历史' }).click()
  // The pattern covers the messages of a conversation, not the list of conversations, so the same
  // entry can be tapped again after the failure.
  await shop.trouble({ path: 'pet/ai/conversation/*/messages', code: 0, msg: '稍后再试' })
  await page.getByText('训练豆豆不扑人').click()
  await expect(page.getByText('对话记录加载失败，请重新尝试。')).toBeVisible()
  await shop.trouble()
  await page.getByText('训练豆豆不扑人').click()
  await expect(page.getByText('第48天的练习')).toBeInViewport()

  // Of its 96 messages those before come as one scrolls up, and the one under the finger stays.
  const asked = async () => (await shop.log('pet/ai/conversation/c1/messages')).slice(1).map(({ query }) => query.page)
  // The numbers fit 96 messages at two a day and thirty a page: page 4 would hold days 46 to 48,
  // page 3 days 31 to 45 and page 2 days 16 to 30. The last page is short, so the one before it is
  // read as well.
  expect(await asked()).toEqual(['3', '4'])
  const first = page.getByText('第31天，')
  await first.scrollIntoViewIfNeeded()
  // The wheel scrolls what lies under the pointer, so the pointer goes over the conversation
  // first.
  await page.mouse.move(200, 400)
  await page.mouse.wheel(0, -3000)
  // Attached is enough for day 16, which is put in above. Day 31 has to remain in view although
  // the content over it has grown.
  await expect(page.getByText('第16天，')).toBeAttached()
  await expect(first).toBeInViewport()
  expect(await asked()).toEqual(['3', '4', '2'])

  // Also for who has scrolled on before they come.
  await shop.trouble({ path: 'pet/ai/conversation/*/messages', late: 2500 })
  // One turn of the wheel may not get far enough to ask for more, so the block is repeated until
  // the loading note shows. The short limit of 500 lets a failed try end long before the delay of
  // 2500 is over.
  await expect(async () => {
    await page.mouse.wheel(0, -9000)
    await expect(page.getByText('加载中')).toBeVisible({ timeout: 500 })
  }).toPass()
  const read = page.getByText('第20天，')
  await read.scrollIntoViewIfNeeded()
  // Hides the imported placeOf within this test. The top edge is rounded so that a fraction of a
  // pixel doesn't count as a move.
  const placeOf = async () => Math.round((await read.boundingBox())!.y)
  // Measured while the older messages are still on their way. Once day 1 is there, day 20 must be
  // at the same height; the poll leaves the page a moment to make up for the added content.
  const place = await placeOf()
  await expect(page.getByText('第1天，')).toBeAttached()
  await expect.poll(placeOf).toBe(place)
  await shop.trouble()

  await page.getByRole('button', { name: '打开对话历史' }).click()
  const entry = page.getByRole('button').filter({ hasText: '训练豆豆不扑人' })
  await entry.getByRole('button', { name: '删除对话' }).click()
  await page.getByText('删除', { exact: true }).click()
  await expect(entry).toHaveCount(0)
  await page.getByRole('button', { name: '关闭对话历史' }).click()
  await expect(page.getByText('你可以试着问我')).toBeVisible()
})

test('without a card or points a sheet tells so, and the question stays', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await shop.api('POST', 'pet/pet', { name: '小黑', species: 'cat' }, 3)
  await page.goto(chat)
  await ask(page, '小黑不吃饭怎么办')
  await expect(page.getByText('开通 AI 会员，解锁智能服务')).toBeVisible()
  // The question is stopped before anything under pet/ai is asked.
  expect((await shop.log()).filter(({ path }) => path.startsWith('pet/ai'))).toEqual([])
  await page.getByText('立即开通').click()
  await expect(page).toHaveURL(/ai_member_card\/pages\/card\/purchase/)
  await page.goBack()
  await expect(box(page)).toHaveValue('小黑不吃饭怎么办')

  // The server has the last word on both, also when a question is asked again.
  await shop.trouble({ path: 'ai_member_card/card/my_summary', code: 0 })
  await ask(page, '演示积分不足')
  const points = page.getByRole('dialog', { name: '积分不足' })
  await points.getByText('取消').click()
  // The first sheet has to be gone, or the step after the second try could find it and pass
  // without a new one.
  await expect(points).toBeHidden()
  await page.getByRole('button', { name: '重新生成' }).click()
  await points.getByText('去购买').click()
  await expect(page).toHaveURL(/ai_member_card\/pages\/card\/purchase/)
  // The server's code is meant for the program; the member reads the sheet's own words.
  await expect(page.getByText('PET_AI')).toHaveCount(0)
})

test('a half-written question outlives a suggested one; a stopped and a failed answer are asked for again', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(chat)
  await box(page).fill('豆豆昨天晚上')
  // The delay is spent on one request, the suggested question, and leaves time to tap 停止生成 before
  // its answer is there.
  await shop.trouble({ path: 'pet/ai/conversation/*/message', late: 3000, times: 1 })
  await page.getByText('换粮或添加零食时，怎样循序过渡？').click()
  await page.getByText('停止生成').click()
  await expect(box(page)).toHaveValue('豆豆昨天晚上')
  await shop.trouble({ path: 'pet/ai/conversation/*/message', code: 0, msg: '小管家正忙' })
  await page.getByRole('button', { name: '继续生成' }).click()
  const again = page.getByRole('button', { name: '重新生成' })
  await expect(again).toBeVisible()
  await shop.trouble()
  await again.click()
  await expect(page.getByText('七天过渡')).toBeVisible()
  const asked = (await shop.log()).filter(({ path }) => path.endsWith('/message')).map(({ body }) => (body as { request_id: string }).request_id)
  // The suggested question, 继续生成 and 重新生成 each send a message. A Set drops repeats, so one shared
  // request_id gives 1, where a fresh id for each try would give 3.
  expect(new Set(asked).size).toBe(1)
})

test('a conversation that is opened again while its answer is written asks nothing twice', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(chat)
  await ask(page, '豆豆能吃葡萄吗？演示很慢')
  await expect(page.getByText('正在生成中')).toBeVisible()
  // The question must have reached the server before the page is left, or loading the page anew
  // could cut it off.
  await expect.poll(() => asked(shop)).toBe(1)
  await page.goto(chat)
  await page.getByRole('button', { name: '打开对话历史' }).click()
  await page.getByText('豆豆能吃葡萄吗').click()
  await expect(page.getByText('正在生成中')).toBeVisible()
  await expect(page.getByRole('button', { name: '重新生成' })).toHaveCount(0)
  await expect(page.getByText('不能给豆豆吃，这对宠物有毒')).toBeInViewport()
  expect(await asked(shop)).toBe(1)
})

test('a long answer shows its start, an urgent one its warning too, also one that came while another page was open', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(chat)
  // The id goes into the opening words so that the answers can be told apart. Nine characters
  // repeated 200 times make 1800, too long for the start and the end to be on the screen together.
  const answer = (id: number, urgent: boolean) => ({
    path: 'pet/ai/conversation/*/message',
    data: { id, reply: `开头${id}\n\n${'先观察精神和食欲。'.repeat(200)}`, safety_level: 'NOTICE', needs_offline_vet: urgent },
  })
  await shop.trouble(answer(1, false))
  await ask(page, '豆豆吐了')
  await expect(page.getByText('开头1')).toBeInViewport()
  await shop.trouble(answer(2, true))
  await ask(page, '豆豆又吐了')
  // The warning and the first words have to be in view at the same time, not one after the other.
  await expect(page.getByText('建议立即线下就医')).toBeInViewport()
  await expect(page.getByText('开头2')).toBeInViewport()

  await shop.trouble({ ...answer(3, true), late: 1000 })
  // The wait begins before the question is sent, since a response that came earlier would be
  // missed.
  const answered = page.waitForResponse('**/message')
  await ask(page, '豆豆还在吐')
  await page.getByText('添加宠物').click()
  await expect(page.getByText('请输入爱宠名称')).toBeVisible()
  // The way back starts only when the answer has arrived, so that it comes while the other page is
  // open.
  await answered
  await page.goBack()
  // The second answer has left a warning too, so the last one is meant. The question being out of
  // view shows that the page has moved on to the answer.
  await expect(page.getByText('建议立即线下就医').last()).toBeInViewport()
  await expect(page.getByText('豆豆还在吐')).not.toBeInViewport()
})

test('who reads further up stays there when the answer comes; the next question shows again', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(chat)
  await page.getByRole('button', { name: '打开对话历史' }).click()
  await page.getByText('训练豆豆不扑人').click()
  await expect(page.getByText('第48天的练习')).toBeInViewport()

  const comes = await playAnswer(page, 'pet/ai/conversation/*/message', 'late')
  await ask(page, '豆豆吐了两次，要紧吗？')
  await expect(page.getByText('正在生成中')).toBeInViewport()
  const read = page.getByText('第46天，')
  await read.scrollIntoViewIfNeeded()
  // Taken while the answer is still held, so that the place before and after can be compared.
  const before = await placeOf(read)
  await comes()
  // Attached, not in view: the answer is added below while the reader stays at day 46.
  await expect(page.getByText('先看这三点')).toBeAttached()
  expect(await placeOf(read)).toEqual(before)

  await shop.trouble({ path: 'pet/ai/conversation/*/message', code: 0, msg: '小管家正忙' })
  await ask(page, '豆豆还在吐')
  // This button stands at the end of the conversation, so it is in view only if the new question
  // has brought the page down again from day 46.
  await expect(page.getByRole('button', { name: '重新生成' })).toBeInViewport()
})

test('a login that ended meanwhile costs no question', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${chat}?pet_id=2`)
  await shop.trouble({ path: 'pet/ai/*', code: 401 })
  await ask(page, '年糕吐了')
  // The login form has to be there before the trouble is lifted; lifted sooner, the question might
  // simply be answered.
  await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible()
  await shop.trouble()
  await signIn(page, 'linxia')
  // Both the pet chosen by the address and the unsent question have to come through the login.
  await expect(page.getByText('我是年糕的养宠管家—蓝榆舍')).toBeVisible()
  await expect(box(page)).toHaveValue('年糕吐了')
})

test('a pet that isn\'t there leads to the others, and back', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(`${chat}?pet_id=77`)
  await expect(page.getByText('宠物不存在或已被删除，请返回重新选择宠物。')).toBeVisible()
  await page.getByRole('button', { name: '年糕' }).click()
  await expect(page.getByText('我是年糕的养宠管家—蓝榆舍')).toBeVisible()
  await page.reload()
  // Loaded straight from its address, the chat has no earlier page of the app behind it, so the
  // way back has to end at 宠物智能中心.
  await page.getByText('返回上一页').click()
  await expect(page.getByText('宠物智能中心', { exact: true })).toBeVisible()
})
