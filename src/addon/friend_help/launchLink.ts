import type { Invitation } from '@/kits/activity/invitation'
import type { NavigationTarget } from '@/routing/navigation'
import { FRIEND_HELP_GOODS, type HelpKind, type LaunchId } from './api'

/** Where friends help a launch: the goods, opened with it. Without a launch it is the goods alone. */
export function launchLink(type: HelpKind | undefined, friend_help_id: number | string, launch_id?: number | string, poster_id: number | string = 0): Pick<Invitation, 'page' | 'poster'> {
  const param = { friend_help_id, ...(launch_id && { launch_id }) }
  const posterType = type === 'help' ? 'friend_help_goods' : 'friend_help_bargain_goods'
  return { page: { url: FRIEND_HELP_GOODS, param }, poster: { posterId: poster_id, posterType, posterParam: param } }
}

/** The page that shows how far a launch has come. */
export const progressPage = (type: HelpKind | undefined, { friend_help_id, launch_id }: LaunchId): NavigationTarget =>
  ({ url: `/addon/friend_help/pages/goods/${type === 'help' ? 'share' : 'bargain'}`, param: { friend_help_id, launch_id } })
