import { expect, it, vi } from 'vitest'
import { getContentDetail } from '@/addon/sow_community/api'
import { useComments } from '@/addon/sow_community/components/comments/useComments'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

async function openComments(id: number) {
  useMemberStore().token = 'member-1-test'
  const post = (await getContentDetail(id))!
  const { page: comments } = openPage(() => useComments(() => post, { inSheet: true, hint: '', question: '' }))
  await vi.waitFor(() => expect(comments.rows.length).toBeGreaterThan(0))
  phone.answers.showModal = { confirm: true }
  return { post, comments }
}

it('a comment takes its replies along, also out of the count', async () => {
  const { post, comments } = await openComments(1)
  expect(post.comment_num).toBe(26)
  await Promise.all([comments.remove(comments.rows[0]!), comments.remove(comments.rows[0]!)])
  expect(shop.log().filter(({ method }) => method === 'DELETE')).toHaveLength(1)
  expect([post.comment_num, comments.rows.length]).toEqual([0, 0])
})

it('after a deletion without an answer the list and the count say what the server has', async () => {
  const { post, comments } = await openComments(15)
  const own = comments.rows.find(({ member_id }) => member_id === 1)!
  const path = `sow_community/comment/${own.comment_id}`
  shop.trouble({ path, code: 0, msg: '操作太频繁' })
  await comments.remove(own)
  expect([post.comment_num, comments.rows.length]).toEqual([3, 3])
  shop.trouble({ path, done: true, text: '', status: 502 })
  await comments.remove(own)
  expect([post.comment_num, comments.rows.length]).toEqual([2, 2])
})
