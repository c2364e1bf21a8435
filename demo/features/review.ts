/*
 * Shows reviews by goods or by order and accepts new ones for a finished order. The stored list
 * runs from newest to oldest, and `reviewRecords` derives both the ids and the order row from it
 * on each request. Posting adds at the front and marks the order as reviewed.
 */
import { findGoods, shownSku } from '../catalogue'
import { reviews } from '../data/reviews'
import { body, fail, member, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { allOrders, findOrder } from '../orders'

/** The latest first. */
const written = worldState(() => reviews.map(({ goodsId, rowId = 0, nickname, headimg, scores, content, daysAgo, images = [], reply = '' }) => ({
  goods_id: goodsId, order_goods_id: rowId, member: { nickname, headimg: picture(headimg) } as { nickname: string, headimg: string } | null,
  scores, content, images: images.map(picture), explain_first: reply, create_time: moment(-daysAgo),
})).sort((a, b) => b.create_time.localeCompare(a.create_time)))

/**
 * Must see the whole list: ids come from the position, so callers filter the result and not the
 * input.
 */
const reviewRecords = (call: Call) => {
  const sold = allOrders(call).flatMap(({ order_goods }) => order_goods)
  const all = written(call)
  return all.map((review, index) => {
    const goods = findGoods(review.goods_id)!
    return {
      ...review,
      evaluate_id: all.length - index,
      image_mid: review.images,
      image_small: review.images,
      order_goods: sold.find(row => row.order_goods_id === review.order_goods_id) ?? { goods_name: goods.name, sku_name: shownSku(goods).values.join() },
    }
  })
}

interface Sent { order_id: number, order_goods_id: number, content: string, images: string[], scores: number, is_anonymous: string }

export default function review(api: Api) {
  api.get('shop/goods/evaluate/config', () => ok({ evaluate_is_show: 1, is_evaluate: 1 }))
  api.get('shop/goods/evaluate/list', call => ok(rows(reviewRecords(call).filter(({ goods_id }) => goods_id === Number(query(call).goods_id)), query(call))))

  api.get('shop/order/evaluate/:id', (call) => {
    const ids = findOrder(call, call.req.param('id')).order_goods.map(row => row.order_goods_id)
    return ok(reviewRecords(call).filter(({ order_goods_id }) => ids.includes(order_goods_id)))
  })

  api.post('shop/goods/evaluate', async (call) => {
    const { evaluate_array: sent = [] } = await body<{ evaluate_array?: Sent[] }>(call)
    // The first entry names the order. The others are looked up in the same one, so a row of
    // another order is refused.
    const order = findOrder(call, sent[0]?.order_id)
    if (order.status !== '5' || order.is_evaluate) return fail('该订单不能评价')
    const { nickname, headimg } = member(call)
    const added = sent.map(({ order_goods_id, content, images, scores, is_anonymous }) => {
      // Only rows with status 1 count; applying for a refund sets it to 2. The ids are compared
      // strictly, so they must arrive as numbers.
      const row = order.order_goods.find(row => row.order_goods_id === order_goods_id && row.status === '1')
      // Blank text fails, but the limit of 200 counts surrounding spaces too. The negated range
      // also refuses missing scores. Throwing inside the loop means nothing is stored unless all
      // entries pass.
      if (!row || !content.trim() || content.length > 200 || !(scores >= 1 && scores <= 5)) throw fail('评价内容有误')
      return {
        goods_id: row.goods_id, order_goods_id, member: is_anonymous === '1' ? null : { nickname, headimg },
        scores, content, images, explain_first: '', create_time: moment(),
      }
    })
    written(call).unshift(...added)
    // Makes the check above refuse a second round of reviews for this order.
    order.is_evaluate = 1
    return ok(null, '评价成功')
  })
}
