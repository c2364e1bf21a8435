/*
 * Takes payments for anything registered in `tradeKinds`: `find` describes a trade in common terms
 * and `paid` carries out what follows once the money is in. Here the kinds `shop` and `demo` are
 * registered; the routes know trades only by type and id. `POST pay` notes who pays and how, then
 * either settles at once or returns what the phone needs to pay elsewhere. In the second case
 * settling waits for a call to `pay/notify`.
 */
import { spend } from '../accounts'
import { body, fail, member, members, moment, ok, picture, query, worldState, type Api } from '../kit'
import { allOrders, setStatus } from '../orders'
import { payTypes, settle, started, tradeKinds, tradeNumber, type Trade } from '../payments'

tradeKinds.shop = {
  find: (call, id) => {
    const order = allOrders(call).find(order => order.order_id === id)
    if (!order) return undefined
    // Gifts are left out of the title and the items. At least one row must remain, as the title
    // begins with the first; three goods give its name and ` 等3种商品`.
    const goods = order.order_goods.filter(row => !row.is_gift)
    // Reduces the order's status to three values: 1 to be paid, -1 closed, and 2 for everything
    // past payment.
    return {
      member_id: order.member_id,
      money: order.order_money,
      body: `${goods[0]!.goods_name}${goods.length > 1 ? ` 等${goods.length}种商品` : ''}`,
      status: order.status === '1' ? 1 : order.status === '-1' ? -1 : 2,
      items: goods.map(row => ({ item_image: row.goods_image_thumb_small, item_name: row.goods_name, item_sub_name: row.sku_name, item_price: row.price, item_num: row.num })),
      page: `addon/shop/pages/order/detail?order_id=${id}`,
    }
  },
  paid: (call, id, { type_name, member_id, out_trade_no }) => {
    const order = allOrders(call).find(order => order.order_id === id)!
    // The payer can be a friend rather than the owner of the order, so the name and portrait are
    // looked up by the payment's `member_id`.
    const payer = members(call).find(member => member.member_id === member_id)
    const virtual = order.delivery_type === 'virtual'
    // Virtual goods need no shipping: they skip status 2, and the rows below count as delivered.
    // From 3 the member can finish the order right away.
    setStatus(order, virtual ? 3 : 2)
    order.out_trade_no = out_trade_no
    order.pay = { type_name, pay_time: moment(), status: 2, main_id: member_id, pay_member: payer?.nickname ?? '', pay_member_headimg: payer?.headimg ?? '' }
    for (const row of order.order_goods) Object.assign(row, { is_enable_refund: 1, delivery_status: virtual ? 'delivery_finish' : row.delivery_status })
  },
}

/**
 * `reads` is how many more lookups it takes until a paid trade shows as paid. `types` replaces the
 * usual ways to pay, and an empty list offers none.
 */
interface Sample { money: string, status: Trade['status'], types?: string[], paid?: boolean, reads?: number }

/** Trades that behave in one way each, to try the payment without an order. */
const samples = worldState((): Record<number, Sample> => ({
  // Nothing to pay: the server settles it by itself, a little later.
  1: { money: '0.00', status: 1, paid: true, reads: 4 },
  2: { money: '25.80', status: 1 },
  // The server learns of the payment late: the third read after it tells.
  3: { money: '66.00', status: 1, reads: 3 },
  // It never learns of it.
  4: { money: '18.00', status: 1, reads: Infinity },
  // The server names the page on which it is paid.
  5: { money: '39.00', status: 1, types: ['webpay'] },
  6: { money: '12.00', status: 2 },
  7: { money: '12.00', status: -1 },
  8: { money: '9.90', status: 1, types: [] },
}))

tradeKinds.demo = {
  find: (call, id) => {
    const sample = samples(call)[id]
    if (!sample) return undefined
    // Counts down only once `paid` is set. Trade 3 goes from 3 to 2, 1 and 0, so the third lookup
    // tells; Infinity minus one stays Infinity, so trade 4 never does. Every call of `find`
    // counts, whichever route makes it.
    if (sample.paid && --sample.reads! <= 0) sample.status = 2
    return { member_id: 1, money: sample.money, body: '演示交易', status: sample.status, types: sample.types }
  },
  paid: (call, id) => {
    const sample = samples(call)[id]!
    // With `reads` the payment is only noted and `find` reveals it later; without it the status
    // changes at once.
    if (sample.reads) sample.paid = true
    else sample.status = 2
  },
}

export default function pay(api: Api) {
  api.get('pay/info/:type/:id', (call) => {
    const { type } = call.req.param()
    const id = Number(call.req.param('id'))
    const trade = tradeKinds[type]?.find(call, id)
    // An unknown type or id gives an empty list here instead of an error, unlike in the routes
    // below.
    if (!trade) return ok([])
    // Only missing `types` fall back to the usual four, so the empty list of trade 8 stays empty.
    const offered = trade.types ?? ['wechatpay', 'alipay', 'balancepay', 'friendspay']
    // `type` is what was chosen in an earlier try, or '' if there was none. In the scene
    // `friendspay` that way is left out, so a friend asked to pay isn't offered to ask another.
    return ok({
      trade_type: type,
      trade_id: id,
      money: trade.money,
      body: trade.body,
      status: trade.status,
      type: started(call)[tradeNumber(type, id)]?.type ?? '',
      out_trade_no: tradeNumber(type, id),
      pay_type_list: offered.filter(key => key !== 'friendspay' || query(call).scene !== 'friendspay')
        .map(key => ({ key, name: payTypes[key], icon: picture(`pay/${key}.svg`) })),
    })
  })

  api.post('pay', async (call) => {
    const payer = member(call)
    const { trade_type = '', trade_id, type = '' } = await body(call)
    const id = Number(trade_id)
    const trade = tradeKinds[trade_type]?.find(call, id)
    if (!trade) return fail('交易不存在')
    if (trade.status === 2) return fail('该订单已支付，请勿重复支付')
    if (trade.status === -1) return fail('该订单已关闭')
    // Asking a friend is offered in the list but moves no money itself, so it can't be used to pay
    // here.
    if (!payTypes[type] || type === 'friendspay') return fail('请选择支付方式')

    const out_trade_no = tradeNumber(trade_type, id)
    // Must be noted before any branch returns: `pay/notify` is told only type and id, not who pays
    // or how. A later try overwrites the entry.
    started(call)[out_trade_no] = { type, type_name: payTypes[type], member_id: payer.member_id, out_trade_no }
    const notify_url = `/api/pay/notify/${trade_type}/${id}`
    if (type === 'wechatpay') {
      return ok({ appid: 'wx-demo', partnerid: '1620700000', prepayid: `wx${id}`, package: 'Sign=WXPay', noncestr: 'demo', timestamp: String(Math.floor(Date.now() / 1000)), sign: 'demo', notify_url })
    }
    // Alipay gets its order as one URL-encoded string, not as an object.
    if (type === 'alipay') return ok(new URLSearchParams({ out_trade_no, total_amount: trade.money, subject: trade.body, notify_url }).toString())
    if (type === 'webpay') {
      // The origin comes from the request, because a page opened outside the app needs a complete
      // address.
      return ok({ url: '/app/pages/pay/browser', param: { alipay: `${new URL(call.req.url).origin}/api/pay/web/${trade_type}/${id}`, trade_type, trade_id: id } })
    }
    // Types that haven't returned above are paid on the spot, without a call to `pay/notify`. The
    // money is taken from the one who is logged in, even if the trade belongs to a friend.
    spend(call, payer, Number(trade.money), trade_type === 'shop' ? '订单支付' : trade.body)
    settle(call, trade_type, id)
    return ok(null, '支付成功')
  })

  // Here the payment provider reports what was paid; in a browser its stand-in does.
  api.on(['GET', 'POST'], 'pay/notify/:type/:id', (call) => {
    // The button on the page of `pay/web` calls this with a plain `fetch`, which is a GET; hence
    // both methods.
    settle(call, call.req.param('type'), Number(call.req.param('id')))
    return ok()
  })

  // The provider's own page, for payments that leave the app.
  api.get('pay/web/:type/:id', (call) => {
    const { type, id } = call.req.param()
    return call.html(`<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>网页支付</title>
      <body style="font:16px sans-serif;text-align:center;padding:20vh 24px"><p>演示支付，不会真的扣款</p>
      <p><button style="font-size:18px;padding:12px 32px" onclick="fetch('/api/pay/notify/${type}/${id}').then(() => this.textContent = '已付款，请返回商家')">确认支付</button></p></body>`)
  })

  api.get('pay/friendspay/info/:type/:id', (call) => {
    const { type } = call.req.param()
    const id = Number(call.req.param('id'))
    const trade = tradeKinds[type]?.find(call, id)
    if (!trade) return fail('未找到帮付订单信息')
    // The owner of the trade, who asks for help, not the person looking at the page. If there is
    // none, the name and portrait stay empty.
    const asker = members(call).find(member => member.member_id === trade.member_id)
    return ok({
      trade_type: type, trade_id: id, money: trade.money, status: trade.status, body: trade.body,
      member: { headimg: asker?.headimg ?? '', nickname: asker?.nickname ?? '' },
      config: {
        pay_page_name: '帮我付一下', pay_leave_message: '毛孩子的口粮就靠你啦～', pay_button_name: '慷慨帮付', pay_info_switch: 1,
        pay_explain_switch: 1, pay_explain_title: '帮付说明', pay_explain_content: '您付款后，商品会寄给下单的好友。\n如果订单退款，钱会原路退回给您。\n付款前请先确认对方身份。',
      },
      trade_info: trade.items ? { item_list: trade.items, item_total: `共${trade.items.length}种商品` } : [],
    })
  })

  api.get('weapp/getMsgJumpPath', (call) => {
    // Takes a trade number apart: `LYS-shop-12` gives the type `shop` and the id 12. Anything else
    // leaves the type empty, which finds no kind and ends in an empty path, as do trades without a
    // `page`, such as the demo ones.
    const [, type = '', id] = /^LYS-(\w+)-(\d+)$/.exec(query(call).out_trade_no ?? '') ?? []
    return ok({ path: tradeKinds[type]?.find(call, Number(id))?.page ?? '' })
  })
}
