import { translate } from '@/locale'
import { formatMoney } from '@/utils/money'
import { shopMoment } from '@/utils/time'
import { type FenxiaoTask, fenxiaoPage, type TaskProgress } from '../api'

export const isStatus = ({ status }: FenxiaoTask, wanted: 1 | 2 | 3) => Number(status) === wanted
const isEndless = ({ time_type }: FenxiaoTask) => Number(time_type) === 2

/** For a page that can't show its task. */
export const missingTask = () => ({ url: fenxiaoPage('task_rewards'), title: translate('taskGone'), noId: translate('taskIdMissing') })

/** When a task begins, or ends if it has begun, in milliseconds. */
export const turnOf = (task: FenxiaoTask) =>
  isStatus(task, 1) ? shopMoment(task.start_time) : isStatus(task, 2) && !isEndless(task) ? shopMoment(task.end_time) : undefined

/** What the task counts, and how far the member has come: nothing is told of the latter before the first step. */
export function progressOf({ task_member, task_data }: FenxiaoTask) {
  const measure: TaskProgress = task_member?.task_data ?? task_data ?? {}
  const { title = '', util = '', now_data, end_data, show_progress } = measure
  return { title, util, sent: now_data ?? 0, reached: countText(now_data ?? 0, util), target: countText(end_data, util), percent: Number(show_progress?.rate) || 0 }
}

/** So many orders or people, or a sum. */
export const countText = (count: number | string | undefined, util?: string) => String((util === '元' && formatMoney(count)) || (count ?? '--'))

export const rewardOf = ({ rules }: FenxiaoTask) => Number(rules?.[0]?.reward?.commission) || 0

const CONDITIONS = ['order_num', 'order_money', 'child_num'] as const

/** What one reward takes, in words. */
function goalOf(task: FenxiaoTask) {
  const condition = task.rules?.[0]?.condition
  const counted = CONDITIONS.find(name => condition?.type?.includes(name)) ?? 'child_num'
  const { title, util } = progressOf(task)
  return translate('goal', { title, count: countText(condition?.[counted], util), unit: util })
}

const timesOf = ({ times }: FenxiaoTask) => (Number(times) ? translate('times', { times: times! }) : translate('anyTimes'))

function periodOf(task: FenxiaoTask) {
  const day = (time?: string) => time?.slice(0, 10) || '--'
  const state = translate(isStatus(task, 1) ? 'notBegun' : isStatus(task, 2) ? 'begun' : 'ended')
  return translate('period', { from: day(task.start_time), to: isEndless(task) ? translate('endless') : day(task.end_time), state })
}

interface Fact { label: string; text: string }

/** The unit is a word of the shop's: any other counts people. */
const doneIn = (unit: string) => (unit === '元' ? 'moneyDone' : unit === '单' ? 'ordersDone' : 'peopleDone')

function progressFacts(task: FenxiaoTask): Fact[] {
  const { title, util, reached } = progressOf(task)
  const times = Number(task.task_member?.complete_num) || 0
  return [
    { label: translate(doneIn(util)), text: translate('reached', { title, count: reached, unit: util }) },
    { label: translate('timesDone'), text: `${times}/${timesOf(task)}` },
    { label: translate('received'), text: translate('receivedSum', { times, money: formatMoney(times * rewardOf(task)) }) },
  ]
}

/** What is to be known about a task, card by card. */
export function taskCards(task: FenxiaoTask): { title: string; facts: Fact[] }[] {
  const money = formatMoney(rewardOf(task))
  return [
    ...task.task_member?.task_data && !isStatus(task, 1) ? [{ title: translate('progress'), facts: progressFacts(task) }] : [],
    {
      title: translate('information'),
      facts: [
        { label: translate('content'), text: goalOf(task) },
        { label: translate('reward'), text: translate('rewardMoney', { money }) },
        ...Number(task.type) === 1 ? [{ label: translate('mayTake'), text: timesOf(task) }] : [],
        { label: translate('time'), text: periodOf(task) },
      ],
    },
    {
      title: translate('rewardRules'),
      facts: [
        { label: translate('levels'), text: Number(task.level_type) === 2 ? Object.values(task.level_data ?? {}).join(',') : translate('allLevels') },
        { label: translate('measure'), text: progressOf(task).title },
        { label: translate('explained'), text: translate('explanation', { goal: goalOf(task), money }) },
      ],
    },
  ]
}
