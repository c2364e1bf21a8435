import { serverNow } from './clock'
import { appEnv } from './env'

const twoDigits = (value: number) => String(value).padStart(2, '0')

/**
 * The local date of unix seconds: with the time when no mode is given, as 年月日 for "yearMonthDay", else the day alone.
 * A text that is a date already comes back as it is; what is no date gives the empty text.
 */
export function formatTimestamp(value: number | string | null | undefined, mode?: string): string {
  if (typeof value === 'string' && /^\d{4}-\d{2}-\d{2}( \d{2}:\d{2}(:\d{2})?)?$/.test(value)) return value
  const date = new Date(Number(value) * 1000)
  if (!(date.getTime() > 0)) return ''
  const [year, month, day] = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())]
  if (mode === 'yearMonthDay') return `${year}年${month}月${day}日`
  if (mode) return `${year}-${month}-${day}`
  return `${year}-${month}-${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')}`
}

type DateParts = [year: number, month: number, day: number, hour: number, minute: number, second: number]

/** The moment of a date text (2024-5-1, 2024/5/1 or 2024年5月1日, with or without a time) in milliseconds; `place` tells where its clock stands. */
function readDateText(text: unknown, place: (...parts: DateParts) => number): number | undefined {
  if (typeof text !== 'string' || !text.trim()) return undefined
  const plain = text
    .trim()
    .replace(/(\d{4})年(\d{1,2})月(\d{1,2})日\s+(\d{1,2})时(\d{1,2})分/, '$1-$2-$3 $4:$5')
    .replace(/(\d{4})年(\d{1,2})月(\d{1,2})日/, '$1-$2-$3')
  const match = /^(\d{4})([-/])(\d{1,2})\2(\d{1,2})(?:\s+(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?$/.exec(plain)
  const time = match ? placeParts(match, place) : Date.parse(plain)
  return Number.isNaN(time) ? undefined : time
}

/** Phones differ in which written dates they read, so the parts are put together by hand. */
function placeParts([, year, , month, day, hour = '0', minute = '0', second = '0']: RegExpExecArray, place: (...parts: DateParts) => number): number {
  const exists = new Date(Date.UTC(+year, +month - 1, +day)).getUTCMonth() === +month - 1 && +hour < 24 && +minute < 60 && +second < 60
  return exists ? place(+year, +month - 1, +day, +hour, +minute, +second) : NaN
}

/** Unix seconds of a date text, read as local time: for birthdays and what a member fills in. */
export function parseDateText(text: unknown): number | null {
  const time = readDateText(text, (...parts) => new Date(...parts).getTime())
  return time === undefined ? null : Math.floor(time / 1000)
}

/** "2021-02-28" for "2021-02-30": the last day of its month in place of one that the month hasn't. */
export const withinMonth = (text = '') => text.replace(/^(\d{4})-(\d{1,2})-(\d{1,2})/, (_, year: string, month: string, day: string) =>
  [year, month, twoDigits(Math.min(+day, new Date(+year, +month, 0).getDate()))].join('-'))

export { parseDateText as parseDateTextSlash }

/** The unix second n minutes from now. */
export const minutesFromNow = (minutes = 1) => Math.floor(serverNow() / 1000 + minutes * 60)

/** "2023-05-01": the local day of a moment in milliseconds, before 1970 too. */
export function dayText(time: number): string {
  const date = new Date(time)
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(twoDigits).join('-')
}

const DAY = 86_400_000
const SHOP_ZONE = appEnv.SHOP_TIME_ZONE * 3_600_000

/** The moment of a deadline that the server writes as a text, in milliseconds; nothing for a text that is no date. */
export const shopMoment = (text: unknown) => readDateText(text, (...parts) => Date.UTC(...parts) - SHOP_ZONE)

/** The moment at which today began in the shop, in milliseconds. */
export const shopDay = () => Math.floor((serverNow() + SHOP_ZONE) / DAY) * DAY - SHOP_ZONE

/** "2025-09-16": today in the shop, or so many days later. */
export const shopDayText = (days = 0) => new Date(shopDay() + SHOP_ZONE + days * DAY).toISOString().slice(0, 10)
