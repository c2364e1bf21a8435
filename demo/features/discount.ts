/*
 * Serves the discount page: its banners, the list of discounts and the goods in one of them. A
 * discount holds a rate for each goods id, and the prices are worked out from the shown sku on
 * every request.
 */
import { discounted, findGoods, goodsRow, shownSku } from '../catalogue'
import { discounts, discountStates } from '../data/discounts'
import { ok, picture, query, rows, type Api } from '../kit'
import { link } from '../links'
import { fen, yuan } from '../pricing'

export default function discount(api: Api) {
  api.get('shop/discount/config', () => ok([
    { imageUrl: picture('tall/flash-sale.svg'), toLink: {} },
    { imageUrl: picture('tall/new-season.svg'), toLink: link('商品列表', '/addon/shop/pages/goods/list') },
  ]))

  api.get('shop/discount', () => ok(discounts.map(({ id, name, state }) => ({ discount_id: id, remark: name, status: state, status_name: discountStates[state] }))))

  api.get('shop/discount/goods', (call) => {
    const asked = query(call)
    // An unknown or missing id falls back to the first discount.
    const { rates, state } = discounts.find(({ id }) => id === Number(asked.discount_id)) ?? discounts[0]!
    return ok(rows(Object.entries(rates).map(([id, rate]) => {
      // The keys of rates are goods ids as text, and each must exist in the catalogue, since
      // nothing here handles a missing one.
      const goods = findGoods(id)!
      const sku = shownSku(goods)
      const { goods_name, sub_title, goods_cover, goods_cover_thumb_mid, goods_label_name } = goodsRow(call, goods)
      // In fen, so the reduction is a difference of fen too: 10000 less 8000 leaves 2000, which
      // yuan then converts.
      const money = discounted(sku, rate)
      return {
        goods_name, sub_title, goods_cover, goods_cover_thumb_mid, goods_label_name,
        discount_status: state, discount_status_name: discountStates[state],
        goodsSku: { sku_id: sku.id, discount_price: yuan(money), discount_rate: rate, reduce_money: yuan(fen(sku.price) - money) },
      }
    }), asked))
  })
}
