import { formatTimestamp, shopMoment } from '@/utils/time'

const TO_THE_MINUTE = 16
const isStamp = (text: string) => /^\d{10,13}$/.test(text)

/** "2027-01-01 09:30" of what the server sends: seconds, milliseconds or a written date; nothing for a text that names no time. */
export function conversationTime(told: string): string {
  const text = told.trim()
  if (isStamp(text)) return formatTimestamp(text.length === 10 ? Number(text) : Number(text) / 1000).slice(0, TO_THE_MINUTE)
  return /^\d{4}\D/.test(text) && shopMoment(text) ? text.replace('T', ' ').replace(/\.\d+.*$/, '').slice(0, TO_THE_MINUTE) : ''
}

/** The same moment in milliseconds; 0 for a text that names none. */
export function conversationMoment(told: string): number {
  const text = told.trim()
  return isStamp(text) ? Number(text) * (text.length === 10 ? 1000 : 1) : shopMoment(text) ?? 0
}
