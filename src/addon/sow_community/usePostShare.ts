/*
 * Puts a post into the share data and opens the poster sheet for it. The page's own post gets
 * there through a watcher, any other through `sharePost`, and both go by `setPostShare`. Whether
 * the link names the sharer rests on `useShareMid`, whose answer `sharePost` awaits first.
 */
import { ref, watch } from 'vue'
import type SharePoster from '@/components/sheet/SharePoster.vue'
import { usePageShown } from '@/hooks/usePageShown'
import { useShare } from '@/hooks/useShare'
import { translate } from '@/locale'
import { markPage } from '@/routing/currentPage'
import { createBusy } from '@/utils/async'
import { plainText } from '@/utils/plainText'
import { showToast } from '@/utils/toast'
import { type CommunityPost, shareContent } from './api'
import { postPage } from './posts'
import { useShareMid } from './useShareMid'

/** Shares posts by the page's `SharePoster`, bound to `sheet`. `current` is the post that fills the page, where one does. */
export function usePostShare(current: () => CommunityPost | undefined = () => undefined) {
  const sheet = ref<InstanceType<typeof SharePoster>>()
  const shown = usePageShown()
  const { setShare } = useShare()
  const { onlySelf, shareWithMid, readyMid } = useShareMid()
  const sharing = createBusy()

  function setPostShare(post: CommunityPost) {
    // `signed` is a function, so `shareWithMid` is asked when it is called, not now.
    setShare({
      page: { url: postPage(post), param: { content_id: post.content_id }, signed: mid => (shareWithMid(post) ? { mid, from: 'community' } : {}) },
      wechat: { title: post.content_title, desc: plainText(post.content), url: post.content_cover },
    })
  }

  // Hiding the page turns the id into undefined, so coming back counts as a change and sets this
  // post again.
  watch(() => (shown.value ? current()?.content_id : undefined), id => id && setPostShare(current()!), { immediate: true })

  const sharePost = (post: CommunityPost) => sharing.run(async () => {
    const isHere = markPage()
    const ready = await readyMid()
    // The member may have left during the wait; a toast or sheet would then come too late.
    if (!isHere()) return
    if (!ready) return showToast(translate('shareNotNow'))
    setPostShare(post)
    shareContent(post.content_id).catch(() => {})
    await sheet.value?.openShare()
  })

  /** On the button: a member's own post may earn them something. */
  const shareWord = (post: CommunityPost, usual: string) => translate(onlySelf(post) ? 'shareMyPost' : usual)

  return { sheet, sharePost, shareWord, onlySelf }
}
