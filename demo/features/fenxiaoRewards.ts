/*
 * Serves two reward schemes for distributors: tasks with a target, and sale periods in which
 * distributors are ranked by turnover. For a period, a ranking is built from prepared rivals plus
 * the caller, the caller's place in it decides the reward, and the amounts in the other replies
 * are sums of those rewards. Nothing is stored; each reply is worked out afresh from fixed data.
 * Task progress and periods exist for member 1 only.
 */
import { levelName, periods, rivals, saleThreshold, saleTiers, targets, tasks, type Task } from '../data/fenxiao'
import { fail, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { fen, sum, yuan } from '../pricing'
import { person } from './fenxiao'
import { distributor } from './referral'

const STATUS_NAMES = { 1: '未开始', 2: '进行中', 3: '已结束' }

function taskRecord(call: Call, task: Task) {
  // Days are offsets that moment turns into dates. A missing second one means the task has no end,
  // which shows as time_type 2 and an empty end_time.
  const { id, name, status, days: [from, to], drawing, type, times, measure, target, commission, remark } = task
  const goal = { ...targets[measure], end_data: String(target) }
  // A pair: progress towards the target, then how often the task was completed. It stays undefined
  // for other distributors, whose task_member is then null.
  const reached = distributor(call).member_id === 1 ? task.reached : undefined
  // In rules the computed key comes last and overwrites just one of the zeros. Progress is capped
  // at 100: 30 of 40 shows 75, and 50 of 40 shows 100 instead of 125.
  return {
    id, name, status, status_name: STATUS_NAMES[status], time_type: to === undefined ? 2 : 1, start_time: moment(from), end_time: to === undefined ? '' : moment(to),
    cover_thumb_mid: drawing && picture(drawing), type, times, remark,
    level_type: task.levels ? 2 : 1, level_data: Object.fromEntries((task.levels ?? []).map(level => [level, levelName(level)])),
    rules: [{ condition: { type: [measure], order_num: 0, order_money: '0.00', child_num: 0, [measure]: target }, reward: { commission: commission.toFixed(2) } }],
    task_data: goal,
    task_member: reached
      ? { complete_num: reached[1], task_data: { ...goal, now_data: String(reached[0]), show_progress: { rate: Math.min(100, Math.round(reached[0] / target * 100)) } } }
      : null,
  }
}

function findTask(call: Call) {
  const found = tasks.find(({ id }) => id === Number(call.req.param('id')))
  // Thrown, not returned, so callers can use the result without a check.
  if (!found) throw fail('任务不存在')
  return found
}

type Period = typeof periods[number]

/** All who sold in a period, the best first. */
function rankingOf(call: Call, { money }: Period) {
  const current = distributor(call)
  // Rivals get ids from 900 upwards. standing finds the caller by member_id, so real members must
  // stay out of that range.
  const others = rivals.map(([nickname, head, sold], index) => ({
    member: { member_id: 900 + index, nickname, username: `pet_${80310 + index * 9}`, headimg: head && picture(`people/${head}.svg`) }, order_money: sold.toFixed(2),
  }))
  // The caller joins the ranking only when the turnover reaches saleThreshold. Rivals are listed
  // first and the sort is stable, so on equal money the rival stays ahead.
  const mine = { member: { member_id: current.member_id, ...person(current) }, order_money: money.toFixed(2) }
  return [...others, ...money >= Number(saleThreshold) ? [mine] : []].sort((one, other) => Number(other.order_money) - Number(one.order_money))
}

/**
 * Tiers must be in rising order of end, as the first one that reaches the rank wins. With ends 1,
 * 3 and 10, rank 2 gets the second tier. Rank 0 means not ranked and earns '0.00', as does a rank
 * beyond the last tier.
 */
const rewardAt = (rank: number) => (rank > 0 && saleTiers.find(({ end }) => rank <= end)?.reward.commission) || '0.00'

/** How the member stands, and what the last one with a better reward has sold. */
function standing(call: Call, period: Period) {
  const ranking = rankingOf(call, period)
  // findIndex gives -1 for someone who isn't ranked, so adding 1 makes ranks start at 1 and leaves
  // 0 for unranked.
  const rank = ranking.findIndex(({ member }) => member.member_id === distributor(call).member_id) + 1
  // The nearest tier above the caller's own. With ends 1, 3 and 10, rank 5 finds the one ending at
  // 3, rank 1 finds none, and an unranked caller aims for the last.
  const better = saleTiers.findLast(({ end }) => !rank || end < rank)
  // The seller in the last place of that tier is the one to overtake. A ranking shorter than the
  // tier gives undefined, and the difference becomes '0.00'.
  const ahead = better && ranking[better.end - 1]
  // The extra fen is needed because drawing level isn't enough: with 500.00 ahead and 480.00 sold,
  // 50000 - 48000 + 1 = 2001, shown as 20.01.
  return {
    now_reward: rewardAt(rank),
    diff_order_money: ahead ? yuan(fen(Number(ahead.order_money)) - fen(period.money) + 1) : '0.00',
    prev_reward: better?.reward.commission ?? '0.00',
  }
}

/**
 * Periods last 30 days, and both ends are set to midnight by replacing the time after the date.
 */
const times = ({ days }: Period) => ({ sale_start_time: moment(days).replace(/ .*/, ' 00:00:00'), sale_end_time: moment(days + 30).replace(/ .*/, ' 00:00:00') })

const periodsOf = (call: Call) => distributor(call).member_id === 1 ? periods : []

function findPeriod(call: Call) {
  // Searches only the caller's own periods, so other distributors get the error for any id.
  const found = periodsOf(call).find(({ id }) => id === Number(call.req.param('id')))
  if (!found) throw fail('销售周期不存在')
  return found
}

export default function fenxiaoRewards(api: Api) {
  api.get('shop_fenxiao/task/config', () => ok({ is_open: 1 }))
  api.get('shop_fenxiao/task/lists', (call) => {
    const { status, ...page } = query(call)
    return ok(rows(tasks.filter(task => !status || task.status === Number(status)).map(task => taskRecord(call, task)), page))
  })
  api.get('shop_fenxiao/task/detail/:id', call => ok(taskRecord(call, findTask(call))))
  api.get('shop_fenxiao/task_reward_list/:id', (call) => {
    const { commission, reached, days } = findTask(call)
    const completed = distributor(call).member_id === 1 ? reached?.[1] ?? 0 : 0
    const paid = { reward_money: commission.toFixed(2), is_send: 1, send_time: moment(days[0] + 7), send_timer: 0 }
    // send_timer is a Unix time in seconds, three days ahead. Only the first row can be pending,
    // and only while the task hasn't ended; an open-ended task compares undefined < 0, which is
    // false, and keeps it pending.
    const pending = { reward_money: commission.toFixed(2), is_send: 0, send_time: '', send_timer: Math.floor(Date.now() / 1000) + 3 * 86_400 }
    // The one completed last is still to be paid.
    return ok(Array.from({ length: completed }, (_, index) => index || days[1]! < 0 ? paid : pending))
  })

  api.get('shop_fenxiao/sale/config', () => ok({ is_open: 1, reward: saleTiers }))
  api.get('shop_fenxiao/sale_member_commission', (call) => {
    const total = (list: Period[]) => yuan(sum(list.map(period => fen(Number(standing(call, period).now_reward)))))
    // Skips the running period, so it must stay first in periods. The sale_member list relies on
    // the same order.
    const ended = periodsOf(call).slice(1)
    return ok({ sale_commission: total(ended), wait_sale_commission: total(ended.filter(({ sent }) => !sent)), sale_commission_send: total(ended.filter(({ sent }) => sent)) })
  })
  // The period that runs has a request of its own.
  api.get('shop_fenxiao/sale_member', (call) => {
    const { is_send = 'all', ...page } = query(call)
    // '1' asks for periods already paid out, any value other than that and 'all' for those still
    // unpaid.
    const found = periodsOf(call).slice(1).filter(({ sent }) => is_send === 'all' || sent === (is_send === '1'))
    return ok(rows(found.map(period => ({
      period_id: period.id, is_settlement: period.settled ? 1 : 0, sale_end_time: times(period).sale_end_time, order_money: period.money.toFixed(2),
      is_send: period.sent ? 1 : 0, reward_money: standing(call, period).now_reward,
    })), page))
  })
  api.get('shop_fenxiao/sale_ranking_now', (call) => {
    // For a caller without periods this is undefined and the reply is null.
    const [now] = periodsOf(call)
    return ok(now ? { id: now.id, total_order_money: now.money.toFixed(2), total_reward_money: standing(call, now).now_reward, sale_end_time: times(now).sale_end_time } : null)
  })
  api.get('shop_fenxiao/sale_member/:id', (call) => {
    const period = findPeriod(call)
    // A settled period shows its reward and no diff_data. An open one shows '0.00' as reward, with
    // the expected reward and the gap to the next tier in diff_data.
    const diff_data = standing(call, period)
    const current = distributor(call)
    return ok({
      is_settlement: period.settled ? 1 : 0, order_money: period.money.toFixed(2), reward_money: period.settled ? diff_data.now_reward : '0.00',
      diff_data: period.settled ? null : diff_data, ...times(period), member: { member_id: current.member_id, ...person(current) },
    })
  })
  api.get('shop_fenxiao/sale_ranking/:id', call => ok(rankingOf(call, findPeriod(call))))
}
