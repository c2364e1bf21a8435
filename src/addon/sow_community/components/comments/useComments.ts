import { nextTick, reactive, ref, toRefs } from 'vue'
import { createWrite } from '@/hooks/createWrite'
import { keepTyped } from '@/hooks/keepTyped'
import { pageOf, usePagedRows } from '@/hooks/usePagedRows'
import { translate } from '@/locale'
import { useMemberStore } from '@/stores/member'
import { createBusy } from '@/utils/async'
import type { LoginBackTarget } from '@/routing/loginBack'
import { isRefusal, UNSENT } from '@/utils/request'
import { askConfirm, showToast } from '@/utils/toast'
import { addComment, type CommunityComment, type CommunityPost, deleteComment, getCommentList, getContentDetail } from '../../api'
import { hasMember, lookFor, toggleCommentLike } from '../../posts'
import { deletedComments } from '../../records'

export interface CommentsOptions {
  /** Keys of texts: what the empty field says, and the question before a comment is deleted. */
  hint: string
  question: string
  /** So long a comment may be. */
  limit?: number
  inSheet?: boolean
  /** Where the login of a guest leads back to: the page on top without one. */
  back?: () => LoginBackTarget
  /** Why nobody can write under the post now. */
  refusal?: (post: CommunityPost) => string | undefined
  /** After a deletion, in place of counting what has gone. */
  recount?: (post: CommunityPost) => Promise<void>
}

type NewComment = Parameters<typeof addComment>[0] & {
  /** What stood there before: the highest id, and how many replies the comment had. */
  had: { newest: number; replies: number }
}

export type Comments = ReturnType<typeof useComments>

/** What members say about a post, and the member's own words. `CommentList` and `CommentField` show it. */
export function useComments(post: () => CommunityPost | undefined, { hint, question, limit = -1, inSheet, back, refusal, recount }: CommentsOptions) {
  const open = () => (post()?.community_comments_status ? post()!.content_id : 0)
  const { rows, list, reload, restart } = usePagedRows<CommunityComment>(
    async page => (open() ? getCommentList({ ...page, content_id: open() }) : pageOf<CommunityComment>([], page)),
    { open: true, filter: open, inSheet, id: comment => comment.comment_id },
  )

  /** `target` is whom the member answers; else they write to the post. `writing`: the field is open. */
  const begun = reactive({ text: '', target: undefined as CommunityComment | undefined, writing: false })
  const { text, target, writing } = toRefs(begun)
  keepTyped(() => post() && `comment:${post()!.content_id}`, begun, () => hasMember(back?.()))
  const focused = ref(false)

  /** Opens the field: for an answer to a comment, else for what it was open for before. Guests log in first, and lose no words by it. */
  function write(to = target.value) {
    if (!hasMember(back?.())) return
    target.value = to
    writing.value = true
    // Again for a field that has the focus already, so that the keyboard opens.
    focused.value = false
    void nextTick(() => { focused.value = true })
  }

  const leave = () => Object.assign(begun, { text: '', target: undefined, writing: false })

  const isOwn = ({ member_id }: CommunityComment) => Number(useMemberStore().info?.member_id) === member_id
  const shown = () => rows.value.flatMap(comment => [comment, ...comment.child_list])
  const commentOf = (id?: number) => rows.value.find(({ comment_id }) => comment_id === id)

  const { busy: sending, run: sendOnce } = createWrite({
    name: () => `comment:${post()?.content_id}`,
    send: ({ had: _, ...comment }: NewComment) => addComment(comment),
    repeats: true,
    before: ({ had }) => ({ had }),
    async isDone({ comment_content, parent_comment_id: under, had }) {
      await reload()
      if (list.foot === 'failed') return undefined
      const isIt = (comment: CommunityComment) => comment.comment_id > had.newest && isOwn(comment) && comment.comment_content === comment_content
      const parent = commentOf(under)
      const found = shown().find(isIt) ?? (await newReplies(parent, had.replies)).find(isIt)
      if (found && !shown().includes(found)) parent?.child_list.unshift(found)
      // One that waits for its review can't be seen.
      return found ?? (post()?.comment_moderation_status ? undefined : false)
    },
  })

  /** Those that have come since there were `before` of them: the newest stand last. */
  async function newReplies(parent: CommunityComment | undefined, before: number) {
    const more = parent ? parent.reply_num - before : 0
    if (!parent || more <= 0) return []
    const { content_id, comment_id, first_comment_id, reply_num } = parent
    const page = Math.max(1, Math.ceil((reply_num - 1) / 20))
    const { data } = await getCommentList({ page, limit: 20, content_id, parent_comment_id: comment_id, first_comment_id })
    return data.data.slice(-more)
  }

  async function send() {
    const about = post()
    const words = text.value.trim()
    if (!about || !words) return
    const no = refusal?.(about)
    if (no) return showToast(no)
    if (!hasMember(back?.())) return
    const to = target.value
    const under = to?.parent_comment_id
    const parent_comment_id = under || to?.comment_id
    const outcome = await sendOnce({
      had: { newest: Math.max(0, ...shown().map(({ comment_id }) => comment_id)), replies: commentOf(parent_comment_id)?.reply_num ?? 0 },
      content_id: about.content_id,
      comment_content: words,
      parent_comment_id,
      reply_member_id: under ? to!.member_id : 0,
      level: under ? to!.level : 0,
    })
    if (outcome.end === 'refused') return lookAgain(about)
    if (outcome.end !== 'done') return
    if (text.value.trim() === words) {
      text.value = ''
      writing.value = false
    }
    // Until it is approved nobody sees it.
    if (about.comment_moderation_status) return
    about.comment_num++
    if (post() !== about) return
    if (outcome.data) add(outcome.data)
    else void reload()
  }

  function add(comment: CommunityComment) {
    if (shown().some(({ comment_id }) => comment_id === comment.comment_id)) return
    // What is on its way was asked for before.
    if (list.foot === 'loading') return void reload()
    const parent = comment.parent_comment_id && rows.value.find(({ comment_id }) => comment_id === comment.parent_comment_id)
    if (!parent) return void (rows.value = [comment, ...rows.value])
    parent.child_list.unshift(comment)
    parent.reply_num++
  }

  /** After a refusal: the comment, or the whole post, may have been deleted on another phone. Nobody answers a comment that isn't there. */
  async function lookAgain(about: CommunityPost) {
    await Promise.all([reload(), lookFor(about)])
    if (target.value && !target.value.parent_comment_id && list.foot !== 'failed' && !commentOf(target.value.comment_id)) target.value = undefined
  }

  async function like(comment: CommunityComment) {
    if (!(await toggleCommentLike(comment, back?.()))) void reload()
  }

  /** Leaves the reply that came with the comment. */
  function fold(comment: CommunityComment) {
    const first = comment.child_list.filter(({ comment_id }) => comment_id === comment.first_comment_id)
    if (first.length) comment.child_list = first
  }

  const { run: removeOnce } = createBusy()
  const remove = (comment: CommunityComment) => removeOnce(async () => {
    const about = post()
    if (!about || !(await askConfirm({ content: translate(question), danger: true }))) return
    try {
      await deleteComment(comment.comment_id)
    } catch (failure) {
      if (isRefusal(failure)) return lookAgain(about)
      // Without an answer it may have gone all the same.
      if (failure !== UNSENT) await Promise.all([reload(), getContentDetail(about.content_id).catch(() => {})])
      return
    }
    deletedComments.add(comment.comment_id)
    if ([target.value?.comment_id, target.value?.parent_comment_id].includes(comment.comment_id)) target.value = undefined
    const parent = rows.value.find(({ comment_id }) => comment_id === comment.parent_comment_id)
    if (parent) parent.reply_num = Math.max(0, parent.reply_num - 1)
    if (!recount) about.comment_num = Math.max(0, about.comment_num - 1 - comment.reply_num)
    await Promise.all([reload(), recount?.(about)])
  })

  return reactive({
    hint, limit, rows, list, restart, text, target, writing, focused, sending,
    write, leave, send, remove, fold, isOwn, like,
  })
}
