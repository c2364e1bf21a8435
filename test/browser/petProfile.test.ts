/*
 * Fills in, changes and deletes a pet's profile through its sheets and wheels, then reads the log
 * or the API to see what was stored. Members without pets start from an empty form or from a pet
 * made over the API, while the tests for member 1 open pet 2. One test stops the clock to fit a
 * tap between the save and the page's leaving, and one ends the login in the middle of a save. In
 * both, the PUT requests in the log are what counts, since the page alone doesn't show what was
 * sent.
 */
import { expect, runUntil, signIn, stopClock, test } from './support/app'

const profile = '/addon/pet_ai/pages/pet/index'
const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test('a member without pets creates one, changes it and deletes it', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto('/addon/pet_ai/pages/home/index')
  await page.getByText('立即建档').click()
  const save = page.getByText('保存档案')
  // Tapped on the untouched form, which has to ask for the breed and send nothing; the log further
  // down would show a second body otherwise.
  await save.click()
  await expect(page.getByText('请选择宠物品种')).toBeVisible()

  await page.getByText('请输入爱宠名称').click()
  await page.getByRole('dialog', { name: '编辑宠物昵称' }).getByRole('textbox').fill(' 豆豆 ')
  await page.getByText('确定昵称').click()
  // Whoever opens it again goes on typing, too.
  await page.getByRole('button', { name: '宠物名称' }).click()
  await expect(page.getByRole('dialog', { name: '编辑宠物昵称' }).getByRole('textbox')).toBeFocused()
  await page.getByText('确定昵称').click()

  await page.getByText('请选择爱宠品种').click()
  const breeds = page.getByRole('dialog', { name: '选择宠物品种' })
  await breeds.getByText('狗狗').click()
  // 雪纳瑞 is read xuenarui, so it stands under X.
  await breeds.getByRole('button', { name: '跳到 X' }).click()
  await breeds.getByText('雪纳瑞').click()

  await page.getByText('选择 ta 的出生日期').click()
  // Reckoned from the day of the run, so the year stays within reach of the wheel: a run in 2030
  // looks for 2029年.
  const lastYear = new Date().getFullYear() - 1
  await page.getByText(`${lastYear}年`).click()
  const confirmDate = page.getByRole('dialog', { name: '选择日期' }).getByText('确定')
  await confirmDate.click()
  // Only the year was chosen, so month and day may be any two digits. The backslashes are doubled
  // because the pattern is built from a string.
  const birthday = page.getByText(new RegExp(`^${lastYear}-\\d\\d-\\d\\d$`))
  // Opened again, the wheel stands where it was left.
  await birthday.click()
  await expect(page.getByText(`${lastYear}年`)).toBeInViewport()
  await confirmDate.click()
  await expect(birthday).toBeVisible()

  await page.getByText('请选择爱宠体重（kg）').click()
  const weights = page.getByRole('dialog', { name: '选择体重' })
  // Without exact, any other entry with a 7 in it would match as well.
  await weights.getByText('7', { exact: true }).click()
  await expect(weights.getByText('7.0')).toBeVisible()
  await weights.getByText('确定').click()
  await expect(page.getByText('7.0kg', { exact: true })).toBeVisible()

  await save.click()
  await expect(page.getByText('今天豆豆还好吗？')).toBeVisible()
  // Exactly one body is expected. The name was typed with spaces around it and has to arrive
  // without them, and the 7.0 shown on the page goes out as the number 7.
  expect((await shop.log('pet/pet')).map(({ body }) => body)).toEqual([expect.objectContaining({
    name: '豆豆', species: 'dog', breed_code: 'schnauzer', breed_display_name: '雪纳瑞', weight_kg: 7, gender: 'UNKNOWN',
  })])

  // Asks the server anew at each call, so the same function serves before and after the deletion.
  const pets = () => shop.api<{ id: number, is_default: number }[]>('GET', 'pet/pet/list', undefined, 2)
  const [pet] = await pets()
  expect(pet?.is_default).toBe(1)
  await page.goto('/app/pages/member/index')
  await page.getByText('健康档案').click()
  await page.getByText('编辑信息').click()
  await page.getByText('删除档案').click()
  // Called off once first: the pet has to be there still, or the second try would find nothing to
  // delete.
  await page.getByText('取消').click()
  await page.getByText('删除档案').click()
  await page.getByText('删除', { exact: true }).click()
  await expect(page.getByText('档案已删除')).toBeVisible()
  expect(await pets()).toEqual([])
})

test('a stored pet without a breed gets one, and a new picture keeps what was changed', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await shop.api('POST', 'pet/pet', { name: '年糕', species: 'cat', birth_date: '2023-05-01', weight_kg: 3.2 }, 2)
  // The id is given out when the pet is made, so it is read back from the list. The tuple type
  // says that there is a first entry.
  const [{ id }] = await shop.api<[{ id: number }]>('GET', 'pet/pet/list', undefined, 2)
  await page.goto(`${profile}?pet_id=${id}`)

  const breeds = page.getByRole('dialog', { name: '选择宠物品种' })
  await page.getByText('请选择爱宠品种').click()
  await breeds.getByText('狸花猫').first().click()
  // The sheet must be gone before the next tap, because its own 狸花猫 could take the tap meant for
  // the form. The second choice then has to replace the first.
  await expect(breeds).toBeHidden()
  await page.getByText('狸花猫').first().click()
  await breeds.getByText('橘猫').first().click()
  await page.getByText('母', { exact: true }).click()

  // Waiting starts before the tap and is awaited after it, since a chooser that opened earlier
  // would be missed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '更换头像' }).click()
  await (await chooser).setFiles({ name: 'cat.png', mimeType: 'image/png', buffer: Buffer.from(PIXEL, 'base64') })
  // The upload has to be finished before saving, or the profile could go out without its new
  // picture.
  await expect(page.locator('img[src*="upload/mine"]')).toBeAttached()

  await page.getByText('保存档案').click()
  await expect(page.getByText('档案已保存')).toBeVisible()
  expect(await shop.api('GET', `pet/pet/${id}`, undefined, 2)).toMatchObject({
    breed_display_name: '橘猫', gender: 'FEMALE', species: 'cat', avatar_url: expect.stringContaining('upload/mine/1'),
  })
})

test('a tap after the profile was saved, before the page leaves by itself, saves nothing more', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // Stopped before the page loads. Its timers then advance only as runUntil lets them, so the page
  // can't leave before the second tap.
  await stopClock(page)
  await page.goto(`${profile}?pet_id=2`)
  await runUntil(page, '保存档案')
  await page.getByText('保存档案').click()
  await runUntil(page, '档案已保存')
  // The button still shows its saving text after the success message. force taps it even if it is
  // disabled.
  await page.getByText('保存中...').click({ force: true })
  await page.clock.resume()
  // Resuming the clock lets the page leave. The PUTs are counted only after that, so one sent by
  // the second tap would be among them.
  await expect(page).not.toHaveURL(/pages\/pet\/index/)
  expect((await shop.log('pet/pet/2')).filter(({ method }) => method === 'PUT')).toHaveLength(1)
})

test('a login that ended meanwhile costs nothing that was filled in', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${profile}?pet_id=2`)
  await page.getByText('未知', { exact: true }).first().click()
  await shop.trouble({ path: 'pet/pet/*', code: 401 })
  await page.getByText('保存档案').click()
  await expect(page).toHaveURL(/auth/)
  await shop.trouble()
  await signIn(page, 'linxia')
  await page.getByText('保存档案').click()
  await expect(page.getByText('档案已保存')).toBeVisible()
  const written = (await shop.log('pet/pet/2')).filter(({ method }) => method === 'PUT')
  // The PUT that met the 401 may be in the log too, so the last one is taken. UNKNOWN was tapped
  // before the login ended; name and neutered_status weren't touched here and have to come along
  // unchanged.
  expect(written.at(-1)?.body).toMatchObject({ name: '年糕', gender: 'UNKNOWN', neutered_status: 'NO' })
})
