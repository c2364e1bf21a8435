/*
 * Builds the invitation to a launch from its link, share texts and goods, and hands it to the
 * shared invitation sheet and poster.
 */
import { useInvitation, type Invitation } from '@/kits/activity/invitation'
import type { FriendHelpLaunch } from './api'
import { kindOf } from './launch'
import { launchLink } from './launchLink'

function invitationTo(launch: FriendHelpLaunch): Invitation {
  // Renamed to `own`, as `launch` is the parameter; without share_config both texts are undefined.
  const { launch: own, common } = launch.share_config ?? {}
  const { title, sub_title, cover_thumb_big } = launch.goods
  // Title and desc are chosen separately, and an empty text falls through like a missing one.
  return {
    ...launchLink(kindOf(launch), launch.friend_help_id, launch.id, launch.friend_help?.poster_id),
    title: own?.title || common?.title || title,
    desc: own?.desc || common?.desc || sub_title,
    image: cover_thumb_big,
  }
}

/** `useInvitation` for a launch. */
export function useLaunchInvitation() {
  const { inviteSheet, poster, prepare, invite } = useInvitation()
  return {
    inviteSheet,
    poster,
    prepareFor: (launch: FriendHelpLaunch) => prepare(invitationTo(launch)),
    inviteTo: (launch: FriendHelpLaunch) => invite(invitationTo(launch)),
  }
}
