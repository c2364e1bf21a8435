/*
 * Checks that a picture is downloaded after a yes alone, and that a failed download is reported
 * with its status.
 */
import { expect, it } from 'vitest'
import { createCodeSaving } from '@/kits/effects/onlineService'
import { phone } from './support/phone'

it('saves the code of the customer service once the member agrees, and asks once at a time', async () => {
  const save = createCodeSaving(() => 'upload/code.png')
  phone.answers.showModal = { confirm: false }
  await save()
  expect([phone.asked('downloadFile').length, phone.toasts()]).toEqual([0, []])

  phone.answers.showModal = { confirm: true }
  phone.answers.downloadFile = { statusCode: 404 }
  // The second call comes while the first is under way and opens no question of its own: two
  // questions in all, counting the one refused above.
  await Promise.all([save(), save()])
  expect(phone.asked('showModal')).toHaveLength(2)
  expect(phone.asked('downloadFile')).toHaveLength(1)
  expect(phone.toasts()).toEqual(['图片下载失败(404)'])
})
