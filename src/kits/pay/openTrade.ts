import { doubtAbout } from '@/hooks/doubt'

/** What was ordered here, until the member has read that it is paid: found by what it brings, or by its trade. */
export const openTrade = (...things: string[]) => doubtAbout({ name: 'pay', things })

export const tradeThing = (type: string, id: number | string) => `trade:${type}:${id}`
