/*
 * Serves a referral programme from fixed data: activities with a list of steps, and rewards worked
 * out once, at load, from the orders brought to each. An order earns the step at its place in the
 * round, and after the last step a new round begins. The routes filter that one list by caller and
 * activity and then add it up, so totals, rounds and lists agree. Only member 1 has rewards; for
 * others the same routes work on empty lists.
 */
import { findGoods } from '../catalogue'
import { fail, guestOrMember, moment, ok, picture, query, type Api, type Call } from '../kit'
import { modules } from '../modules'
import { fen, sum, yuan } from '../pricing'

modules.tq_newman = {
  memberCentre: [{ title: '推广返利', url: '/addon/tq_newman/pages/index', drawing: 'rebate', place: 67 }],
}

const SHARE = 0
const FIXED = 1
const STATUS_NAMES = { 1: '进行中', 2: '已结束', 3: '未开始' }

interface Activity {
  id: number
  name: string
  status: keyof typeof STATUS_NAMES
  drawing: string
  /**
   * With SHARE a step is a percentage of the order's money, with FIXED an amount in yuan.
   */
  type: number
  /** What the orders of a round give, one after the other. */
  steps: number[]
  goods: number[]
  /**
   * Days counted from now, negative for the past, so that an activity stays running, over or ahead
   * whatever the date is.
   */
  days: [from: number, to: number]
}

const activities: Activity[] = [
  { id: 61, name: '春季焕新推广返利', status: 1, drawing: 'scenes/picnic.svg', type: SHARE, steps: [3, 5, 8], goods: [1, 8, 15], days: [-40, 50] },
  { id: 62, name: '推荐新朋友买狗狗主粮，每五单一轮，越往后返得越多', status: 1, drawing: '', type: FIXED, steps: [2, 4, 6, 8.5, 20.1], goods: [3], days: [-12, 18] },
  { id: 63, name: '夏日清凉专场', status: 3, drawing: 'scenes/park-run.svg', type: SHARE, steps: [4, 6], goods: [], days: [30, 60] },
  { id: 64, name: '年货节推广', status: 2, drawing: 'scenes/sofa-nap.svg', type: FIXED, steps: [5, 10, 15], goods: [2], days: [-110, -80] },
]

/**
 * Ten characters of the time are the date alone. An empty drawing is passed on as an empty image
 * and never reaches `picture`.
 */
const record = ({ id, name, drawing, type, days: [from, to] }: Activity) => ({
  activity_id: id, activity_name: name, image: drawing && picture(drawing), reward_type: type, start_time: moment(from).slice(0, 10), end_time: moment(to).slice(0, 10),
})
/**
 * Counts start at 1: the steps 3, 5, 8 become the counts 1, 2, 3.
 */
const stepsOf = ({ steps }: Activity) => steps.map((value, index) => ({ count: index + 1, value }))
const listed = (activity: Activity) => ({
  ...record(activity), activity_status: activity.status, activity_status_text: STATUS_NAMES[activity.status], max_count: activity.steps.length, max_value: Math.max(...activity.steps),
})

/** Orders that 林小满 has brought: for each activity how many, and how long ago the latest one is. */
const brought = [{ id: 61, orders: 8, since: -0.1 }, { id: 62, orders: 3, since: -3 }, { id: 64, orders: 22, since: -80 }]

/**
 * Index 0 is the oldest order and the last one lies at `since`. For activity 61, index 7 gives
 * money 39 + 329 % 260 = 108, round 3 and place 2 in it, so 5 % of 108 = 5.40. Every id in
 * `brought` must exist in `activities`, and order_id stays unique while an activity has at most
 * 100 orders.
 */
const rewards = brought.flatMap(({ id, orders, since }) => Array.from({ length: orders }, (_, index) => {
  const { name, type, steps } = activities.find(activity => activity.id === id)!
  const place = index % steps.length
  const money = 39 + (index * 47) % 260
  // Orders are 1.3 days apart, and those older than 6 days count as settled. Of the 8 orders of
  // activity 61, index 2 lies at -6.6 and is settled, index 3 at -5.3 and isn't.
  const days = since - (orders - 1 - index) * 1.3
  return {
    activity_id: id, activity_name: name, money, days,
    order_sn: index === 1 ? '' : `2025${String(1000206207 + id * 100_000 + index * 337)}`, order_id: 9000 + id * 100 + index,
    is_settled: days < -6 ? 1 : 0, reward_round: Math.floor(index / steps.length) + 1, reward_round_num: place + 1,
    reward_rate: type === SHARE ? steps[place] : 0, amount: (type === SHARE ? money * steps[place]! / 100 : steps[place]!).toFixed(2), create_time: moment(days),
  }
})).sort((one, other) => other.days - one.days)

/**
 * Built newest first, so the index route can take the first five without sorting. Some entries
 * lack a nickname, headimg or mobile, which pages have to cope with.
 */
const friends = Array.from({ length: 14 }, (_, index) => ({
  headimg: index % 4 === 2 ? '' : picture(`people/member-${index % 6 + 1}.svg`),
  nickname: ['栗子妈', '阿澈', '', '老周家的金毛', '爱晒太阳的糯米团和她的三只猫'][index % 5]!,
  mobile: index % 6 === 3 ? '' : `13${index % 9}1234${2031 + index * 137}`, create_time: moment(-index * 2.6 - 0.2), days: -index * 2.6 - 0.2,
}))

const isPromoter = (call: Call) => guestOrMember(call)?.member_id === 1
/**
 * An activity of 0 or NaN selects all rewards, so a query without activity_id needs no case of its
 * own.
 */
const rewardsOf = (call: Call, activity = 0) => (isPromoter(call) ? rewards.filter(({ activity_id }) => !activity || activity_id === activity) : [])
/**
 * The amounts are strings in yuan; adding them in fen keeps decimal fractions out of the sum.
 */
const total = (list: { amount: string }[]) => yuan(sum(list.map(({ amount }) => fen(Number(amount)))))

/**
 * Throws instead of returning a failure, so the routes can use the result without a check.
 */
const findActivity = (call: Call) => {
  const found = activities.find(({ id }) => id === Number(call.req.param('id')))
  if (!found) throw fail('活动不存在')
  return found
}

export default function rebates(api: Api) {
  api.get('tq_newman/index', (call) => {
    const member = guestOrMember(call)
    const all = rewardsOf(call)
    const came = isPromoter(call) ? friends : []
    // The windows roll back from now and don't follow the calendar: `today` is the last 24 hours.
    // For member 1 that holds one order, the one at -0.1 days, while the week holds 6 + 3 = 9.
    const within = (from: number) => {
      const orders = all.filter(({ days }) => days > from)
      return {
        new_members: came.filter(({ days }) => days > from).length, new_orders: orders.length,
        order_amount: sum(orders.map(({ money }) => money)).toFixed(2), rebate_amount: total(orders),
      }
    }
    // Activities with at least one reward. Only full rounds are counted below: 8 orders by 3
    // steps, 3 by 5 and 22 by 3 give 2 + 0 + 7 = 9.
    const taken = activities.filter(({ id }) => all.some(({ activity_id }) => activity_id === id))
    return ok({
      ...member && { member: { headimg: member.headimg, nickname: member.nickname } },
      total_reward: total(all), total_num: all.length, total_round: sum(taken.map(({ id, steps }) => Math.floor(rewardsOf(call, id).length / steps.length))),
      data_stat: { today: within(-1), week: within(-7), month: within(-30) },
      my_activity: taken.map(listed),
      reward_list: all.slice(0, 5).map(({ create_time, amount, activity_name }, index) => ({ create_time, amount, activity: index === 1 ? null : { activity_name } })),
      promotion_list: came.slice(0, 5),
    })
  })

  api.get('tq_newman/activity/list', () => ok(activities.map(listed)))

  api.get('tq_newman/activity/detail/:id', (call) => {
    const activity = findActivity(call)
    const goods = activity.goods.map((id, index) => {
      const { name, picture: drawing, skus } = findGoods(id)!
      const price = skus[0]!.price.toFixed(2)
      // The second goods has an empty price and only a sale_price, so a page can't rely on both
      // being filled.
      return { goods_id: id, goods_name: name, goods_cover: picture(drawing), price: index === 1 ? '' : price, sale_price: price }
    })
    // next_count is the order that starts the next round: 4 for an activity with three steps.
    return ok({ ...record(activity), rule_list: stepsOf(activity), goods, next_count: activity.steps.length + 1 })
  })

  api.get('tq_newman/activity/process/:id', (call) => {
    const activity = findActivity(call)
    const { steps } = activity
    const mine = rewardsOf(call, activity.id)
    // With 8 orders and 3 steps, 2 rounds are finished, the current round is 3 and it holds 2
    // orders. When the last order completes a round, the current round is already the next one,
    // with 0 orders.
    const finished = Math.floor(mine.length / steps.length)
    return ok({
      ...record(activity), max_count: steps.length, max_value: Math.max(...steps), current_round: finished + 1, current_num: mine.length % steps.length,
      total_num: mine.length, total_reward: total(mine), finish_round: finished, reward_rule: stepsOf(activity),
    })
  })

  api.get('tq_newman/activity/reward', (call) => {
    const list = rewardsOf(call, Number(query(call).activity_id))
    // These totals go out as numbers, whereas the index and process routes send them as `total`
    // returns them.
    return ok({
      total_reward: Number(total(list)), total_unsettled: Number(total(list.filter(({ is_settled }) => !is_settled))), total_settled: Number(total(list.filter(({ is_settled }) => is_settled))),
      total_orders: list.length, list,
    })
  })

  api.get('tq_newman/promotion', call => ok(isPromoter(call) ? friends : []))
}
