/*
 * Follows the comments below a post through sending, deleting and lost answers, checking that the
 * rows, the replies and the post's own count stay in step with the server. `openComments` hands
 * the post to `useComments`, which updates that very object. To send, `write` takes the comment
 * being answered, `text` holds the words, and `send` empties the field only once the comment is
 * known to have arrived.
 */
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
  // The tests take rows straight away, so the first page has to be there.
  await vi.waitFor(() => expect(comments.rows.length).toBeGreaterThan(0))
  phone.answers.showModal = { confirm: true }
  return { post, comments }
}

it('a comment takes its replies along, also out of the count', async () => {
  const { post, comments } = await openComments(1)
  expect(post.comment_num).toBe(26)
  // Removed twice at once, it is deleted once. The comment and its 25 replies take the count from
  // 26 to 0; counting it twice would go below.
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
  // This time the server does delete, but the answer is lost. The 2 can't come from the answer,
  // only from asking the server again.
  shop.trouble({ path, done: true, text: '', status: 502 })
  await comments.remove(own)
  expect([post.comment_num, comments.rows.length]).toEqual([2, 2])
})

it('a comment whose answer got lost is found among the others, also deep in a talk, and the next one goes without a question', async () => {
  const { post, comments } = await openComments(1)
  useMemberStore().setToken('member-1-test')
  await vi.waitFor(() => expect(useMemberStore().info?.member_id).toBe(1))
  const talk = comments.rows[0]!
  const say = async (text: string, to?: typeof talk) => {
    comments.write(to)
    comments.text = text
    await comments.send()
    // The post's count, the replies in the talk, and what is left in the field: empty once sent,
    // unchanged if not.
    return [post.comment_num, talk.reply_num, comments.text]
  }
  const lost = { path: 'sow_community/comment', method: 'POST', text: '', status: 502, times: 1 }
  // Carried out, though the answer is a 502: the comment is found on the server, and both counts
  // rise by one.
  shop.trouble({ ...lost, done: true })
  expect(await say('同一句话', talk)).toEqual([27, 26, ''])
  expect(talk.child_list[0]!.comment_content).toBe('同一句话')
  // This one wasn't done: it stays in the field, and the earlier one isn't taken for it.
  shop.trouble(lost)
  expect(await say('同一句话', talk)).toEqual([27, 26, '同一句话'])
  // A question would now be answered with no. The comment goes out all the same, so none was
  // asked.
  phone.answers.showModal = { confirm: false }
  expect(await say('另一句', talk)).toEqual([28, 27, ''])
  // Read by the member before the next tap, it is still the one that was sent.
  shop.trouble({ ...lost, done: true, times: 1 }, { path: 'sow_community/comment', method: 'GET', text: '', status: 502, times: 1 })
  expect(await say('看见了')).toEqual([28, 27, '看见了'])
  // Brings the comment into the list before the second tap. That tap then raises the counts and
  // clears the field without a second POST.
  await comments.restart()
  expect(await say('看见了')).toEqual([29, 28, ''])
  expect(shop.log('sow_community/comment').filter(({ method, body }) => method === 'POST' && (body as { comment_content: string }).comment_content === '看见了')).toHaveLength(1)
})

it('a comment that the server takes without handing it back stands in the list all the same', async () => {
  const { post, comments } = await openComments(15)
  // Taken, but with nothing in the answer to add to the list, so the new row has to come from the
  // server by another way.
  shop.trouble({ path: 'sow_community/comment', method: 'POST', done: true, data: null })
  comments.text = '谢谢分享'
  await comments.send()
  await vi.waitFor(() => expect(comments.rows.map(({ comment_content }) => comment_content)).toContain('谢谢分享'))
  expect([post.comment_num, comments.rows.length]).toEqual([4, 4])
})

it('an answer in a talk names whom it answers, not who wrote the post', async () => {
  const { post, comments } = await openComments(1)
  const [talk] = comments.rows
  // Someone other than the post's author, so that mixing up the two ids would show. The parent is
  // the comment that opens the talk, not the reply being answered.
  const answered = talk!.child_list.find(({ member_id }) => member_id !== post.member_id)!
  comments.write(answered)
  comments.text = '说得对'
  await comments.send()
  expect(shop.log('sow_community/comment').find(({ method }) => method === 'POST')?.body).toMatchObject({ parent_comment_id: talk!.comment_id, reply_member_id: answered.member_id })
})
