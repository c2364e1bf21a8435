import { formatTimestamp, shopMoment } from '@/utils/time'

const TO_THE_MINUTE = 16

/** "2027-01-01 09:30" of what the server sends: seconds, milliseconds or a written date with a time. */
export function conversationTime(lastActiveAt: string): string {
  const text = lastActiveAt.trim()
  const time = /^\d{10,13}$/.test(text)
    ? formatTimestamp(text.length === 10 ? Number(text) : Number(text) / 1000)
    : text.replace('T', ' ').replace(/\.\d+.*$/, '')
  return time.slice(0, TO_THE_MINUTE)
}

/** The same moment in milliseconds; 0 for a text that names none. */
export function conversationMoment(lastActiveAt: string): number {
  const text = lastActiveAt.trim()
  if (/^\d{10,13}$/.test(text)) return Number(text) * (text.length === 10 ? 1000 : 1)
  return shopMoment(text) ?? 0
}
