/*
 * Fills in forms as a member or guest would and checks what is refused, what is sent and what is
 * shown afterwards. The long test walks through the faults one by one; the shorter ones follow
 * entries through a login and changes to the member's own data. At the end real touch events turn
 * the wheels of a date picker, whose speed has to be the same on every machine, so their times are
 * made up and not measured.
 */
import type { BrowserContext, Locator, Page } from '@playwright/test'
import { expect, placeOf, test, upload } from './support/app'

test('a form with every kind of field is refused for each wrong one in turn, sent, and read again', async ({ page, context, loginAs }) => {
  test.slow()
  await context.grantPermissions(['geolocation'])
  // The position is set before the page opens. It lies in Shanghai, which is what the row of the
  // map has to show later.
  await context.setGeolocation({ latitude: 31.2, longitude: 121.44 })
  await loginAs(1)
  await page.goto('/app/pages/index/diy_form?form_id=1')
  const consent = page.getByRole('dialog', { name: '领养信息保护' })
  // Consent is refused at first, so that sending has to ask for it again further down.
  await consent.getByText('取消').click()

  const row = (label: string) => page.locator('.fact-row').filter({ hasText: label })
  const write = (label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text)
  const sheet = (name: string) => page.getByRole('dialog', { name })

  // These two fields may stay empty, but what stands in them has to be right. They are filled
  // wrongly from the start, so their faults turn up when their turn comes.
  await write('邮箱', 'xiaoman@')
  await write('共同领养人', '123')
  // Each pair holds a fault and what mends it, in the order in which the form reports them. Some
  // mend one fault only to cause the next: an empty phone number gives 请填写手机号, 1391234 is too
  // short and gives 请输入正确的手机号, and 139 1234 8802 passes in spite of its spaces. In the same way 99
  // years are refused as more than 60, and a single ticked item as fewer than two.
  const steps: [string, () => Promise<unknown>][] = [
    ['请填写姓名', () => write('姓名', '林小满')],
    ['请填写手机号', () => write('手机号', '1391234')],
    ['请输入正确的手机号', () => write('手机号', '139 1234 8802')],
    ['请输入正确的邮箱', () => write('邮箱', 'xiaoman@example.com')],
    ['请填写身份证号', () => write('身份证号', '330106 1994 0618 004X')],
    ['请输入正确的身份证号', () => write('共同领养人', '330106198902120017')],
    ['请选择居住地址', async () => {
      await row('居住地址').click()
      for (const area of ['浙江省', '杭州市', '余杭区']) await page.getByRole('option', { name: area }).click()
    }],
    ['请填写详细地址', () => write('详细地址', '榆荫路18号')],
    ['请选择住房情况', () => page.getByRole('radio', { name: '自有' }).click()],
    ['请选择已备好的用品', () => page.getByRole('checkbox', { name: '猫粮' }).click()],
    ['请至少选择2项', () => page.getByRole('checkbox', { name: '封窗' }).click()],
    ['请填写养宠年数', () => write('养宠年数', '99')],
    ['不能大于60', () => write('养宠年数', '3')],
    ['请选择接回日期', async () => {
      await row('接回日期').click()
      await sheet('接回日期').getByText('确定').click()
    }],
    ['请选择方便接听', async () => {
      // A start alone isn't enough: the range is refused until it has its end as well, which is
      // the next step.
      await row('方便接听').getByRole('button', { name: '开始' }).click()
      await sheet('方便接听 · 开始').getByText('确定').click()
    }],
    ['请选择开始和结束', async () => {
      await row('方便接听').getByRole('button', { name: '结束' }).click()
      await sheet('方便接听 · 结束').getByText('确定').click()
    }],
    ['请上传居家照片', () => upload(page.getByRole('button', { name: '添加图片' }))],
    ['请先阅读并同意隐私协议', () => page.getByText('我已阅读并同意').click({ position: { x: 5, y: 10 } })],
  ]
  const send = page.getByRole('button', { name: '提交申请' })
  for (const [fault, mend] of steps) {
    await send.click()
    // The fault has to be in the viewport, not merely on the page: in a form this long it would
    // otherwise go unseen.
    await expect(page.getByText(fault, { exact: true })).toBeInViewport()
    await mend()
    // Mending alone must take the message away, before the form is sent again.
    await expect(page.getByText(fault, { exact: true })).toHaveCount(0)
  }

  // What nobody has to fill in.
  await write('微信昵称', '小满')
  await row('小区位置').click()
  await page.frameLocator('iframe').getByText('选这里').click()
  await expect(row('小区位置')).toContainText('上海市')
  await page.getByLabel('名字').fill('年糕')
  await page.getByLabel('品种').fill('狸花猫')
  await upload(page.getByRole('button', { name: '添加视频' }), { name: 'home.mp4', mimeType: 'video/mp4', buffer: Buffer.from('video') })
  await expect(page.getByText('点击可预览视频')).toBeVisible()
  await upload(page.getByRole('button', { name: '选择文件' }), { name: '房东同意书.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') })
  await expect(page.getByText('房东同意书.pdf')).toBeVisible()

  // Whoever hasn't agreed is asked at each try.
  for (const answer of ['取消', '同意']) {
    await send.click()
    await consent.getByText(answer, { exact: true }).click()
    await expect(consent).toBeHidden()
  }
  await send.click()
  // The form itself is in order now; this refusal concerns the number 13912348802, and another
  // number gets through.
  await expect(page.getByText('该手机号已提交过')).toBeVisible()
  await write('手机号', '13812346207')
  await send.click()
  await expect(page.getByText('提交成功')).toBeVisible()

  await page.getByRole('button', { name: '查看详情' }).click()
  // Personal entries are masked: 13812346207 keeps its first three and last four digits, the 18
  // characters of the identity number keep four at either end with ten stars between them. 未填写
  // stands for what was left empty.
  for (const shown of ['林小满', '138****6207', '3301**********004X', '浙江省杭州市余杭区****', '猫粮、封窗', '狸花猫', '房东同意书.pdf', '已同意', '未填写']) {
    await expect(page.getByText(shown).first()).toBeVisible()
  }
  await expect(page.getByText('33010619940618004X')).toHaveCount(0)
})

test('the goods\' form is checked before the login, and its entries are there afterwards', async ({ page }) => {
  await page.goto('/addon/shop/pages/goods/detail?goods_id=20')
  await page.getByText('立即购买').click()
  const sheet = page.getByRole('dialog')
  await sheet.getByText('石墨灰').click()
  const name = sheet.locator('input[maxlength="8"]')
  await expect(name).toBeVisible()
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('请填写宠物名字')).toBeInViewport()
  await name.fill('豆豆')
  await sheet.getByRole('button', { name: '确定' }).click()
  // The missing name was reported while the guest was still on the page; the login comes only once
  // the form is in order.
  await expect(page).toHaveURL(/auth/)

  // The token put into storage takes the place of the login form. The goto() after it loads the
  // app anew, so that it starts as a member.
  await page.evaluate(() => localStorage.setItem('wapToken', 'member-1-test'))
  // This address names a sku_id and the first one a goods_id; the name has to be found again all
  // the same.
  await page.goto('/addon/shop/pages/goods/detail?sku_id=2002')
  await page.getByText('立即购买').click()
  await expect(name).toHaveValue('豆豆')
})

test('the personal page shows what was changed in the member\'s own form', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/personal')
  await page.getByText('更多资料').click()
  // This waits for the stored answers. A tap before they are there could be overwritten by them.
  await expect(page.getByRole('checkbox', { name: '营养' })).toHaveAttribute('aria-checked', 'true')
  await page.getByRole('checkbox', { name: '营养' }).click()
  await page.getByRole('checkbox', { name: '训练' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  // 营养 was taken out and 训练 put in, while 出行 was ticked before and must stay.
  await expect(page.getByText('训练、出行')).toBeVisible()
  await expect(page.getByText('3301**********004X')).toBeVisible()
})

test('a guest who wants to add a picture logs in and finds what was written', async ({ page }) => {
  await page.goto('/app/pages/index/diy_form?form_id=1')
  const name = page.locator('.fact-row').filter({ hasText: '姓名' }).locator('input')
  await page.getByRole('dialog').getByText('同意', { exact: true }).click()
  await name.fill('周一航')
  await page.getByRole('button', { name: '添加图片' }).click()

  await page.getByRole('button', { name: '账号密码登录' }).click()
  await page.locator('uni-input', { hasText: '请输入账号' }).locator('input').fill('zhouyi')
  await page.locator('uni-input', { hasText: '请输入密码' }).locator('input').fill('123456')
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await expect(name).toHaveValue('周一航')
  // The consent was given before the login, and the page must not ask for it a second time.
  await expect(page.getByRole('dialog', { name: '领养信息保护' })).toBeHidden()
})

/** A finger pulls up by these steps, in px and ms. */
async function pull(context: BrowserContext, wheel: Locator, steps: [up: number, after: number][]) {
  const { x, y, width, height } = await placeOf(wheel)
  // Touches with times of their own go through the DevTools protocol, which only Chromium speaks.
  const finger = await context.newCDPSession(wheel.page())
  // As quick on every machine.
  const begin = Date.now() - 2000
  for (const [up, after] of steps) {
    // A time of 0 makes the step a touchStart, so the first step needs it and no other may have
    // it. Up is subtracted because y grows downwards, and the protocol wants seconds.
    await finger.send('Input.dispatchTouchEvent', { type: after ? 'touchMove' : 'touchStart', touchPoints: [{ x: x + width / 2, y: y + height / 2 - up }], timestamp: (begin + after) / 1000 })
  }
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: (begin + steps[steps.length - 1]![1] + 5) / 1000 })
}

async function openDay(page: Page) {
  await page.goto('/app/pages/index/diy_form?form_id=2')
  const day = page.locator('.fact-row').filter({ hasText: '预约日期' })
  await day.click()
  const sheet = page.getByRole('dialog')
  const years = sheet.locator('uni-picker-view-column').first()
  // The sheet has to have come in fully; a wheel measured on its way would be pulled at the wrong
  // place.
  await expect(years).toBeInViewport({ ratio: 1 })
  return { day, sheet, years }
}

test('a day is taken only when its wheel has come to rest', async ({ page, context, loginAs }) => {
  await loginAs(1)
  const { day, sheet, years } = await openDay(page)
  // It turns on by itself.
  await pull(context, years, [[0, 0], [30, 15], [60, 30], [90, 45]])
  await sheet.getByText('确定').click()
  await expect(day).toContainText(/\d{4}-\d\d-\d\d/)
  // The wheel begins at the current year, so finding that year here would mean that the day was
  // taken before the wheel had moved on.
  await expect(day).not.toContainText(String(new Date().getFullYear()))
})

test('a wheel that is left right on a row gives the year that it shows', async ({ page, context, loginAs }) => {
  await loginAs(1)
  const { day, sheet, years } = await openDay(page)
  const row = await years.locator('.wd-picker-view-column__item').first().evaluate(item => item.getBoundingClientRect().height)
  // The finger goes up by exactly one row and then rests for 400 ms, so it leaves without speed.
  // The wheel stays one row further, which is next year.
  await pull(context, years, [[0, 0], [row / 2, 400], [row, 800], [row, 1200]])
  await sheet.getByText('确定').click()
  await expect(day).toContainText(String(new Date().getFullYear() + 1))
})
