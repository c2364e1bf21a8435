import { shallowRef } from 'vue'
import { inBrowser } from './build'

/** The header by which the demo shop, and no other server, signs its answers. */
const DEMO_SHOP = 'demo-shop'
const isPlayed = shallowRef(false)

/** For the headers of each answer: they tell whose shop it is. */
export function meetServer(headers: Record<string, unknown> = {}) {
  if (inBrowser() && DEMO_SHOP in headers) isPlayed.value = true
}

/**
 * Whether there are WeChat, Alipay, a carrier, a scanner and an app to update. A browser has none of them: they are played
 * to those who try the demo shop, and not offered to a real shop's members.
 */
export const hasPhoneServices = () => !inBrowser() || isPlayed.value
