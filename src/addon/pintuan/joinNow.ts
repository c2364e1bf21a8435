import { translate } from '@/locale'
import type { PageParam } from '@/routing/navigation'
import type { PintuanItem } from './api'
import { readGroup } from './groups'

/** How an activity and its open group stand for the member. */
export interface JoinCard {
  state: string
  /** What its button says; none without a text. */
  action: string
  /** What its page is opened with; nothing leads there once the group is over. */
  param?: PageParam
}

const word = (key: string) => translate(`pintuan.common.list.${key}`)

/** `over`: its group has run out of time. `complete` is what the button says when one member is missing. */
export function joinCard(item: PintuanItem, over: boolean, complete?: string): JoinCard {
  const { id, status = '', target_num, is_me, is_join } = item
  const group = item.process_group
  const alone = { pintuan_id: id }

  const state = status === 'wait' ? word('state.soon') : status === 'process' ? word(!group ? 'state.open' : over ? 'state.ended' : 'state.ending') : ''
  if (group && over) return { state, action: word('action.over') }
  if (status !== 'process') return { state, action: status === 'wait' ? word('action.regular') : '', param: alone }
  if (!group) return { state, action: word('action.start'), param: alone }

  const isIn = Number(is_me) === 1 || Number(is_join) === 1
  // A group may be larger than the smallest one of its activity.
  const isLast = readGroup({ target_num, ...group, status }).missing === 1
  return { state, action: isIn ? word('action.see') : (isLast && complete) || word('action.join'), param: { ...alone, group_id: group.id, channel: 'index' } }
}
