import { ref, watch } from 'vue'
import type SharePoster from '@/components/sheet/SharePoster.vue'
import { usePageShown } from '@/hooks/usePageShown'
import { useShare } from '@/hooks/useShare'
import { translate } from '@/locale'
import { useMemberStore } from '@/stores/member'
import { plainText } from '@/utils/richText'
import { type CommunityPost, shareContent } from './api'
import { postPage } from './posts'
import { useShareMid } from './useShareMid'

/** Shares posts by the page's `SharePoster`, bound to `sheet`. `current` is the post that fills the page, where one does. */
export function usePostShare(current: () => CommunityPost | undefined = () => undefined) {
  const sheet = ref<InstanceType<typeof SharePoster>>()
  const shown = usePageShown()
  const { setShare } = useShare()
  const { onlySelf, shareWithMid } = useShareMid()

  const sharer = (post: CommunityPost) => (shareWithMid(post) ? useMemberStore().info?.member_id : undefined)

  function setPostShare(post: CommunityPost) {
    const mid = sharer(post)
    setShare({
      page: { url: postPage(post), param: { content_id: post.content_id, ...(mid && { mid, from: 'community' }) } },
      wechat: { title: post.content_title, desc: plainText(post.content), url: post.content_cover },
    })
  }

  // Also when the member's right to be named comes later than the post.
  watch(() => {
    const post = shown.value ? current() : undefined
    return post && `${post.content_id} ${sharer(post)}`
  }, () => { if (shown.value && current()) setPostShare(current()!) }, { immediate: true })

  function sharePost(post: CommunityPost) {
    setPostShare(post)
    shareContent(post.content_id).catch(() => {})
    sheet.value?.openShare()
  }

  /** On the button: a member's own post may earn them something. */
  const shareWord = (post: CommunityPost, usual: string) => translate(onlySelf(post) ? 'shareMyPost' : usual)

  return { sheet, sharePost, shareWord, onlySelf }
}
