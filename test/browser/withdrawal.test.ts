/*
 * Walks through withdrawals as a member sees them: choosing a way and an account, giving an
 * amount, answering the question, cancelling. What the page says is compared with what the server
 * holds, and the number of posts shows whether money was asked for once, twice or not at all.
 * Several tests lose an answer or make a request fail at a chosen moment, so the order of those
 * lines and the taps around them matters. Each test starts logged in as member 1, whom the direct
 * calls to the server name as well.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, test, top, upload } from './support/app'

const PAGES = '/app/pages/member'

const way = (page: Page, name: string) => top(page).getByRole('radio', { name })
const field = (page: Page, label: string) => top(page).getByLabel(label, { exact: true })
/**
 * Gives back the promise of the expectation, so a caller who forgets await checks nothing.
 */
const said = (page: Page, text: string) => expect(page.locator('uni-toast').getByText(text)).toBeVisible()
const answer = (page: Page, text: string) => page.locator('uni-modal').getByText(text, { exact: true }).click()

interface Holding { money: string; commission: string }
interface Rows { data: { money: string; status: string; transfer_account: string }[]; total: number }

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('money goes to a new bank card; taken back, it is there again', async ({ page, shop }) => {
  const held = () => shop.api<Holding>('GET', 'member/member', undefined, 1)
  await page.goto(`${PAGES}/balance`)
  await button(page, '提现').click()
  await button(page, '立即提现').click()
  await said(page, '请选择提现方式')

  await way(page, '提现至银行卡').click()
  await top(page).getByText('去添加').click()
  await button(page, '保存').click()
  await said(page, '请输入持卡人姓名')
  await field(page, '持卡人姓名').fill('林小满')
  await field(page, '银行名称').fill('招商银行')
  // Typed with spaces, the number is expected without them further down.
  await field(page, '银行卡号').fill('6214 8302 1234 6207')
  await button(page, '保存').click()
  await expect(top(page).getByText('招商银行储蓄卡（6207）')).toBeVisible()

  // Each amount breaks one rule: none given, three decimals, one cent more than the 100.00 there
  // is, and less than the minimum. The messages differ, so a toast left from the round before
  // can't pass for the next.
  for (const [money, fault] of [['', '请输入提现金额'], ['12.345', '提现金额格式错误'], ['100.01', '提现金额超出可提现金额'], ['9', '提现金额小于最低提现金额']]) {
    await field(page, '提现金额').fill(money!)
    await button(page, '立即提现').click()
    await said(page, fault!)
  }
  await field(page, '提现金额').fill('15')
  await button(page, '立即提现').click()
  await answer(page, '取消')
  expect(await shop.posts('member/cash_out')).toBe(0)
  await top(page).getByText('全部提现').click()
  // Two quick taps have to end in a single post, which is counted below.
  await button(page, '立即提现').dblclick()
  await expect(top(page).getByText('待审核')).toBeVisible()
  await expect(top(page).getByText('6214830212346207')).toBeVisible()
  expect(await shop.posts('member/cash_out')).toBe(1)
  // The money leaves the balance with the application, while it still waits for approval;
  // cancelling has to bring it back.
  expect(await held()).toMatchObject({ money: '0.00' })

  await button(page, '取消提现').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已取消')).toBeVisible()
  expect(await held()).toMatchObject({ money: '100.00' })
  await page.goBack()
  await expect(top(page).getByText('￥100.00')).toBeVisible()
  await expect(top(page).getByText('+100.00')).toBeVisible()
})

test('who goes back from a question is on the form again, and is asked anew on the next one', async ({ page, shop }) => {
  await page.goto(`${PAGES}/commission`)
  // The first round backs out of the question and then out of the form. The second stops with the
  // question open, so that it can be answered after the count of posts has been found to be 0.
  for (const last of [false, true]) {
    await button(page, '提现').click()
    await way(page, '提现至鹤川通').click()
    await field(page, '提现金额').fill('15')
    await button(page, '立即提现').click()
    await expect(page.locator('uni-modal')).toContainText('手续费')
    if (last) break
    await page.goBack()
    await expect(page.locator('uni-modal')).toBeHidden()
    await expect(button(page, '立即提现')).toBeEnabled()
    await page.goBack()
    await expect(button(page, '转入余额')).toBeVisible()
  }
  expect(await shop.posts('member/cash_out')).toBe(0)
  await answer(page, '继续提现')
  await expect(top(page).getByText('待审核')).toBeVisible()
})

test('a withdrawal without an answer is asked for once, and looked for among the others', async ({ page, shop }) => {
  await page.goto(`${PAGES}/commission`)
  await button(page, '提现').click()
  await way(page, '提现至鹤川通').click()
  await field(page, '提现金额').fill('30')
  // Has to be set before the tap. The server still books the withdrawal; only the page doesn't
  // hear of it, as the sums at the end show.
  await playAnswer(page, 'member/cash_out', 'lost')
  await button(page, '立即提现').click()
  await said(page, '没有收到结果')
  await expect(top(page).getByText('可提现佣金')).toContainText('56.40')
  // The same amount again: the page must now offer to look at the withdrawals instead of sending a
  // second one. A second 30 would have left 26.40 of the 56.40.
  await field(page, '提现金额').fill('30')
  await button(page, '立即提现').click()
  await answer(page, '去看看')
  await expect(top(page).getByText('30.00')).toBeVisible()
  await page.goBack()
  await expect(field(page, '提现金额')).toHaveValue('')
  expect(await shop.posts('member/cash_out')).toBe(1)
  expect(await shop.api('GET', 'member/member', undefined, 1)).toMatchObject({ commission: '56.40', commission_cash_outing: '50.00' })
})

test('a chosen account comes back to the withdrawal; a deleted one is gone from it', async ({ page, shop }) => {
  const add = (account_no: string) => shop.api('POST', 'member/cashout_account', { account_type: 'bank', realname: '林小满', bank_name: '中国银行', account_no }, 1)
  await add('6217000000001111')
  await add('6217000000002222')
  await page.goto(`${PAGES}/apply_cash_out`)
  await way(page, '提现至银行卡').click()
  await expect(top(page).getByText('（1111）')).toBeVisible()
  await top(page).getByText('更换').click()
  await top(page).getByText('尾号2222').click()
  await expect(top(page).getByText('（2222）')).toBeVisible()

  await top(page).getByText('更换').click()
  // The last entry is the chosen account, added second. With it gone, the form has to fall back to
  // the other one.
  await button(page, '编辑').last().click()
  await button(page, '删除').click()
  await answer(page, '删除')
  await expect(top(page).getByText('尾号1111')).toBeVisible()
  await expect(top(page).getByText('尾号2222')).toBeHidden()
  await page.goBack()
  await expect(top(page).getByText('（1111）')).toBeVisible()
})

test('no money goes to another card than the chosen one, while that can\'t be read', async ({ page, shop }) => {
  const add = (account_no: string) => shop.api<{ id: number }>('POST', 'member/cashout_account', { account_type: 'bank', realname: '林小满', bank_name: '中国银行', account_no }, 1)
  await add('6217000000001111')
  const { id } = await add('6217000000002222')
  await page.goto(`${PAGES}/apply_cash_out`)
  await way(page, '提现至银行卡').click()
  await field(page, '提现金额').fill('40')
  await top(page).getByText('更换').click()
  // Set only once the list of accounts is open, so that the list loads and just the reading of the
  // chosen account fails.
  await shop.trouble({ path: `member/cashout_account/${id}`, text: '', status: 502 })
  await top(page).getByText('尾号2222').click()
  await button(page, '立即提现').click()
  await said(page, '请求失败')
  await shop.trouble()
  // Until now the card before the chosen one has stood there.
  await button(page, '立即提现').click()
  await said(page, '收款账户有变化')
  expect(await shop.posts('member/cash_out')).toBe(0)
  await button(page, '立即提现').click()
  await expect(top(page).getByText('6217000000002222')).toBeVisible()
})

test('a payment code is added once although its answer was lost', async ({ page, shop }) => {
  await page.goto(`${PAGES}/account?type=wechat_code`)
  await button(page, '添加微信收款码').click()
  await field(page, '微信账号').fill('lin-xiaoman')
  await button(page, '保存').click()
  await said(page, '请上传微信收款码')
  await upload(button(page, '添加图片'))
  await playAnswer(page, 'member/cashout_account', 'lost')
  await button(page, '保存').click()
  await expect(top(page).getByText('lin-xiaoman')).toBeVisible()
  // One account was there before, so a code added twice would make three.
  expect((await shop.api<unknown[]>('GET', 'member/cashout_account', undefined, 1))).toHaveLength(2)
})

test('the list cancels what waits, and a refusal says why', async ({ page, shop }) => {
  await page.goto(`${PAGES}/cash_out`)
  // The cancelling is done although its answer is lost, so the page has to find out by itself that
  // the button must go.
  await playAnswer(page, 'member/cash_out/7/cancel', 'lost')
  await button(page, '取消申请').click()
  await answer(page, '确定')
  await expect(button(page, '取消申请')).toBeHidden()
  expect((await shop.api<Rows>('GET', 'member/cash_out?account_type=money', undefined, 1)).data[0]).toMatchObject({ status: 'cancelled' })
  await top(page).getByText('已拒绝').click()
  await expect(top(page).getByText('收款人姓名与银行卡户名不一致')).toBeVisible()
  await expect(button(page, '提现')).toBeVisible()
})
