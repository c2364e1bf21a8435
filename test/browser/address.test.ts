/*
 * Browser tests of a member's addresses: creating one through the area picker, filling the area
 * from a map, switching the default off and deleting. Each logs in first and works through the
 * visible page. Where the screen alone can't prove the result, the shop's API or its request log
 * is asked as well.
 */
import { expect, playAnswer, test } from './support/app'

test('a new address is saved, listed and opened again with its area', async ({ page, loginAs }) => {
  await loginAs(3)
  await page.goto('/app/pages/member/address')
  await expect(page.getByText('暂无收货地址，请先创建地址')).toBeVisible()
  await page.getByText('新增收货地址').click()

  // Saved while still empty, to see the form refuse. The hint may stand on the page more than
  // once, hence the check for "not zero" instead of a visible one.
  await page.getByText('保存', { exact: true }).click()
  await expect(page.getByText('请输入收货人姓名')).not.toHaveCount(0)
  const field = (label: string) => page.getByLabel(label, { exact: true })
  await field('收货人').fill('米米')
  await field('手机号码').focus()
  // Puts the whole text in at once, as a paste would, with country code and spaces. The save
  // further down only works if the form copes with that.
  await page.keyboard.insertText('+86 137 0000 1111')
  await field('详细地址').fill('榆荫路20号')
  await expect(field('详细地址')).toBeVisible()
  await page.getByText('选择地区', { exact: true }).click()
  // The order counts: each choice opens the level below it.
  for (const area of ['浙江省', '杭州市', '临平区']) await page.getByRole('option', { name: area }).click()
  await expect(page.getByRole('button', { name: '浙江省杭州市临平区' })).toBeVisible()
  await page.getByText('保存', { exact: true }).click()

  await expect(page.getByText('浙江省杭州市临平区榆荫路20号')).toBeVisible()
  await page.getByText('编辑', { exact: true }).click()
  await page.getByRole('button', { name: '浙江省杭州市临平区' }).click()
  // Opened again, the picker has to start from the saved area, with the district marked and all
  // three levels in the tabs.
  await expect(page.getByRole('option', { name: '临平区' })).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByRole('tab')).toHaveText(['浙江省', '杭州市', '临平区'])

  // Behind the open areas, form and list each stand once in the way back.
  await page.goBack()
  // The first step back closes only the picker; the second leaves the form for the list.
  await expect(page.getByRole('tab')).toHaveCount(0)
  await page.goBack()
  await expect(page.getByText('新增收货地址')).toBeVisible()
})

test('a point on the map gives the address its area', async ({ page, context, loginAs }) => {
  await context.grantPermissions(['geolocation'])
  // Position and permission are set before the page opens, so the browser can answer without
  // asking.
  await context.setGeolocation({ latitude: 31.2, longitude: 121.44 })
  await loginAs(3)
  await page.goto('/app/pages/member/address_edit')
  await page.getByRole('button', { name: '定位' }).click()
  // The map lives in an iframe, which locators of the page itself don't reach into.
  await page.frameLocator('iframe[title="地图"]').getByText('选这里').click()
  // Province and city carry the same name here, so it stands twice.
  await expect(page.getByRole('button', { name: '上海市上海市黄浦区' })).toBeVisible()
})

test('the default address shows as one, also where the server writes it as true', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  const [listed] = await shop.api<{ id: number }[]>('GET', 'member/address', undefined, 1)
  const address = `member/address/${listed!.id}`
  const stored = await shop.api<object>('GET', address, undefined, 1)
  // The real address is sent back with one field changed, so that only the boolean differs from a
  // normal answer.
  await shop.trouble({ path: address, method: 'GET', data: { ...stored, is_default: true } })
  await page.goto(`/app/pages/member/address_edit?id=${listed!.id}`)
  const isDefault = page.getByRole('switch', { name: '默认' })
  await expect(isDefault).toBeChecked()
  await expect(isDefault.locator('.is-checked')).toBeVisible()
  await isDefault.click()
  await expect(isDefault).not.toBeChecked()
  await page.getByText('保存', { exact: true }).click()
  // Polled, because the request goes out some time after the click. Though the flag came as true,
  // it has to go back as the number 0.
  await expect.poll(async () => (await shop.log(address)).find(({ method }) => method === 'PUT')?.body).toMatchObject({ is_default: 0 })
})

test('an address is deleted, also while another one becomes the default', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/address')
  const remove = page.getByRole('button', { name: '删除' })
  await expect(remove.first()).toBeVisible()
  const before = await remove.count()
  // Holds the answer about the new default back until `release` is called, so that the deletion is
  // confirmed while the change is still under way.
  const release = await playAnswer(page, 'member/address/*', 'late')
  await page.getByText('设为默认', { exact: true }).last().click()
  await remove.last().click()
  await page.locator('uni-modal').getByText('删除', { exact: true }).click()
  await release()
  await expect(remove).toHaveCount(before - 1)
  // The shop is asked too: a row that only vanished from the screen would pass the check before.
  expect(await shop.api<unknown[]>('GET', 'member/address', undefined, 1)).toHaveLength(before - 1)
})
