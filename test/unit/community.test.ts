/*
 * Tests the community's posts against a shop whose answers can be refused, delayed or lost through
 * `shop.trouble`. Likes and follows belong to a post or a member rather than to one reading of it,
 * so tests read the same thing in several places, change it in one and look at the others. The
 * remaining tests cover reading incomplete answers, naming the sharer in a link, and laying posts
 * out in two columns. What a member sees depends on the token in the store when the request is
 * made.
 */
import { describe, expect, it, vi } from 'vitest'
import { getCommunityMember, getContentDetail, getContentList, getGoodsPosts, getRecommendedMembers } from '@/addon/sow_community/api'
import { setFollow, toggleLike } from '@/addon/sow_community/posts'
import { useShareMid } from '@/addon/sow_community/useShareMid'
import { balanceWaterfallColumns } from '@/addon/sow_community/waterfall'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const page = { page: 1, limit: 10 }
/**
 * A short real wait for what gives no sign of being finished. It has to stay below the delays
 * staged further down, such as the 60 ms of a late list.
 */
const settle = () => new Promise(resolve => setTimeout(resolve, 20))
/**
 * The wanted states in the order they were sent: 1 for a like, 0 for taking it back.
 */
const sent = () => shop.log().filter(({ method }) => method === 'PUT').map(({ body }) => (body as { status: number }).status)

async function openPost(id = 2) {
  useMemberStore().token = 'member-1-test'
  const post = await getContentDetail(id)
  // Drops the requests made so far, so that the log holds only what the test itself causes.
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
    // Four taps make two requests: the first goes out at once, and of those made meanwhile only
    // the last counts. It ends on 0, where the post began.
    await vi.waitFor(() => expect(sent()).toEqual([1, 0]))
    await settle()
    expect([post.is_like, post.like_num, (await getContentDetail(2))!.like_num]).toEqual([false, before, before])
  })

  it('go back with their count when the server refuses, or never answers', async () => {
    const post = await openPost()
    const before = post.like_num
    for (const trouble of [{ code: 0, msg: '内容已被删除' }, { noAnswer: true }]) {
      // Staged for one request only, so the refusal is used up before the round without an answer.
      shop.trouble({ path: 'sow_community/content/like/2', ...trouble, times: 1 })
      toggleLike(post)
      expect(post.is_like).toBe(true)
      // The count has to go back together with the like, or each failed tap would leave the post
      // one too high.
      await vi.waitFor(() => expect([post.is_like, post.like_num]).toEqual([false, before]))
    }
    expect(phone.toasts()[0]).toBe('内容已被删除')
  })

  it('aren\'t undone by a list that was asked for before', async () => {
    const post = await openPost()
    const before = post.like_num
    // The server handles the list at once but its answer takes 60 ms. The like falls in between,
    // so the rows arrive with the state from before it and must not overwrite it.
    shop.trouble({ path: 'sow_community/content', done: true, late: 60 })
    const list = getContentList(page)
    await settle()
    toggleLike(post)
    await list
    expect([post.is_like, post.like_num]).toEqual([true, before + 1])
  })

  it('of one member are nothing to the next, however late their answers come', async () => {
    const post = await openPost()
    const late = { done: true, times: 1 }
    // The server does carry out the first member's like; only the news of it is late. Each delay
    // serves one request, so the second member's reading below isn't held up.
    shop.trouble({ path: 'sow_community/content/like/2', ...late, late: 300 }, { path: 'sow_community/content/2', ...late, late: 300 })
    toggleLike(post)
    await vi.waitFor(() => expect(sent()).toEqual([1]))
    // Asked for as the first member, and still on its way when the second one signs in.
    const hers = getContentDetail(2)
    void useMemberStore().setToken('member-2-test')
    expect((await getContentDetail(2))!.is_like).toBe(false)
    // By now the first member's post has arrived as well, and its like must not show for the
    // second.
    await hers
    expect(post.is_like).toBe(false)
  })

  it('of a member stand on their home, in lists and on all their posts', async () => {
    const post = await openPost(6)
    const author = (await getCommunityMember(post.member_id))!
    const [row] = (await getRecommendedMembers(page)).data.data.filter(({ member_id }) => member_id === post.member_id)
    expect(await setFollow(post.member_id, true)).toBe(true)
    expect([post.is_follow, author.is_follow, row!.is_follow]).toEqual([true, true, true])
    // A refused change resolves to false and leaves the follow standing in each place, as the
    // server still has it.
    shop.trouble({ path: 'sow_community/follow', code: 0, msg: '操作太频繁' })
    expect(await setFollow(post.member_id, false)).toBe(false)
    expect([post.is_follow, author.is_follow]).toEqual([true, true])
  })
})

it('what a post has no longer is gone, whether the server sends null or leaves it out', async () => {
  const path = 'sow_community/content/1'
  const read = async (data: object) => {
    shop.trouble({ path, data: { content_id: '1', content_type: '2', content_title: '野餐', member_id: '1', ...data } })
    return (await getContentDetail(1))!
  }
  const film = { content_video: 'upload/clips/walk.webm', content_cover: 'upload/scenes/picnic.svg', topic_list: [{ topic_id: 1 }], treasure_list: [{ treasure_id: 1 }], is_self: '1', is_follow: 1 }
  const none = { content_video: null, topic_list: null, treasure_list: null, is_self: null }
  // Each round reads the film first, so that there is a video, a topic and a treasure to lose. The
  // photos are then read under the same id, once with nulls and once without the fields, and
  // nothing of the film may remain.
  for (const left of [none, {}]) {
    useMemberStore().token = 'member-1-test'
    expect(await read(film)).toMatchObject({ content_type: 2, is_self: true, is_follow: true })
    // Not every answer tells whom the member follows; a guest follows nobody.
    const photos = { content_type: '1', content_image: 'upload/scenes/picnic.svg', ...left }
    expect(await read(photos)).toMatchObject({ content_type: 1, content_video: '', topic_list: [], treasure_list: [], is_self: false, is_follow: true })
    useMemberStore().token = ''
    expect(await read(photos)).toMatchObject({ is_follow: false })
  }
})

it('a list of those whom the member follows needs no word about that on its rows', async () => {
  useMemberStore().token = 'member-1-test'
  // The row says nothing of `is_follow`; the true expected below comes from the filter in the
  // request.
  shop.trouble({ path: 'sow_community/content', data: { data: [{ content_id: 40, content_type: '1', member_id: 7 }] } })
  const { data } = await getContentList({ ...page, is_follow: 1 })
  expect(data.data).toMatchObject([{ content_id: 40, content_type: 1, is_follow: true }])
})

describe('a link to a post', () => {
  // With '0' the sharer may be named on anyone's post. Without the field, as in `own`, only on
  // their own.
  const any = { is_fenxiao: 1, community_share_only_self: '0' }
  const own = { is_fenxiao: 1 }
  // After the name come the settings, whether the member is a distributor, the author, whether the
  // link names the sharer, and whether the post falls under the rule for own posts. The member is
  // number 1, so author 1 means an own post.
  it.each([
    ['any post', any, 1, 2, true, false],
    ['an own post', own, 1, 1, true, true],
    ['the post of another', own, 1, 2, false, false],
    ['an own post without being a distributor', own, 0, 1, false, false],
    ['an own post while nobody earns', { is_fenxiao: 0 }, 1, 1, false, false],
  ])('names who shares %s: %o, %i', async (_, fenxiao_config, is_fenxiao, author, named, earns) => {
    useMemberStore().setToken('member-1-test')
    shop.trouble({ path: 'shop_fenxiao/config', data: { fenxiao_config } }, { path: 'shop_fenxiao/fenxiao_member', data: { is_fenxiao } })
    const { page: { shareWithMid, onlySelf } } = openPage(useShareMid)
    // Whether a post is the member's own can't be told before their id has arrived.
    await vi.waitFor(() => expect(useMemberStore().info?.member_id).toBe(1))
    await settle()
    const post = { member_id: author }
    expect([shareWithMid(post), onlySelf(post)]).toEqual([named, earns])
  })

  it('waits for who may be named, asks again after an outage, and takes a refusal for an answer', async () => {
    useMemberStore().setToken('member-1-test')
    shop.trouble({ path: 'shop_fenxiao/config', text: '', status: 502 })
    const { page: { shareWithMid, readyMid } } = openPage(useShareMid)
    // An outage leaves the matter open, so the next call asks again and waits out the 30 ms. A
    // refusal with code 0 settles it: ready, but nobody is named.
    expect(await readyMid()).toBe(false)
    shop.trouble({ path: 'shop_fenxiao/config', data: { fenxiao_config: any }, late: 30 })
    expect(await readyMid()).toBe(true)
    expect(shareWithMid({ member_id: 2 })).toBe(true)
    shop.trouble({ path: 'shop_fenxiao/*', code: 0, msg: '未开通' })
    const { page: refused } = openPage(useShareMid)
    expect([await refused.readyMid(), refused.shareWithMid({ member_id: 1 })]).toEqual([true, false])
  })
})

it('two columns end evenly, and what stands in them stays', async () => {
  const read = async (page: number) => (await getContentList({ page, limit: 10, category_id: 5 })).data.data
  const [square] = await read(1)
  // The first post serves only as a template; the number and the cover's size are replaced.
  const posts = (heights: number[]) => heights.map((height, at) => ({ ...square!, content_id: at, content_cover_width: 100, content_cover_height: height }))
  const ids = (columns: ReturnType<typeof balanceWaterfallColumns>) => columns.map(column => column.map(post => post.content_id))
  expect(ids(balanceWaterfallColumns(posts([100])))).toEqual([[0], []])
  // Dealt in turn, the fifth post would go left. By then the covers there add up to 400 against
  // 100 on the right, so it goes right. In the next case its height is 0, and it stays on the
  // left.
  expect(ids(balanceWaterfallColumns(posts([200, 50, 200, 50, 50])))).toEqual([[0, 2], [1, 3, 4]])
  // One without a size: dealt in turn.
  expect(ids(balanceWaterfallColumns(posts([200, 50, 200, 50, 0])))).toEqual([[0, 2, 4], [1, 3]])
  const first = balanceWaterfallColumns(await read(1))
  const both = balanceWaterfallColumns(await read(2), first)
  // Later pages may only be added below: each column must still begin with the posts it had, or
  // they would jump while being read.
  expect(both.map((column, side) => column.slice(0, first[side]!.length))).toEqual(first)
})

it.each([
  [{ data: [{ content_id: 2 }], total: 1 }, [2]],
  [[{ content_id: 2 }], [2]],
  [[], []],
])('the posts of a goods may come without their page: %j', async (list, ids) => {
  shop.trouble({ path: 'sow_community/treasure/content', data: { list } })
  // Whether wrapped, bare or empty, the list is read from the same place, so callers know one
  // shape only.
  expect((await getGoodsPosts({ ...page, treasure_id: 1 })).data.list.data.map(({ content_id }) => content_id)).toEqual(ids)
})
