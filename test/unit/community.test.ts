import { describe, expect, it, vi } from 'vitest'
import { getCommunityMember, getContentDetail, getContentList, getRecommendedMembers } from '@/addon/sow_community/api'
import { setFollow, toggleLike } from '@/addon/sow_community/posts'
import { useMemberStore } from '@/stores/member'
import { phone, shop } from './support/phone'

const page = { page: 1, limit: 10 }
const settle = () => new Promise(resolve => setTimeout(resolve, 20))
const sent = () => shop.log().filter(({ method }) => method === 'PUT').map(({ body }) => (body as { status: number }).status)

async function openPost(id = 2) {
  useMemberStore().token = 'member-1-test'
  const post = await getContentDetail(id)
  shop.clearLog()
  return post!
}

describe('likes and follows', () => {
  it('show at once in every place, and quick taps end as the last one says', async () => {
    const post = await openPost()
    const row = (await getContentList(page)).data.data.find(({ content_id }) => content_id === 2)!
    const before = post.like_num
    toggleLike(post)
    expect([row.is_like, row.like_num]).toEqual([true, before + 1])
    toggleLike(row)
    toggleLike(post)
    toggleLike(row)
    await vi.waitFor(() => expect(sent()).toEqual([1, 0]))
    await settle()
    expect([post.is_like, post.like_num, (await getContentDetail(2))!.like_num]).toEqual([false, before, before])
  })

  it('go back with their count when the server refuses, or never answers', async () => {
    const post = await openPost()
    const before = post.like_num
    for (const trouble of [{ code: 0, msg: '内容已被删除' }, { noAnswer: true }]) {
      shop.trouble({ path: 'sow_community/content/like/2', ...trouble, times: 1 })
      toggleLike(post)
      expect(post.is_like).toBe(true)
      await vi.waitFor(() => expect([post.is_like, post.like_num]).toEqual([false, before]))
    }
    expect(phone.toasts()[0]).toBe('内容已被删除')
  })

  it('aren\'t undone by a list that was asked for before', async () => {
    const post = await openPost()
    const before = post.like_num
    shop.trouble({ path: 'sow_community/content', done: true, late: 60 })
    const list = getContentList(page)
    await settle()
    toggleLike(post)
    await list
    expect([post.is_like, post.like_num]).toEqual([true, before + 1])
  })

  it('of a member stand on their home, in lists and on all their posts', async () => {
    const post = await openPost(6)
    const author = await getCommunityMember(post.member_id)
    const [row] = (await getRecommendedMembers(page)).data.data.filter(({ member_id }) => member_id === post.member_id)
    expect(await setFollow(post.member_id, true)).toBe(true)
    expect([post.is_follow, author.is_follow, row!.is_follow]).toEqual([true, true, true])
    shop.trouble({ path: 'sow_community/follow', code: 0, msg: '操作太频繁' })
    expect(await setFollow(post.member_id, false)).toBe(false)
    expect([post.is_follow, author.is_follow]).toEqual([true, true])
  })
})
