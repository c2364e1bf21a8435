import { nextTick, ref, shallowRef } from 'vue'
import type { PosterProps } from '@/components/sheet/sharePoster'
import type SharePoster from '@/components/sheet/SharePoster.vue'
import { type SharedPage, useShare } from '@/hooks/useShare'

type Target = Omit<SharedPage, 'signed'>

/** Something that friends are asked to join. */
export interface Invitation {
  /** What they open. */
  page: Target
  /** What the short link opens, if that is another page. */
  linked?: Target
  /** What the shop notes as the reason why a newcomer came. */
  from?: string
  title?: string
  desc?: string
  image?: string
  poster: Pick<PosterProps, 'posterId' | 'posterType' | 'posterParam'>
}

/**
 * Invites friends: chat, moments, poster and short link all lead to the same thing, whichever page the member is on.
 * The page holds `<SharePoster ref="inviteSheet" v-bind="poster" />`.
 */
export function useInvitation() {
  const { setShare } = useShare()
  const inviteSheet = ref<InstanceType<typeof SharePoster>>()
  const poster = shallowRef<Partial<PosterProps>>({})

  function offer({ page, linked, from, title, desc, image, poster: drawn }: Invitation) {
    const signed = (mid: number | string) => ({ mid, from })
    setShare({ page: { ...page, signed }, ...(linked && { linked: { ...linked, signed } }), wechat: { title, desc, url: image } })
    poster.value = drawn
  }

  /** What the page shares when nobody has asked for an invitation yet. Its poster is drawn ahead. */
  async function prepare(invitation: Invitation) {
    offer(invitation)
    await nextTick()
    void inviteSheet.value?.loadPoster()
  }

  async function invite(invitation: Invitation) {
    offer(invitation)
    await inviteSheet.value?.openShare()
  }

  return { inviteSheet, poster, prepare, invite }
}
