import { keepGlimpse } from '@/diy/goods/glimpse'
import { askAhead } from '@/routing/ahead'
import { goToPage, type PageParam } from '@/routing/navigation'
import type { Stage } from './stages'

/** A goods of an activity as lists and widgets draw it. */
export interface ActivityOffer {
  id: number | string
  name: string
  note?: string
  image?: string
  price: number | string
  oldPrice?: number | string
  /** What makes the price special: "秒杀价", "4折" */
  priceTag?: string
  /** Lies on its picture in a strip: "已省300元" */
  mark?: string
  /** "限购2个", "3人团" */
  tags?: string[]
  /** How much has gone, in percent. */
  gone?: string
  /** What it goes through, where its own time matters, and the clock of its start. */
  stages?: Stage[]
  starts?: string
  /** Its page. */
  page: { url: string; param: PageParam }
  /** How the page asks the server for the goods, and with what of its query: that is done with the tap already. */
  goods: { load: (query: Record<string, string>) => Promise<unknown>; keys: string[] }
}

/** How much of it has gone, in percent: never more than all, and 0 without figures. */
export const shareGone = (sold: unknown, all: unknown, digits = 2) =>
  (Math.min(1, Math.max(0, Number(sold) / Number(all) || 0)) * 100).toFixed(digits)

/** What a price saves, in yuan; 0 without a regular one. */
export const moneyOff = (price: unknown, regular: unknown) => Math.max(0, Math.round((Number(regular) || 0) * 100 - Number(price) * 100) / 100)

/** Opens its page, which shows what is known of it until the rest has come. */
export function openActivityOffer({ name, image, price, oldPrice, page, goods }: ActivityOffer) {
  askAhead(goods.load, Object.fromEntries(goods.keys.map(key => [key, String(page.param[key] ?? '')])))
  keepGlimpse(page.param, { name, image, price, oldPrice })
  goToPage(page)
}
