/*
 * Checks that saving happens once, whatever becomes of the answer. Addresses and pets share one
 * scenario, described as data in kinds and run against each fault: fill in the form, set the
 * fault, tap twice, then look for the saved entry and count the posts. The tests after it cover
 * what that scenario can't: an entry that looks like the lost one, a list that can't be read,
 * forms that must ask before sending again, and leaving while a save is under way. Faults are set
 * after the form is filled in, just before saving.
 */
import type { Page } from '@playwright/test'
import { areaNamed } from '../../demo/data/areas'
import { type AnswerFault, button, expect, playAnswer, test, top } from './support/app'

/**
 * Matches every row that contains the label, so a label has to be unique among the rows of its
 * form.
 */
const row = (page: Page, label: string) => top(page).locator('.fact-row').filter({ hasText: label })

/**
 * What the shared scenario needs to know of one kind of entry. It goes to from, then calls open
 * and fill, and taps the button. reopen is used for the late answer alone, and path is where the
 * posts are counted.
 */
interface Saved {
  member: number
  /** The page that shows what was saved. */
  from: string
  open: (page: Page) => Promise<unknown>
  /** Leaves the form and opens it again. */
  reopen: (page: Page) => Promise<unknown>
  fill: (page: Page) => Promise<unknown>
  button: string
  path: string
  /** What shows that it was saved. */
  shown: string | RegExp
}

/**
 * The keys become part of the test names.
 */
const kinds: Record<string, Saved> = {
  'an address': {
    member: 3,
    from: '/app/pages/member/address',
    open: page => top(page).getByText('新增收货地址').click(),
    // Unlike the pet's form, this one is filled in again after it was opened anew. Referring to
    // kinds inside its own value works because the function runs long after kinds is assigned.
    reopen: async (page) => {
      await page.goBack()
      await top(page).getByText('新增收货地址').click()
      await kinds['an address'].fill(page)
    },
    fill: async (page) => {
      await row(page, '收货人').locator('input').fill('米米')
      await row(page, '手机号码').locator('input').fill('13700001111')
      await row(page, '详细地址').locator('textarea').fill('榆荫路20号')
      await top(page).getByRole('button', { name: '请选择地区' }).click()
      // From province to city to district: the order matters, as each choice decides what can be
      // chosen next.
      for (const area of ['浙江省', '杭州市', '临平区']) await page.getByRole('option', { name: area }).click()
    },
    button: '保存',
    path: 'member/address',
    shown: '浙江省杭州市临平区榆荫路20号',
  },
  'a pet': {
    member: 2,
    from: '/addon/pet_ai/pages/home/index',
    open: page => top(page).getByText('立即建档').click(),
    // The app is started anew: what was filled in is still there.
    reopen: page => page.goto('/addon/pet_ai/pages/pet/index'),
    // Every detail has its own dialog. Date and weight are confirmed as the dialogs offer them,
    // since the test doesn't depend on their values.
    fill: async (page) => {
      await top(page).getByText('请输入爱宠名称').click()
      await page.getByRole('dialog', { name: '编辑宠物昵称' }).getByRole('textbox').fill('年糕')
      await page.getByText('确定昵称').click()
      await top(page).getByText('请选择爱宠品种').click()
      await page.getByRole('dialog', { name: '选择宠物品种' }).getByText('狸花猫').first().click()
      await top(page).getByText('选择 ta 的出生日期').click()
      await page.getByRole('dialog', { name: '选择日期' }).getByText('确定').click()
      await top(page).getByText('请选择爱宠体重（kg）').click()
      await page.getByRole('dialog', { name: '选择体重' }).getByText('确定').click()
    },
    button: '保存档案',
    path: 'pet/pet',
    // On the page before the form, or on the hub when there is none.
    shown: /今天年糕还好吗？|年糕 · /,
  },
}

// Two kinds and three faults make six tests.
for (const [kind, { member, from, open, reopen, fill, button, path, shown }] of Object.entries(kinds)) {
  // satisfies checks the names against AnswerFault and keeps them as literals, so a mistyped fault
  // doesn't compile.
  for (const how of ['lost', 'a code 502', 'late'] satisfies AnswerFault[]) {
    test(`${kind} whose answer is ${how} is saved once and shown as saved`, async ({ page, shop, loginAs }) => {
      await loginAs(member)
      await page.goto(from)
      await open(page)
      await fill(page)
      // Has to stand before the tap. The returned function lets a late answer go and is called in
      // that case alone.
      const release = await playAnswer(page, path, how)
      const save = () => top(page).getByRole('button', { name: button, exact: true })
      // The second tap comes while the first is under way and must not lead to a second post.
      await save().dblclick()
      if (how === 'late') {
        // The form is left only after the shop has the request, so that the entry exists when the
        // form is opened again.
        await expect.poll(() => shop.posts(path)).toBe(1)
        await reopen(page)
        // Once it is known to be there, the form leads on by itself.
        release()
      }
      // Exactly one: an entry saved twice would show twice.
      await expect(top(page).getByText(shown)).toHaveCount(1)
      expect(await shop.posts(path)).toBe(1)
    })
  }
}

test('an address that never arrived isn\'t taken for the one of the same street in another district', async ({ page, shop, loginAs }) => {
  const { from, open, fill, path, shown } = kinds['an address']!
  await loginAs(3)
  // Same name, phone and street as the form will send. Only the district differs, so a comparison
  // that leaves it out would take this entry for the new one.
  const other = { name: '米米', mobile: '13700001111', address: '榆荫路20号', ...areaNamed('浙江省', '杭州市', '西湖区') }
  await shop.api('POST', path, other, 3)
  await page.goto(from)
  await open(page)
  await fill(page)
  // Without done, the shop answers 502 and has saved nothing, unlike the lost answers elsewhere.
  await shop.trouble({ path, method: 'POST', text: '', status: 502, times: 1 })
  await button(page, '保存').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // The first attempt left nothing behind, so this tap has to send again rather than lead on.
  await button(page, '保存').click()
  await expect(top(page).getByText(shown)).toBeVisible()
  await expect(top(page).getByText('浙江省杭州市西湖区榆荫路20号')).toBeVisible()
  // The address made beforehand and the new one. One would mean that the form mistook the other
  // for its own, three that it saved twice.
  expect(await shop.api('GET', path, undefined, 3)).toHaveLength(2)
})

test('who doesn\'t know whether a pet was added finds all of them, and is asked until they were read', async ({ page, shop, loginAs }) => {
  const { fill, path } = kinds['a pet']!
  await loginAs(1)
  await page.goto('/addon/pet_ai/pages/home/index')
  await top(page).getByText('管理').click()
  await fill(page)
  // No times, so the list stays unreadable until the faults are cleared. The app can't find out by
  // itself whether the pet was added.
  const noList = { path: 'pet/pet/list', text: '', status: 502 }
  // The pet is added, but its answer is lost.
  await shop.trouble({ path, method: 'POST', done: true, text: '', status: 502, times: 1 }, noList)
  const save = button(page, '保存档案')
  await save.click()
  // The button is free again once the app has given up on the first attempt.
  await expect(save).toBeEnabled()
  // The first round leaves the list unreadable, so looking settles nothing and the next tap must
  // ask again. In the second round the list can be read.
  for (const isRead of [false, true]) {
    await save.click()
    const look = page.getByText('去看看', { exact: true })
    await expect(look).toBeVisible()
    // Cleared when the question already shows. Earlier, the tap itself could have read the list.
    if (isRead) await shop.trouble()
    await look.click()
    await expect(page).toHaveURL(/pet-life/)
    // Beside the one that had this name before.
    if (isRead) await expect(button(page, '年糕')).toHaveCount(2)
    else await expect(button(page, '重新加载')).toBeVisible()
    await page.goBack()
  }
  // Three taps on the button, one pet sent.
  expect(await shop.posts(path)).toBe(1)
})

const RECORD = 'diy/form/record'

for (const how of ['lost', 'late'] satisfies AnswerFault[]) {
  test(`a form whose answer is ${how} isn't sent again without a question, though it was closed meanwhile`, async ({ page, shop, loginAs }) => {
    await loginAs(1)
    await page.goto('/app/pages/index/index')
    await page.goto('/app/pages/index/diy_form?form_id=2')
    const send = () => top(page).getByRole('button', { name: '提交', exact: true })
    await row(page, '宠物名字').locator('input').fill('年糕')
    await page.getByRole('radio', { name: '已接种' }).click()
    await row(page, '预约日期').click()
    await page.getByRole('dialog', { name: '预约日期' }).getByText('确定').click()
    // The function that would release a late answer isn't kept, so in that case none arrives while
    // the form is closed and opened again.
    await playAnswer(page, RECORD, how)
    await send().dblclick()
    await expect.poll(() => shop.posts(RECORD)).toBe(1)
    // For the late answer there is no message to wait for, as the app is still waiting itself.
    if (how === 'lost') await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()

    // Both the entries and the knowledge of an unanswered sending have to outlast the reload, or
    // the form would send again unasked.
    await page.reload()
    await expect(row(page, '宠物名字').locator('input')).toHaveValue('年糕')
    await send().click()
    await expect(page.getByText('上次没有收到结果，可能已经成功。请先核对，确定要再提交一次吗？')).toBeVisible()
    // Declining must leave the count at one.
    await page.getByText('取消').click()
    expect(await shop.posts(RECORD)).toBe(1)
  })
}

test('the member\'s own form becomes one record, however often it is saved', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto('/app/pages/member/personal')
  await page.getByText('去填写').click()
  await row(page, '真实姓名').locator('input').fill('周屿')
  await row(page, '紧急联系').locator('input').fill('13912348802')
  await playAnswer(page, RECORD, 'lost')
  const save = top(page).getByRole('button', { name: '保存' })
  await save.click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // The changed name makes the second save recognisable, so finding it proves more than that the
  // first one got through.
  await row(page, '真实姓名').locator('input').fill('周小屿')
  await save.click()
  await expect(top(page).getByText('周小屿')).toBeVisible()
  // Readings are left out. The second save must change the record that the lost answer was about,
  // so PUT follows POST instead of another POST.
  expect((await shop.log(RECORD)).map(({ method }) => method).filter(method => method !== 'GET')).toEqual(['POST', 'PUT'])
})

test('who turns back before an address is saved finds it saved, and in the list', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/address')
  await top(page).getByText('编辑').first().click()
  await top(page).getByLabel('收货人').fill('林小满妈妈')
  // Set after the form has been opened, so that the delay of a second falls on what follows the
  // tap on save.
  await shop.trouble({ path: 'member/address/1', late: 1000, times: 1 })
  // Listens before the tap, because a request that is already out would be missed.
  const reading = page.waitForRequest(/member\/address\/1/)
  await button(page, '保存').click()
  await reading
  // Goes back while the answer is still out. The list was loaded with the old name and has to show
  // the new one all the same.
  await page.goBack()
  await expect(top(page).getByText('林小满妈妈')).toBeVisible()
})
