/*
 * Compares the card price of some pieces with what the caller pays now, to decide whether to
 * advertise the card. One total function runs with two ways of pricing, so quantities and
 * reductions are treated alike.
 */
import { findSku, priceOf, svipMoney } from '../catalogue'
import { body, guestOrMember, ok, type Api } from '../kit'
import { hasCard } from '../memberCards'
import { reachPromotions, sum, yuan, type Line } from '../pricing'

interface Pieces { sku_id: unknown, num: unknown }

export default function svipPrices(api: Api) {
  api.get('svip_card/guide', () => ok({ position_4: 1, position_5: 1 }))

  // What pieces of the cart cost together, or one goods of its page.
  api.post('svip_card/goods/price_compare', async (call) => {
    // In single mode the remaining fields of the body are themselves the one piece.
    const { mode, sku_list = [], ...single } = await body<Pieces & { mode?: string, sku_list?: Pieces[] }>(call)
    const pieces = mode === 'single' ? [single] : sku_list
    const total = (each: (goods: Line['goods'], sku: Line['sku']) => number) => {
      const lines = pieces.flatMap(({ sku_id, num }): Line[] => {
        const found = findSku(sku_id)
        // An unknown sku adds no line instead of failing the whole cart.
        return found ? [{ ...found, num: Number(num), money: each(found.goods, found.sku) * Number(num) }] : []
      })
      // Worked out anew for each total, because the lines carry different money.
      const off = mode === 'single' ? [] : reachPromotions(lines).map(promotion => promotion.off)
      return sum(lines.map(({ money }) => money)) - sum(off)
    }
    const current = guestOrMember(call)
    if (current && hasCard(call, 'svip_card', current.member_id)) return ok({ current_type: 'svip', show_guide: false, min_svip_price: '' })
    const cheapest = total(svipMoney)
    // Equal totals show no guide: 9000 against 10000 does, 10000 against 10000 doesn't.
    return ok({ current_type: current ? 'member' : 'guest', show_guide: cheapest < total((goods, sku) => priceOf(call, goods, sku).money), min_svip_price: yuan(cheapest) })
  })
}
