/*
 * Plays how members become distributors, share goods and invitations, and see their team. The
 * tests arrange what the shop will answer, act on the page, and then compare what it shows with
 * the requests the shop has logged. An answer has to be arranged before the click or load that
 * asks for it. The counted posts prove that a double click or a lost answer sends nothing twice.
 */
import { button, expect, playAnswer, runUntil, signIn, stopClock, test, top } from './support/app'

const PAGES = '/addon/shop_fenxiao/pages'

test('a distributor signs the agreement, and shares a goods by a poster and a link that name her', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await page.getByText('推广中心').click()
  await button(page, '暂不同意').click()
  await expect(page).toHaveURL(/member\/index/)

  await page.getByText('推广中心').click()
  await button(page, '同意并签署').click()
  await expect(page.getByText('请先勾选同意推广协议')).toBeVisible()
  await top(page).getByRole('checkbox').click()
  // The answer to the signing gets lost, yet the dialog has to close and the figures have to
  // appear. The count of 1 below covers the earlier click as well, so signing without the tick
  // must post nothing.
  await playAnswer(page, 'shop_fenxiao/fenxiao/agreement/sign', 'lost')
  await button(page, '同意并签署').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await shop.posts('shop_fenxiao/fenxiao/agreement/sign')).toBe(1)
  await expect(top(page).getByText('326.40')).toBeVisible()

  await top(page).getByRole('link', { name: '推广商品' }).click()
  // Both clicks must lead to a single poster: the log is compared as a whole below, so a second
  // request would fail it.
  await button(page, '赚6.40元').dblclick({ delay: 60 })
  await expect(page.getByRole('dialog').locator('img')).toHaveAttribute('src', /upload\/mine/)
  expect((await shop.log('poster')).map(({ query }) => query)).toEqual([{ id: '0', type: 'fenxiao_goods', param: { sku_id: '102', member_id: '1' } }])
  await page.getByRole('button', { name: '复制小程序链接' }).click()
  await expect.poll(async () => (await shop.log('poster/shortlink'))[0]?.query).toEqual({ page: '/addon/shop/pages/goods/detail', query: '?goods_id=1&mid=1&from=goods' })
  await expect(page).toHaveURL(/shop_fenxiao\/pages\/goods/)
})

test('who opens a shared goods stands in the team of the one who sent it', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1&mid=1&from=goods')
  await expect(top(page).getByText('冻干双拼狗粮').first()).toBeVisible()
  await expect.poll(() => shop.posts('shop_fenxiao/fenxiao_member/bind_pid')).toBe(1)

  // The stored token turns the same browser into member 1 once the next page loads. The tie made
  // above stays in the shop, so her team can now show it.
  await page.evaluate(() => localStorage.setItem('wapToken', 'member-1-test'))
  await page.goto(`${PAGES}/promote`)
  await top(page).getByRole('link', { name: '我的团队人数' }).click()
  await top(page).getByRole('button', { name: '来源' }).click()
  await page.getByRole('radio', { name: '商品分享' }).click()
  await expect(top(page).getByText('米米')).toBeVisible()
  await expect(top(page).getByText('周一航')).toBeHidden()
})

for (const fault of ['late', 'lost'] as const) {
  test(`a member applies once and sees that it is being looked at (answer ${fault})`, async ({ page, shop, loginAs }) => {
    await loginAs(2)
    await page.goto('/app/pages/member/index')
    await page.getByText('推广中心').click()
    await expect(page).toHaveURL(/shop_fenxiao\/pages\/apply/)
    // With a late answer the second click lands while the first post is still open; with a lost
    // one no reply tells the page how it went. Both must end in one post and the same notice.
    const answer = await playAnswer(page, 'shop_fenxiao/apply', fault)
    await button(page, '申请成为服务商').dblclick({ delay: 60 })
    answer()
    await expect(top(page).getByRole('status')).toContainText('申请正在审核')
    await expect(button(page, '申请成为服务商')).toBeHidden()
    expect(await shop.posts('shop_fenxiao/apply')).toBe(1)
    // One step back must reach the member page, so applying may leave no extra page in the
    // history.
    await page.goBack()
    await expect(page).toHaveURL(/member\/index/)
  })
}

test('who is no distributor reads so on the pages of distributors', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  for (const name of ['order', 'card_secret_list', 'level', 'sale_detail?id=1', 'task_detail?id=1', 'promote']) {
    await page.goto(`${PAGES}/${name}`)
    await expect(top(page).getByText('您还不是服务商')).toBeVisible()
    await expect(button(page, '重新加载')).toBeVisible()
  }
  await shop.trouble({ path: 'shop_fenxiao/level', text: '', status: 502 })
  await page.goto(`${PAGES}/level`)
  await expect(button(page, '重新加载')).toBeVisible()
})

test('who may not apply reads why, and who was refused can try again', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto(`${PAGES}/apply`)
  await expect(top(page).getByText('完成首个订单后即可申请')).toBeVisible()
  await expect(button(page, '申请成为服务商')).toHaveAttribute('aria-disabled', 'true')
  // Together these say that she may apply now, and that her last application was refused (-1) with
  // a reason. The reload makes the page ask for both.
  await shop.trouble(
    { path: 'shop_fenxiao/apply/check', data: { is_apply: 1 } },
    { path: 'shop_fenxiao/apply/get_check', data: { status: -1, reason: '资料不完整', create_time: '2025-03-08 09:30:00' } },
  )
  await page.reload()
  await expect(top(page).getByRole('status')).toContainText('资料不完整')
  await expect(button(page, '重新申请')).toHaveAttribute('aria-disabled', 'false')
})

test('an invitation leads to the shop, and what couldn\'t be counted isn\'t 0', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: 'shop_fenxiao/fenxiao/team', text: '', status: 502 })
  await page.goto(`${PAGES}/promote`)
  await expect(top(page).getByRole('link', { name: '我的团队人数' })).toContainText('--')
  await expect(top(page).getByRole('link', { name: '服务商人数' })).toContainText('3')
  await button(page, '邀请好友').click()
  await page.getByRole('button', { name: '复制小程序链接' }).click()
  await expect.poll(async () => (await shop.log('poster/shortlink'))[0]?.query).toEqual({ page: '/addon/shop/pages/index', query: '?mid=1&from=invite' })
})

test('a guest sees the poster of a distributor after the login', async ({ page, shop }) => {
  await page.goto(`${PAGES}/promote_code?id=1&mid=1`)
  await expect(page).toHaveURL(/auth\/index/)
  await signIn(page, 'mimi')
  await expect(page).toHaveURL(/promote_code\?id=1&mid=1/)
  await expect(top(page).getByRole('img', { name: '推广海报' })).toBeVisible()
  // A single entry means that no poster was asked for before the login. It names the member of the
  // link, not the one who has just signed in.
  expect((await shop.log('poster')).map(({ query }) => query.param)).toEqual([{ member_id: '1' }])
})

test('a site without promotion sends people on from the zone, unless they have left it', async ({ page, shop }) => {
  // The shop's own answer is taken and just the addon removed, so that the other settings of the
  // site stay as they are.
  const site = await shop.api<{ site_info: { site_addons: Record<string, unknown> } }>('GET', 'init')
  delete site.site_info.site_addons.shop_fenxiao
  // It comes once the page stands.
  await shop.trouble({ path: 'init', data: site, late: 2500 })
  // The page's wait before it moves on passes only as the test runs the clock. After 3000 ms the
  // first round must stand on the member page; the second went to the categories and must still be
  // there, so leaving has to cancel the move.
  await stopClock(page)
  for (const leaves of [false, true]) {
    await page.goto(`${PAGES}/zone`)
    await runUntil(page, '该站点未安装分销插件')
    if (leaves) await top(page).getByText('分类', { exact: true }).click()
    await page.clock.runFor(3000)
    await expect(page).toHaveURL(leaves ? /category/ : /shop\/pages\/member\/index/)
  }
})
