/*
 * Reads and changes the member's cart and works out what a selection of goods would cost. The
 * calculation goes by the skus and numbers sent with the request, not by the stored rows, so both
 * have to be kept in step by the caller.
 */
import { cartOf, cartRecord, dropRows, setNumber } from '../cart'
import { findSku, priceOf } from '../catalogue'
import { body, ok, query, type Api } from '../kit'
import { isIn, reachPromotions, sum, yuan, type Line } from '../pricing'

export default function cart(api: Api) {
  api.get('shop/cart', call => ok(cartOf(call).map(row => cartRecord(call, row))))
  // reverse works on the new array from map, so the cart keeps its own order.
  api.get('shop/cart/goods', call => ok(cartOf(call).map(row => cartRecord(call, row)).reverse()))

  const write = async (call: Parameters<typeof cartOf>[0]) => {
    const { id, sku_id, num } = await body<{ id?: unknown, sku_id?: unknown, num?: unknown }>(call)
    // A known row id decides the sku; otherwise the sku_id sent is used, which lets one handler
    // serve both adding and changing.
    const row = cartOf(call).find(row => row.id === Number(id))
    setNumber(call, row?.sku_id ?? sku_id, Number(num))
    return ok()
  }
  api.post('shop/cart', write)
  api.put('shop/cart', write)
  api.delete('shop/cart', (call) => {
    // ids may be absent, one value or a list; flat brings '5' and ['5', '6'] alike to a plain
    // list.
    dropRows(call, [query<{ ids?: string | string[] }>(call).ids ?? []].flat().map(Number))
    return ok()
  })

  api.get('shop/cart/calculate', (call) => {
    const { sku_ids = [] } = query<{ sku_ids?: { sku_id: string, num: string }[] }>(call)
    // An unknown sku is left out instead of failing the whole sum.
    const lines = sku_ids.flatMap(({ sku_id, num }): Line[] => {
      const found = findSku(sku_id)
      return found ? [{ ...found, num: Number(num), money: priceOf(call, found.goods, found.sku).money * Number(num) }] : []
    })
    const reached = reachPromotions(lines)
    const goodsMoney = sum(lines.map(line => line.money))
    const off = sum(reached.map(promotion => promotion.off))
    return ok({
      goods_money: yuan(goodsMoney),
      promotion_money: yuan(off),
      order_money: yuan(goodsMoney - off),
      match_list: lines.map(({ goods, sku }) => ({
        goods_id: goods.id,
        sku_id: sku.id,
        manjian: reached.filter(({ promotion }) => isIn(goods, promotion.categories)).map(({ promotion, level }) => ({ manjian_id: promotion.id, level })),
      })),
    })
  })
}
