import { createWrite } from '@/hooks/createWrite'
import { getFriendHelpDetail, postLaunch, type LaunchWish } from './api'

/** `former`: the member's launch of this goods that was under way before, 0 for none. */
type Start = LaunchWish & { former: number }

/** Starts one launch, however often it is asked for. After a lost answer the goods tell whether it exists. */
export const launchStart = createWrite<Start, { launch_id: number | string }>({
  name: ({ friend_help_id }) => `friendHelpLaunch:${friend_help_id}`,
  records: '/addon/friend_help/pages/my_help',
  repeats: true,
  send: ({ former: _, ...wish }) => postLaunch(wish),
  before: ({ former }) => ({ former }),
  async isDone({ friend_help_id, former }) {
    const { data } = await getFriendHelpDetail({ friend_help_id }, { silentFailure: true })
    const launch = data?.process_launch
    return launch && Number(launch.id) !== Number(former) ? { launch_id: launch.id } : false
  },
})
