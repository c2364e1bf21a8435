/*
 * Tests what the assistant remembers about a pet, its reminders and timeline, and the way from the
 * home page to goods for it. Answers are held, lost or refused in the middle of an action, and the
 * tests check that a choice is sent once and that wording survives. When pets are switched or a
 * pet is made past the form, the page has to follow the pet it names. The log and the API settle
 * what reached the server; the page is asked only for what it shows.
 */
import { button, expect, placeOf, playAnswer, signIn, test } from './support/app'

const home = '/addon/pet_ai/pages/home/index'

test('a member decides what the assistant remembers and ticks off what is done', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(home)
  await page.getByRole('link', { name: '记忆' }).click()
  await page.getByText('确认或修改').click()
  const sheet = page.getByRole('dialog', { name: '确认后让 AI 记住' })
  const save = sheet.getByRole('button', { name: '确认记住' })
  await sheet.getByRole('textbox').fill('   ')
  // Three spaces don't count as content. The button tells this through aria-disabled, so the
  // attribute is what is read.
  await expect(save).toHaveAttribute('aria-disabled', 'true')
  await sheet.getByRole('textbox').fill(' 豆豆爱吃鸡肉冻干 ')

  // While it is being saved the sheet stays, and another tap does nothing.
  const release = await playAnswer(page, 'pet/memory/candidate/21/confirm', 'late')
  await save.click()
  // The taps are forced through while the save is held: saving again must send nothing, and
  // cancelling or closing must not take the sheet away.
  for (const name of ['确认记住', '取消', '关闭']) await sheet.getByRole('button', { name }).click({ force: true })
  await expect(sheet).toBeVisible()
  release()
  await expect(sheet).toBeHidden()
  await expect(page.getByText('待你确认')).toBeHidden()
  // One body in spite of the extra tap, with the spaces around the text gone.
  expect((await shop.log('pet/memory/candidate/21/confirm')).map(({ body }) => body)).toEqual([{ content: '豆豆爱吃鸡肉冻干' }])

  const memories = page.getByRole('button', { name: '删除' })
  await expect(memories).toHaveCount(3)
  // The memory just confirmed is expected on top; the API is asked below whether it was really
  // that one that went.
  await memories.first().click()
  // uni-modal is the element of uni-app's own dialog. The search is kept inside it because the
  // list behind has 删除 buttons too.
  await page.locator('uni-modal').getByText('删除', { exact: true }).click()
  await expect(memories).toHaveCount(2)
  expect(await shop.api('GET', 'pet/memory/trusted/list?pet_id=1', undefined, 1)).not.toContainEqual(expect.objectContaining({ content: '豆豆爱吃鸡肉冻干' }))

  await page.getByRole('tab', { name: '提醒' }).click()
  // The reminder has to show as done although the answer never arrives, and the page mustn't send
  // the request again to find out.
  await playAnswer(page, 'pet/reminder/41/complete', 'lost')
  await page.getByText('标记完成').first().click()
  await expect(page.getByText('已完成')).toHaveCount(2)
  expect(await shop.log('pet/reminder/41/complete')).toHaveLength(1)

  // The other pet has none of this.
  await page.getByRole('button', { name: '年糕' }).click()
  await expect(page.getByText('暂无提醒')).toBeVisible()
  await page.getByRole('tab', { name: '记忆' }).click()
  await expect(page.getByText('还没有可信记忆')).toBeVisible()
})

test('a second quick tap doesn\'t answer the next question that moves up', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // Adds a second question to the server's real answer, so that one can move up when the first is
  // gone. The list may come without data, hence the empty array.
  await page.route('**/api/pet/memory/candidate/list?*', async (route) => {
    const answer = await (await route.fetch()).json()
    answer.data = [...answer.data ?? [], { id: 77, pet_id: 1, candidate_type: 'PREFERENCE', content: '豆豆喜欢晒太阳', create_time: 1_780_000_000 }]
    await route.fulfill({ json: answer })
  })
  await page.goto('/addon/pet_ai/pages/pet-life/records?pet_id=1')
  await page.getByRole('tab', { name: '记忆' }).click()
  const no = page.getByRole('button', { name: '不是这样' })
  await expect(no).toHaveCount(2)
  // Measured before the tap, because afterwards the first button is already that of the next
  // question.
  const { x, y, width, height } = await placeOf(no.first())
  // Started without await before the tap, as the shield may be gone by the time a later call from
  // the test got there. The observer waits until the first question's text has left the document,
  // then looks once at what covers the spot.
  const covered = page.evaluate(point => new Promise<boolean>((resolve) => {
    new MutationObserver((_, observer) => {
      if (document.body.textContent!.includes('鸡肉味的冻干')) return
      observer.disconnect()
      resolve(!!document.elementFromPoint(...point)?.closest('.tap-shield'))
    }).observe(document.body, { childList: true, subtree: true })
  }), [x + width / 2, y + height / 2] as [number, number])
  await no.first().click()
  // The spot was covered, one question is left, and one rejection was sent.
  expect([await covered, await no.count(), (await shop.log()).filter(({ path }) => path.endsWith('/reject')).length]).toEqual([true, 1, 1])
  // The list may be on its way again.
  await page.unrouteAll({ behavior: 'wait' })
})

test('what a member has worded for the assistant outlasts a login that ends when it is saved', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/pet_ai/pages/pet-life/records?pet_id=1')
  await page.getByRole('tab', { name: '记忆' }).click()
  await page.getByText('确认或修改').click()
  await page.getByRole('dialog').getByRole('textbox').fill('豆豆对牛肉过敏')
  const path = 'pet/memory/candidate/21/confirm'
  await shop.trouble({ path, code: 401 })
  await button(page, '确认记住').click()
  await expect(page).toHaveURL(/auth/)
  await shop.trouble()
  // Takes the refused attempt out of the log, so that the list below holds only what is sent after
  // signing in.
  await shop.clearLog()
  await signIn(page, 'linxia')
  // Nothing is typed this time: the sheet has to open with the words from before the login.
  await page.getByText('确认或修改').click()
  await button(page, '确认记住').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  // The same words may also stand in a part of the page that isn't shown, so only visible ones are
  // counted.
  await expect(page.getByText('豆豆对牛肉过敏', { exact: true }).filter({ visible: true })).toHaveCount(1)
  expect((await shop.log(path)).map(({ body }) => body)).toEqual([{ content: '豆豆对牛肉过敏' }])
})

test('below a name stands only what belongs to it, in whatever order the answers come', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // The query belongs to the pattern, so the timeline of 豆豆 is held while that of 年糕 comes at
  // once.
  const release = await playAnswer(page, 'pet/timeline/list?pet_id=1', 'late')
  await page.goto('/addon/pet_ai/pages/pet-life/records?pet_id=1')
  await page.getByRole('button', { name: '年糕' }).click()
  await expect(page.getByText('体内驱虫')).toBeVisible()
  // Now the earlier request is answered last. It must not replace what stands below 年糕.
  await release()
  await expect(page.getByText('年糕的记录')).toBeVisible()
  await expect(page.getByText('软便观察中')).toBeHidden()

  // Only the trusted memories fail, and the page has to say so; after 重新加载 the timeline is there
  // too.
  await shop.trouble({ path: 'pet/memory/trusted/list', code: 0, msg: '稍后再试' })
  await page.getByRole('button', { name: '豆豆' }).click()
  await expect(page.getByText('稍后再试')).toBeVisible()
  await shop.trouble()
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(page.getByText('软便观察中')).toBeVisible()
})

test('a member without pets creates the first one on the way to its goods', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(home)
  await page.getByText('适合爱宠的商品').click()
  const gate = page.getByRole('dialog', { name: '首次宠物建档' })
  await gate.getByText('立即建档').click()
  await expect(page.getByText('保存档案')).toBeVisible()
  await shop.api('POST', 'pet/pet', { name: '团子', species: 'cat' }, 2)
  // The goods get no answer while the pet can still be read, so the heading has to name 团子 even
  // though the list below it fails.
  await shop.trouble({ path: 'shop/goods/pages', noAnswer: true })
  await page.goBack()
  await expect(page.getByText('为团子挑选商品')).toBeVisible()
  await expect(gate).toBeHidden()
  await expect(page.getByText('商城商品暂时无法读取')).toBeVisible()
  await shop.trouble()
  await page.getByRole('button', { name: '重新加载' }).click()
  await page.getByRole('link', { name: '剑麻猫爬架' }).click()
  await expect(page).toHaveURL(/goods\/detail\?goods_id=2/)
})
