/*
 * Shows the community's tasks with the caller's progress and rewards. Each task comes from fixed
 * data, while the progress is counted from the community's state on every call, so a new like or
 * comment shows at once.
 */
import { findCoupon, couponRecord } from '../coupons'
import { communityTasks, type CommunityTask } from '../data/communityTasks'
import { fail, member, moment, ok, query, type Api, type Call } from '../kit'
import { countOf } from './community'

const types = { posts: 1, likes: 2, comments: 3 }
const states = { running: 0, reached: 1, issued: 2, coming: 3, over: 4 }

const couponsOf = (call: Call, { reward }: CommunityTask) => (reward.coupons ?? []).flatMap(({ id, num }) => {
  // A coupon that cannot be found is dropped from the reward instead of failing the whole task.
  const coupon = findCoupon(id)
  if (!coupon) return []
  const { title, type_name, min_condition_money, valid_type, valid_end_time, length } = couponRecord(call, coupon)
  return { coupon_id: id, price: coupon.price, num, title, type_name, min_condition_money, valid_type, valid_end_time, length }
})

function taskRow(call: Call, task: CommunityTask) {
  const { member_id } = member(call)
  // A count written in the task wins, even when it is 0; otherwise the member's own posts, likes
  // or comments are counted.
  const count = task.reached ?? countOf(call, member_id, task.what)
  const { point = 0, balance = 0 } = task.reward
  const coupon = couponsOf(call, task)
  // Only a running task can turn into a reached one: with a target of 3, a count of 2 gives 0 and
  // a count of 3 gives 1. The other states are passed on whatever the count is.
  return {
    rule_id: task.id,
    type: types[task.what],
    activity_name: task.name,
    num: task.target,
    my_num: count,
    reward_status: task.state === 'running' && count >= task.target ? states.reached : states[task.state],
    is_join: !task.only || task.only.includes(member_id),
    join_type: task.scopes,
    start_time: moment(task.from),
    end_time: moment(task.until),
    reward_json: { point, balance, coupon },
    rewarded_detail: task.state === 'issued' ? { point, balance, coupon_json: coupon, create_time: moment(task.until + 1) } : null,
  }
}

export default function tasks(api: Api) {
  api.get('sow_community/reward/list', call => ok({ list: communityTasks.map(task => taskRow(call, task)) }))

  api.get('sow_community/reward/detail', (call) => {
    const task = communityTasks.find(({ id }) => id === Number(query(call).rule_id))
    return task ? ok(taskRow(call, task)) : fail('任务不存在')
  })
}
