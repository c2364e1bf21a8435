/*
 * Answers the community's calls: posts, comments, likes, follows, topics and the goods that posts
 * mention. The data is kept in one state per world, fetched with state(call), and the routes that
 * write change it so that later reads show the result. Reads pick the posts or comments the caller
 * may see, cut them to a page, and only then shape them through postRow or commentRow, whose flags
 * depend on who asks. Likes and follows are kept as "member:target" texts, and counting them is a
 * matter of matching the start or the end of such a text. A post that is written or edited passes
 * through readWritten and goes back to waiting, so until its status changes only its author sees
 * it.
 */
import { findGoods, onSale, shownSku } from '../catalogue'
import { DAILY, dailySeeds, postCategories, postSeeds, type PostSeed, topics, writers } from '../data/posts'
import type { Goods } from '../data/goods'
import { card } from '../designs'
import { body, fail, guestOrMember, member, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { opens } from '../links'
import { modules } from '../modules'

modules.sow_community = {
  colors: ['#297A4F', '#E9F4EC'],
  home: [{ title: '社区', url: '/addon/sow_community/pages/index', drawing: 'community', place: 80 }],
  additions: [{
    page: 'DIY_SHOP_GOODS_DETAIL',
    below: 'ShopGoodsDetailEvaluate',
    // A function, so that opens() is asked when the items are wanted and not while the modules are
    // still being loaded.
    items: () => opens({ url: '/addon/sow_community/pages/image/detail' }) ? [card('ShopGoodsDetailSow', { isShow: true, num: 6 })] : [],
  }],
}

/**
 * One shape serves both levels: under is 0 for a comment directly below the post, and otherwise
 * holds the id of the comment it replies to.
 */
interface Comment {
  id: number
  post: number
  /** Of a reply: the comment that it stands under. */
  under: number
  author: number
  /** Whom it answers, where that is another reply. */
  answers: number
  /**
   * Kept as it was typed; the route that adds comments trims it only to test for emptiness.
   */
  text: string
  /**
   * The likes a comment starts with. The marks in commentLikes are counted on top of these in
   * commentRow.
   */
  likes: number
  time: string
}

/**
 * firstComments picks from these by list.length % 7, so that 7 has to change together with the
 * number of texts.
 */
const said = ['太可爱了！', '请问是什么牌子？', '我家也是这样，哈哈', '收藏了，谢谢分享', '学到了，今晚就试', '它叫什么名字呀？', '看完心情好多了']

/** No comment has the number of a post. */
const FIRST_COMMENT = 2001

/** Some under every post; the first has a long talk, the second many comments. */
const firstComments = () => {
  const list: Comment[] = []
  // Everything comes from the length of the list before the push, so each run gives the same talk:
  // the first comment gets id 2001, the next 2002, and each lies 1/400 of a day after the one
  // before, starting three days ago.
  const add = (post: number, author: number, under = 0, answers = 0) => list.push({
    id: FIRST_COMMENT + list.length, post, under, author, answers, text: said[list.length % 7]!, likes: list.length % 5, time: moment(-3 + list.length / 400),
  })
  for (const { id, comments } of postSeeds) {
    if (comments === 'off') continue
    // Post 2 gets 26 comments, the others the remainder of their id by 4: post 7 gets three, post
    // 8 none. The authors go round members 1 to 6.
    for (let count = 0; count < (id === 2 ? 26 : id % 4); count++) add(id, count % 6 + 1)
    // Read before the replies are added, so that all 25 hang under the same comment and not each
    // under the one before it.
    const last = list.at(-1)?.id
    // The author is count % 5 + 2 and the one answered count % 5 + 1, so nobody answers
    // themselves: at count 3 member 5 answers member 4. Where count does not divide by 3, answers
    // stays 0 and the reply goes to the comment itself.
    if (id === 1) for (let count = 0; count < 25; count++) add(1, count % 5 + 2, last, count % 3 ? 0 : count % 5 + 1)
  }
  return list
}

/**
 * The posts are spread into a new array because routes insert into it and remove from it, which
 * must not change the imported seed lists.
 */
const state = worldState(() => ({
  posts: [...postSeeds, ...dailySeeds],
  comments: firstComments(),
  /** "member:post" and "member:comment", beside the likes that stand in the data. */
  likes: ['1:9', '1:12', '2:1', '3:1'],
  commentLikes: [`1:${FIRST_COMMENT + 1}`],
  /** "member:whom" */
  follows: ['1:2', '1:4', '2:1', '3:1', '5:1', '3:2', '3:4', '3:5', '3:6', '3:7'],
  views: {} as Record<number, number>,
}))

/**
 * A guest counts as 0. Lookups such as "0:9" then find no seeded mark, and the flags come out as 0
 * without a separate case for guests.
 */
const me = (call: Call) => guestOrMember(call)?.member_id ?? 0
/**
 * An id that is not among the writers gets the name and picture of the first one, so that a row
 * can be built for it all the same.
 */
const writer = (id: number) => writers.find(({ member_id }) => member_id === id) ?? writers[0]!
const person = (id: number) => ({ nickname: writer(id).nickname, headimg: picture(writer(id).headimg) })
const flag = (value: unknown) => value ? 1 : 0
/**
 * Status 1, which readWritten gives to every new or edited post, is not among the public ones.
 */
const isPublic = ({ status }: PostSeed) => status === 2 || status === 0

/** Sets a mark in a list of them, however often it is asked for. */
function mark(list: string[], name: string, on: unknown) {
  // Changes the given array in place, so callers must pass the array from the state and not a
  // copy. The value goes through Number: 1 and "1" set the mark, while 0, "0" and a missing value
  // take it away.
  const place = list.indexOf(name)
  if (Number(on) && place < 0) list.push(name)
  if (!Number(on) && place >= 0) list.splice(place, 1)
}

/**
 * Heights for covers without a size of their own, beside a width of 1080, by the first folder of
 * the picture's path. A cover in "tall/" gets 1458; one in a folder not named here gets 1080 and
 * is square.
 */
const heights: Record<string, number> = { scenes: 1350, tall: 1458 }

const treasure = (goods: Goods) => ({
  // The goods' own id: a goods page asks by it for the posts about its goods.
  treasure_id: goods.id, treasure_name: goods.name, treasure_sub_name: goods.subTitle, treasure_image: picture(goods.picture),
  treasure_price: shownSku(goods).price, treasure_url: `/addon/shop/pages/goods/detail?goods_id=${goods.id}`,
})

/**
 * The keys are the values that the treasure list accepts as relate_type, and the type route hands
 * them out with their names.
 */
const treasureTypes: Record<string, { name: string, has: (goods: Goods) => boolean }> = {
  goods: { name: '商品', has: ({ kind }) => kind === 'real' },
  service: { name: '服务', has: ({ kind }) => kind === 'virtual' },
}

/** Files come with the addresses under which they are shown. */
const stored = (files = '') => files.split(',').filter(Boolean).map(file => file.replace(/^upload\//, ''))

/**
 * This only describes the body that is expected; nothing enforces it at run time, hence the
 * conversions and the checks for missing fields in readWritten.
 */
type Written = Record<'content_title' | 'content' | 'content_image' | 'content_video' | 'content_cover' | 'category_id' | 'content_cover_width' | 'content_cover_height', string> & { topic_ids?: number[], treasure_ids?: number[] }

/** What the post holds after it was written or changed: it waits for its review. */
function readWritten(post: Written): Partial<PostSeed> {
  // For a video the cover takes the place of the pictures, so every accepted post has at least one
  // picture for postRow to use as its cover. The failures are thrown, so both callers stop before
  // they have changed anything.
  const pictures = stored(post.content_video ? post.content_cover : post.content_image)
  if (!pictures.length) throw fail(post.content_video ? '请上传视频封面' : '请上传图片')
  if (!post.content?.trim()) throw fail('请输入分享内容')
  if (!postCategories.some(({ category_id }) => category_id === Number(post.category_id))) throw fail('请选择社区分类')
  // An edit copies these fields over the old post, so clip is set even when it is undefined: that
  // is what turns a video back into a picture post. The old reason for a refusal is emptied too,
  // and topics and goods beyond the fifth are dropped.
  return {
    pictures, clip: post.content_video || undefined, title: post.content_title, text: post.content, category: Number(post.category_id),
    size: [Number(post.content_cover_width), Number(post.content_cover_height)],
    topics: (post.topic_ids ?? []).slice(0, 5), goods: (post.treasure_ids ?? []).slice(0, 5), status: 1, reason: '',
  }
}

function postRow(call: Call, post: PostSeed) {
  const { likes, follows, comments, views } = state(call)
  const [cover = ''] = post.pictures
  // like_num adds the marks to the likes in the data: with the seeded "2:1" and "3:1", post 1
  // shows two more than its own number. The colon in the match keeps post 1 from counting marks
  // for post 11. Views are 13 for each seeded like plus the counted visits, so 10 likes and 2
  // visits give 132. Goods that findGoods does not know are left out of treasure_list but stay in
  // treasure_ids.
  return {
    content_id: post.id,
    content_type: post.clip ? 2 : 1,
    content_title: post.title,
    content: post.text,
    content_image: post.clip ? '' : post.pictures.map(picture).join(),
    content_image_thumb_mid: post.clip ? [] : post.pictures.map(picture),
    image_num: post.clip ? 0 : post.pictures.length,
    content_video: post.clip ?? '',
    content_cover: picture(cover),
    content_cover_width: post.size?.[0] ?? 1080,
    content_cover_height: post.size?.[1] ?? heights[cover.split('/')[0]!] ?? 1080,
    member_id: post.author,
    member: person(post.author),
    is_self: flag(post.author === me(call)),
    is_follow: flag(follows.includes(`${me(call)}:${post.author}`)),
    is_like: flag(likes.includes(`${me(call)}:${post.id}`)),
    like_num: post.likes + likes.filter(name => name.endsWith(`:${post.id}`)).length,
    comment_num: comments.filter(comment => comment.post === post.id).length,
    view_num: post.likes * 13 + (views[post.id] ?? 0),
    community_comments_status: flag(post.comments !== 'off'),
    comment_moderation_status: flag(post.comments === 'reviewed'),
    status: post.status,
    refuse_reason: post.reason,
    create_time: post.time ?? moment(-post.daysAgo),
    category_id: post.category,
    category_name: postCategories.find(({ category_id }) => category_id === post.category)?.category_name,
    topic_list: topics.filter(({ topic_id }) => post.topics.includes(topic_id)),
    topic_ids: post.topics,
    treasure_list: post.goods.flatMap(id => findGoods(id) ?? []).map(treasure),
    treasure_ids: post.goods,
  }
}

const postPage = (call: Call, posts: PostSeed[]) => {
  // Cutting comes first, so the counting in postRow is done only for the posts on the page.
  const page = rows(posts, query(call))
  return ok({ ...page, data: page.data.map(post => postRow(call, post)) })
}

function commentRow(call: Call, comment: Comment): Record<string, unknown> {
  const { comments, commentLikes } = state(call)
  // Replies keep the order in which they were added, so the first of them is the oldest. It
  // travels along in child_list, built by this same method, while the rest are fetched through the
  // comment route.
  const replies = comments.filter(({ under }) => under === comment.id)
  return {
    comment_id: comment.id,
    content_id: comment.post,
    parent_comment_id: comment.under || '',
    first_comment_id: replies[0]?.id ?? 0,
    member_id: comment.author,
    member: person(comment.author),
    ...(comment.answers && { replyMember: { nickname: writer(comment.answers).nickname } }),
    level: comment.under ? 1 : 0,
    comment_content: comment.text,
    like_num: comment.likes + commentLikes.filter(name => name.endsWith(`:${comment.id}`)).length,
    is_like: flag(commentLikes.includes(`${me(call)}:${comment.id}`)),
    reply_num: replies.length,
    child_list: replies.slice(0, 1).map(reply => commentRow(call, reply)),
    create_time: comment.time,
  }
}

/** How many posts, likes or comments a member has in this world. */
export function countOf(call: Call, memberId: number, what: 'posts' | 'likes' | 'comments') {
  const { posts, likes, comments } = state(call)
  // The colon ends the member's number, so member 1 does not collect the marks of member 12. From
  // the seeds, member 1 has "1:9" and "1:12", which makes 2. Likes for comments are not counted.
  if (what === 'likes') return likes.filter(name => name.startsWith(`${memberId}:`)).length
  // Posts that wait for their review do not count; replies count as comments.
  return (what === 'posts' ? posts.filter(isPublic) : comments).filter(({ author }) => author === memberId).length
}

export default function community(api: Api) {
  api.get('sow_community/config', () => ok({ is_open_post: 1, is_open_recommend: 1, is_open_reward: 1 }))
  api.get('sow_community/category/list', () => ok(postCategories))

  const postAt = (call: Call) => state(call).posts.find(({ id }) => id === Number(call.req.param('id')))
  // Takes undefined as well, so the result of a search can be passed straight in. A hidden post is
  // treated like one that does not exist, except for its author.
  const shownTo = (call: Call) => (post?: PostSeed) => post && (isPublic(post) || post.author === me(call)) ? post : undefined

  api.get('sow_community/content', (call) => {
    const { category_id: category, content_type: type, is_follow: followed, start_id: start, content_title: word = '', topic_name: name, ...asked } = query(call)
    const { posts, follows } = state(call)
    // A topic overrides the other filters. An id picks exactly one topic, while a name picks each
    // topic whose name contains it.
    if (name || Number(asked.topic_id)) {
      const wanted = topics.filter(topic => Number(asked.topic_id) ? topic.topic_id === Number(asked.topic_id) : topic.topic_name.includes(name!))
      const about = posts.filter(post => isPublic(post) && wanted.some(({ topic_id }) => post.topics.includes(topic_id)))
      // Sorting in place is harmless to the state, since filter has made a new array. The order by
      // likes uses the numbers in the data, without the marks.
      return postPage(call, about.sort((one, other) => asked.type === 'new' ? one.daysAgo - other.daysAgo : other.likes - one.likes))
    }
    // The post from which the reader came. Going through shownTo lets authors start from a post of
    // their own that is still waiting.
    const first = shownTo(call)(posts.find(({ id }) => id === Number(start)))
    // A given category must match exactly, and a search word without one looks through all
    // categories. With neither, daily posts and the rest stay apart: starting from a daily post
    // lists only daily ones, and any other start, or none, leaves them out.
    const found = posts.filter(post => isPublic(post) && post.title.includes(word)
      && (category ? post.category === Number(category) : word || (post.category === DAILY) === (first?.category === DAILY))
      && (!type || (type === '2') === Boolean(post.clip))
      && (!Number(followed) || follows.includes(`${me(call)}:${post.author}`)))
    // The start post is moved to the front and taken out of its old place, so it does not appear
    // twice. The order depends on it, so following pages have to be asked for with the same
    // start_id.
    return postPage(call, first ? [first, ...found.filter(post => post !== first)] : found)
  })

  api.get('sow_community/content/my/list', (call) => {
    const author = Number(query(call).member_id)
    // Seeded daily posts without a time are left out, but a daily post written here has one and
    // stays. Other members see only the public posts of this author.
    return postPage(call, state(call).posts.filter(post => post.author === author && (post.time || post.category !== DAILY) && shownTo(call)(post)))
  })

  api.get('sow_community/content/like/list', (call) => {
    const { posts, likes } = state(call)
    return postPage(call, posts.filter(post => likes.includes(`${query(call).member_id}:${post.id}`) && isPublic(post)))
  })

  api.get('sow_community/content/:id', (call) => {
    const post = shownTo(call)(postAt(call))
    // A post that is missing or hidden is answered as a success with an empty list, not as a
    // failure.
    return ok(post ? postRow(call, post) : [])
  })

  api.post('sow_community/content', async (call) => {
    const { member_id } = member(call)
    const { posts } = state(call)
    const written = readWritten(await body<Written>(call))
    // Put in front, so lists that are not sorted show it first. The id is one above the highest
    // present: after 40 comes 41.
    posts.unshift({
      id: Math.max(...posts.map(({ id }) => id)) + 1, author: member_id, likes: 0, daysAgo: 0, time: moment(), comments: 'on', ...written,
    } as PostSeed)
    return ok()
  })

  api.put('sow_community/content/:id', async (call) => {
    const { member_id } = member(call)
    const post = postAt(call)
    // Also covers a post that does not exist, whose author is undefined and so never equals the
    // member's id.
    if (post?.author !== member_id) return fail('只能编辑自己的内容')
    // The body is checked before Object.assign runs, so a refused edit leaves the post as it was.
    // Id, author, likes and time are not among the copied fields and survive.
    Object.assign(post, readWritten(await body<Written>(call)))
    return ok()
  })

  api.get('sow_community/topic/list', (call) => {
    const found = topics.filter(({ topic_name }) => topic_name.includes(query(call).topic_name ?? ''))
    return ok({ recommend_list: found.slice(0, 2), list: found })
  })

  api.get('sow_community/treasure/type', () => ok(Object.fromEntries(Object.entries(treasureTypes).map(([key, { name }]) => [key, name]))))

  api.get('sow_community/treasure', (call) => {
    const { keyword = '', relate_type } = query(call)
    // Only an unknown or missing type gets past the ?? and lets all goods through; a false from
    // has() stays false. An empty keyword is contained in every text.
    const found = onSale.filter(goods => (treasureTypes[relate_type!]?.has(goods) ?? true) && `${goods.name}${goods.subTitle}`.includes(keyword))
    const page = rows(found, query(call))
    return ok({ ...page, data: page.data.map(treasure) })
  })

  api.delete('sow_community/content/:id', (call) => {
    const { posts } = state(call)
    const post = postAt(call)
    if (post?.author !== member(call).member_id) return fail('只能删除自己的内容')
    posts.splice(posts.indexOf(post), 1)
    return ok()
  })

  api.put('sow_community/content/browse/:id', (call) => {
    const id = Number(call.req.param('id'))
    if (!postAt(call)) return fail('内容不存在')
    // A post has no entry until its first visit, hence the start from 0. postRow adds this number
    // to the views it derives from the likes.
    state(call).views[id] = (state(call).views[id] ?? 0) + 1
    return ok()
  })

  // Accepted without keeping anything: shares are not counted.
  api.put('sow_community/content/share/:id', () => ok())

  api.put('sow_community/content/like/:id', async (call) => {
    const { member_id } = member(call)
    const post = postAt(call)
    if (!post) return fail('内容已被删除')
    if (!isPublic(post)) return fail('内容未公开')
    mark(state(call).likes, `${member_id}:${post.id}`, (await body(call)).status)
    return ok()
  })

  api.get('sow_community/comment', (call) => {
    const { content_id, parent_comment_id: under } = query(call)
    // Without a parent this becomes 0, which selects the comments that stand directly under the
    // post.
    const found = state(call).comments.filter(({ post, under: own }) => post === Number(content_id) && own === Number(under || 0))
    // The newest comments stand first, replies in the order in which they came; the first one has come with its comment.
    const page = rows(under ? found.slice(1) : found.reverse(), query(call))
    return ok({ ...page, data: page.data.map(comment => commentRow(call, comment)) })
  })

  api.post('sow_community/comment', async (call) => {
    const { member_id } = member(call)
    const { content_id, comment_content: text, parent_comment_id: under, reply_member_id: answers } = await body(call)
    const { posts, comments } = state(call)
    const post = posts.find(({ id }) => id === Number(content_id))
    if (!post || post.comments === 'off') return fail('该内容暂不支持评论')
    if (!text?.trim()) return fail('请输入评论内容')
    if (under && !comments.some(({ id }) => id === Number(under))) return fail('评论已被删除')
    // FIRST_COMMENT among the numbers gives Math.max a floor when no comments are left; the next
    // id is then 2002.
    const comment = {
      id: Math.max(FIRST_COMMENT, ...comments.map(({ id }) => id)) + 1, post: post.id, under: Number(under) || 0, author: member_id,
      answers: Number(answers) || 0, text, likes: 0, time: moment(),
    }
    // Where comments are reviewed, the new one is not kept. The writer still gets its row back,
    // with a message saying that it will show after approval.
    if (post.comments === 'on') comments.push(comment)
    return ok(commentRow(call, comment), post.comments === 'on' ? '评论成功' : '评论成功，审核通过后显示')
  })

  api.delete('sow_community/comment/:id', (call) => {
    const all = state(call)
    const id = Number(call.req.param('id'))
    const comment = all.comments.find(one => one.id === id)
    if (comment?.author !== member(call).member_id) return fail('评论不存在')
    // The replies go with their comment. A new array is assigned to the state, so the property
    // must be set on the state object itself; a list taken out earlier would still hold the old
    // comments.
    all.comments = all.comments.filter(one => one !== comment && one.under !== id)
    return ok(null, '删除成功')
  })

  api.put('sow_community/comment/like/:id', async (call) => {
    const { member_id } = member(call)
    const id = Number(call.req.param('id'))
    if (!state(call).comments.some(comment => comment.id === id)) return fail('评论已被删除')
    mark(state(call).commentLikes, `${member_id}:${id}`, (await body(call)).status)
    return ok()
  })

  const home = (call: Call, id: number) => {
    const { posts, follows, likes } = state(call)
    // Daily posts are left out here, so they add neither to content_num nor to the likes of a
    // member's page.
    const own = posts.filter(post => post.author === id && isPublic(post) && post.category !== DAILY)
    // Both ends of the follow marks are counted: in the seeds, member 2 follows one ("2:1") and
    // has two fans ("1:2" and "3:2").
    return {
      own,
      record: {
        member_id: id,
        ...person(id),
        is_self: flag(id === me(call)),
        is_follow: flag(follows.includes(`${me(call)}:${id}`)),
        follow_num: follows.filter(name => name.startsWith(`${id}:`)).length,
        fans_num: follows.filter(name => name.endsWith(`:${id}`)).length,
        like_num: own.reduce((sum, post) => sum + post.likes + likes.filter(name => name.endsWith(`:${post.id}`)).length, 0),
        content_num: own.length,
      },
    }
  }

  api.get('sow_community/member', (call) => {
    const id = Number(query(call).member_id)
    return writers.some(({ member_id }) => member_id === id) ? ok(home(call, id).record) : fail('会员不存在')
  })

  api.get('sow_community/member/recommend', (call) => {
    // Each writer's page is built before the cut, because the filter needs its posts and flags:
    // writers without posts, the caller and those already followed drop out.
    const others = writers.map(({ member_id }) => home(call, member_id)).filter(({ own, record }) => own.length && !record.is_self && !record.is_follow)
    const page = rows(others, query(call))
    const covers = (own: PostSeed[]) => own.slice(0, 6).map(post => ({ content_id: post.id, content_type: post.clip ? 2 : 1, content_cover: picture(post.pictures[0]!) }))
    return ok({ ...page, data: page.data.map(({ own, record }) => ({ ...record, content_list: covers(own) })) })
  })

  /** One side of all follows: whom a member follows, or who follows them. */
  const people = (side: 'follow_member_id' | 'member_id') => (call: Call) => {
    const { member_id: whose = '', keyword = '' } = query(call)
    const { member_id } = member(call)
    const other = side === 'member_id' ? 'follow_member_id' : 'member_id'
    // "3:5" becomes member 3 following member 5. The column in other is held fixed and side names
    // the person shown: the fans of member 1 are the rows with follow_member_id 1, which in the
    // seeds gives members 2, 3 and 5. Without a member_id in the query the caller's own list is
    // meant.
    const found = state(call).follows.map(name => name.split(':').map(Number))
      .map(([member_id = 0, follow_member_id = 0]) => ({ member_id, follow_member_id }))
      .filter(follow => follow[other] === (Number(whose) || member_id) && person(follow[side]).nickname.includes(keyword))
    const page = rows(found, query(call))
    // is_follow tells whether the caller follows the person shown, even in somebody else's list.
    // The time is empty for a person without posts of their own.
    return ok({ ...page, data: page.data.map(follow => ({
      ...follow, ...person(follow[side]), is_follow: flag(state(call).follows.includes(`${member_id}:${follow[side]}`)),
      content_create_time: home(call, follow[side]).own.slice(0, 1).map(({ daysAgo }) => moment(-daysAgo)).join(),
    })) })
  }
  api.get('sow_community/follow/member', people('follow_member_id'))
  api.get('sow_community/follow/fans', people('member_id'))

  api.post('sow_community/follow', async (call) => {
    const { member_id } = member(call)
    const { follow_member_id: whom, is_follow: on } = await body(call)
    if (Number(whom) === member_id) return fail('不能关注自己')
    if (!writers.some(writer => writer.member_id === Number(whom))) return fail('会员不存在')
    mark(state(call).follows, `${member_id}:${whom}`, on)
    return ok()
  })

  api.get('sow_community/treasure/content', (call) => {
    const goods = findGoods(query(call).treasure_id)
    const about = state(call).posts.filter(post => goods && isPublic(post) && post.goods.includes(goods.id))
    // Only the list is cut to a page; the count beside it covers all posts about the goods.
    // Unknown goods give an empty list and empty info.
    const page = rows(about, query(call))
    return ok({
      treasure_info: goods ? { treasure_image: picture(goods.picture), treasure_name: goods.name, count: about.length } : {},
      list: { ...page, data: page.data.map(post => postRow(call, post)) },
    })
  })
}
