import { serverNow } from '@/utils/clock'

/** Names a question or an analysis, so that the server answers it once however often it comes. */
export const newRequestKey = () => `${serverNow()}-${String(Math.floor(Math.random() * 1_000_000)).padStart(6, '0')}`
