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

/** Unix seconds of a server's date text (2024-5-1, 2024/5/1 or 2024年5月1日, with or without a time), read as local time. */
export function parseDateText(text: unknown): number | null {
  if (typeof text !== 'string' || !text.trim()) return null
  const plain = text
    .trim()
    .replace(/(\d{4})年(\d{1,2})月(\d{1,2})日\s+(\d{1,2})时(\d{1,2})分/, '$1-$2-$3 $4:$5')
    .replace(/(\d{4})年(\d{1,2})月(\d{1,2})日/, '$1-$2-$3')
  const parts = /^(\d{4})([-/])(\d{1,2})\2(\d{1,2})(?:\s+(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?$/.exec(plain)
  const time = parts ? localTime(parts) : Date.parse(plain)
  return Number.isNaN(time) ? null : Math.floor(time / 1000)
}

/** Phones differ in which written dates they read, so the parts are put together by hand. */
function localTime([, year, , month, day, hour = '0', minute = '0', second = '0']: RegExpExecArray): number {
  const date = new Date(+year, +month - 1, +day, +hour, +minute, +second)
  const exists = date.getMonth() === +month - 1 && date.getDate() === +day && +hour < 24 && +minute < 60 && +second < 60
  return exists ? date.getTime() : NaN
}

export { parseDateText as parseDateTextSlash }

/** The unix second n minutes from now. */
export const minutesFromNow = (minutes = 1) => Math.floor(Date.now() / 1000 + minutes * 60)

/** "2023-05-01": the local day of a moment in milliseconds, before 1970 too. */
export function dayText(time: number): string {
  const date = new Date(time)
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(twoDigits).join('-')
}
