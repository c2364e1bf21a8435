import { nextTick, ref, shallowRef } from 'vue'
import type { PosterProps } from '@/components/sheet/sharePoster'
import type SharePoster from '@/components/sheet/SharePoster.vue'
import { sharerId, useShare, type ShareOptions } from '@/hooks/useShare'
import { markPage } from '@/routing/currentPage'
import { type PageParam, withQuery } from '@/routing/navigation'

/** Something that friends are asked to join. */
export interface Invitation {
  /** What they open. The member's id is added. */
  page: NonNullable<ShareOptions['page']>
  /** What the short link opens, if that is another page. */
  linked?: NonNullable<ShareOptions['page']>
  /** What the shop notes as the reason why a newcomer came. */
  from?: string
  title?: string
  desc?: string
  image?: string
  poster: Pick<PosterProps, 'posterId' | 'posterType' | 'posterParam'>
}

/** A guest's link names nobody. */
const signed = (param: PageParam | undefined, { from }: Pick<Invitation, 'from'>, mid?: number | string): PageParam => ({ ...param, ...(mid && { mid, from }) })

/** The poster and the short link for an invitation of this member. */
export const posterOf = ({ page, linked = page, from, poster }: Pick<Invitation, 'page' | 'linked' | 'from' | 'poster'>, mid?: number | string): PosterProps => ({
  ...poster,
  posterParam: { ...poster.posterParam, ...(mid && { member_id: mid }) },
  copyUrl: linked.url,
  copyUrlParam: withQuery('', signed(linked.param, { from }, mid)),
  isPreload: true,
})

/**
 * Invites friends: chat, moments, poster and short link all lead to the same thing, whichever page the member is on.
 * The page holds `<SharePoster ref="inviteSheet" v-bind="poster" />`.
 */
export function useInvitation() {
  const { setShare } = useShare()
  const inviteSheet = ref<InstanceType<typeof SharePoster>>()
  const poster = shallowRef<Partial<PosterProps>>({})

  /** What the page shares when nobody has asked for an invitation yet. Its poster is drawn ahead. */
  async function prepare(invitation: Invitation) {
    const isHere = markPage()
    const mid = await sharerId()
    if (!isHere()) return false
    const { page, title, desc, image } = invitation
    setShare({ page: { url: page.url, param: signed(page.param, invitation, mid) }, wechat: { title, desc, url: image } })
    poster.value = posterOf(invitation, mid)
    await nextTick()
    void inviteSheet.value?.loadPoster()
    return true
  }

  async function invite(invitation: Invitation) {
    if (await prepare(invitation)) await inviteSheet.value?.openShare()
  }

  return { inviteSheet, poster, prepare, invite }
}
