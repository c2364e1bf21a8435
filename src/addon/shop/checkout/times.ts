import { translate } from '@/locale'
import { serverNow } from '@/utils/clock'
import { readJson } from '@/utils/json'
import { shopDay, shopDayText } from '@/utils/time'

/** When a store hands goods out, or brings them. */
export interface DeliveryTimeRules {
  /** Length of a slot in minutes; without it each opening time is one slot. */
  time_interval?: number | string
  /** Weekdays as "1,2,0" or a list, 0 for Sunday; none mean every day. */
  time_week?: string | (number | string)[]
  /** Opening times of a day, in seconds after midnight; none mean the whole day. */
  trade_time_json?: { start_time: number | string; end_time: number | string }[] | string
  /** How many days can be chosen from, and how many days ahead the first one lies. */
  most_day?: number | string
  advance_day?: number | string
  /** "subscribe": the store brings the goods at once while it is open, or in a slot. */
  type?: 'subscribe'
}

/** Means "deliver now" wherever a time can stand. */
export const AT_ONCE = '立即配送'

export interface DeliveryDay {
  date: string
  name: string
  slots: string[]
}

/** Texts about delivery, on whatever page. */
export const text = (key: string, params?: Record<string, string | number>) => translate(`shop.common.delivery.${key}`, params)

const two = (number: number) => String(number).padStart(2, '0')
const clock = (minutes: number) => `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`
const weekdayOf = (date: string) => new Date(date).getUTCDay()

function nameOf(date: string): string {
  const [, month = 0, day = 0] = date.split('-').map(Number)
  const near = ['today', 'tomorrow'].find((_, days) => shopDayText(days) === date)
  const name = near ? text(near) : text('weekdays').split(' ')[weekdayOf(date)] ?? ''
  return text('date', { month, day, name })
}

function readOpening(times: DeliveryTimeRules['trade_time_json']) {
  const listed = readJson<{ start_time: number | string; end_time: number | string }[]>(times, [])
  return (listed.length ? listed : [{ start_time: 0, end_time: 86_400 }])
    .map(({ start_time, end_time }) => ({ from: Math.floor(Number(start_time) / 60), to: Math.floor(Number(end_time) / 60) }))
}

/** The days that still have free slots, each with them. */
export function offeredDays(rules: DeliveryTimeRules): DeliveryDay[] {
  const weekdays = String(rules.time_week ?? '').split(',').map(day => day.trim()).filter(Boolean)
  const open = readOpening(rules.trade_time_json)
  const first = Number(rules.advance_day) || 0
  const minute = Math.floor((serverNow() - shopDay()) / 60_000)

  return Array.from({ length: Number(rules.most_day) || 7 }, (_, index) => first + index).flatMap((days) => {
    const date = shopDayText(days)
    if (weekdays.length && !weekdays.includes(String(weekdayOf(date)))) return []
    const slots = open.flatMap(({ from, to }) => {
      const length = Number(rules.time_interval) || to - from
      return Array.from({ length: Math.max(0, Math.ceil((to - from) / length)) }, (_, index) => from + index * length)
        .filter(start => days > 0 || start > minute)
        .map(start => `${clock(start)}-${clock(Math.min(to, start + length))}`)
    })
    if (rules.type === 'subscribe' && !days && open.some(({ from, to }) => from <= minute && minute < to)) slots.unshift(AT_ONCE)
    return slots.length ? [{ date, name: nameOf(date), slots }] : []
  })
}

/** All times that can be chosen now, as the order carries them. */
export const freeTimes = (rules: DeliveryTimeRules) => offeredDays(rules).flatMap(day => day.slots.map(slot => timeOf(day, slot)))

/** The time as the order carries it: "2025-09-16 14:00-15:00", or "立即配送". */
export const timeOf = ({ date }: DeliveryDay, slot: string) => (slot === AT_ONCE ? AT_ONCE : `${date} ${slot}`)

export const slotText = (slot: string) => (slot === AT_ONCE ? text('atOnce') : slot)

/** The same for the member: "9月16日 明天 14:00-15:00". */
export function timeText(time: string): string {
  const [date = '', slot] = time.split(' ')
  return slot ? `${nameOf(date)} ${slot}` : slotText(time)
}
