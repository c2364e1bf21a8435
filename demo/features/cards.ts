/*
 * Lets members buy cards, activate them with a card number and password, and share such numbers,
 * with one set of routes for each key in cardKeys. Importing it fills the module, payment and
 * poster tables; the default function then adds the routes. An order starts at status 0, and a
 * payment, a free plan or a confirmed in-app purchase takes it through finishOrder, which grants
 * the card. Activating a secret grants the card directly, without an order.
 */
import { isWithin } from '../accounts'
import { receive, secretsOf } from '../cardSecrets'
import { memberCards } from '../data/memberCards'
import { plain } from '../designs'
import { body, fail, member, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { opens } from '../links'
import { aiCardOf, aiPointRows, aiPointsOf, cardKeys, cardOrders, cardSummary, findPlan, grantCard, type CardKey, type CardOrder } from '../memberCards'
import { modules } from '../modules'
import { tradeKinds } from '../payments'
import { distributor } from './referral'

const purchase = '/addon/svip_card/pages/card/purchase'

modules.svip_card = {
  colors: ['#876114', '#F7F0E5'],
  home: [{ title: '会员卡', url: purchase, drawing: 'svip', place: 90 }],
  additions: [
    ...['DIY_MEMBER_INDEX', 'DIY_SHOP_MEMBER_INDEX'].map(page => ({
      page,
      below: 'ShopMemberInfo',
      // Worked out when the items are asked for, so the entry follows what opens says about the
      // purchase page at that moment.
      items: () => opens({ url: purchase }) ? [plain('SvipLevel')] : [],
    })),
    { page: 'DIY_SHOP_GOODS_DETAIL', below: 'ShopGoodsDetailDesc', items: () => [{ componentName: 'SvipGuideBar', enabled: 1 }] },
  ],
}
modules.ai_member_card = {}
modules.ai_point_card = {}

/**
 * A benefit's fourth entry, if set, ties it to one plan by that plan's name, not its id. Without a
 * plan argument nothing is left out; with one, benefits tied to another plan are dropped. card_id
 * must belong to a card under this key.
 */
const benefitsOf = (key: CardKey, card_id: number, plan?: string) => memberCards[key].find(({ id }) => id === card_id)!.benefits
  .filter(([,,, only = '']) => !plan || !only || only === plan)
  .map(([name, value, desc, spec_name = '']) => ({ name, value, desc, spec_name }))

/**
 * A plan without an original price repeats its price there. Plans under ai_point_card carry
 * points, and those under other keys carry days.
 */
const listed = (key: CardKey) => memberCards[key].map(({ id, name, picture: drawing, plans }) => ({
  card_id: id, card_name: name, image: picture(drawing), benefits: benefitsOf(key, id),
  specs: plans.map(({ id, name, price, original, days, points }) => ({
    spec_id: id, spec_name: name, price: price.toFixed(2), original_price: (original ?? price).toFixed(2), ...key === 'ai_point_card' ? { point: points } : { days },
  })),
}))

function orderRecord(order: CardOrder) {
  // key, card and plan are taken out so that the record shows names in place of the stored ids.
  // Price and benefits are looked up in the plan each time, not copied when the order is made.
  const { key, card: card_id, plan: plan_id, ...rest } = order
  const { card, plan } = findPlan(key, card_id, plan_id)
  // The number joins the digits of the creation time and the id padded to four places, so id 901
  // ends it as 0901. pay_money stays 0.00 unless the status is 1.
  return {
    ...rest, order_no: `HY${order.create_time.replace(/\D/g, '')}${String(order.id).padStart(4, '0')}`, card_name: card.name, spec_name: plan.name,
    order_money: plan.price.toFixed(2), pay_money: (order.status === 1 ? plan.price : 0).toFixed(2), benefits: benefitsOf(key, card.id, plan.name),
  }
}

function findOrder(call: Call, key: CardKey, id: unknown) {
  const order = cardOrders(call).find(order => order.key === key && order.id === Number(id))
  // A missing order gives undefined here, so it fails with the same message as an order of another
  // member.
  if (order?.member_id !== member(call).member_id) throw fail('订单不存在')
  return order
}

/**
 * grantCard runs before the assignment, so it sees the order still unpaid; the fields it returns
 * are then copied onto the order. Each call grants again, so callers must bring an order here
 * once.
 */
function finishOrder(call: Call, order: CardOrder) {
  Object.assign(order, { status: 1, pay_time: moment() }, grantCard(call, order.member_id, order.key, order))
}

// The module entries have to be set before this loop, which adds posters to them.
for (const key of cardKeys) {
  // Unlike findOrder, this does not look at whose order it is and gives undefined instead of
  // throwing; the trade record below carries member_id for its caller.
  const find = (call: Call, id: number) => cardOrders(call).find(order => order.key === key && order.id === id)
  tradeKinds[key] = {
    find: (call, id) => {
      const order = find(call, id)
      if (!order) return undefined
      const { card_name, spec_name, order_money } = orderRecord(order)
      // The order's status is a position in the short list, so 0, 1 and 2 become trade status 1, 2
      // and -1.
      return {
        member_id: order.member_id, money: order_money, body: `${card_name} ${spec_name}`, status: ([1, 2, -1] as const)[order.status],
        page: `addon/${key}/pages/card/${key === 'ai_point_card' ? 'order' : 'record'}_detail?order_id=${id}`,
      }
    },
    paid: (call, id) => finishOrder(call, find(call, id)!),
  }
  modules[key]!.posters = {
    [key]: ({ card_id, member_id = '' }) => {
      // An unknown card_id falls back to the first card, so there is still a poster to draw.
      const { id, name, picture: drawing, plans } = memberCards[key].find(({ id }) => id === Number(card_id)) ?? memberCards[key][0]!
      const url = `/addon/${key}/pages/card/purchase?card_id=${id}&invite_member_id=${member_id}`
      // The price is that of the last plan listed, so a card needs at least one plan.
      return { title: name, note: plans.map(plan => plan.name).join('、'), drawing, price: plans.at(-1)!.price.toFixed(2), url, from: key }
    },
  }
}

export default function cards(api: Api) {
  for (const key of cardKeys) {
    api.get(`${key}/card`, () => ok(listed(key)))

    api.post(`${key}/order`, async (call) => {
      const { member_id } = member(call)
      const { card_id, spec_id } = await body(call)
      const { card, plan } = findPlan(key, card_id, spec_id)
      const all = cardOrders(call)
      // An earlier order for the same free plan counts, whatever its status.
      if (!plan.price && all.some(order => order.member_id === member_id && order.plan === plan.id)) return fail('每位会员只能体验一次')
      // Ids follow the length of the list, 901 for the first, and stay unique as long as orders
      // are not removed from it.
      const order: CardOrder = { id: 901 + all.length, key, member_id, card: card.id, plan: plan.id, status: 0, create_time: moment(), pay_time: '', start_time: '', expire_time: '' }
      all.push(order)
      // With nothing to pay, no payment will come to finish the order, so the card is granted at
      // once.
      if (!plan.price) finishOrder(call, order)
      return ok({ order_id: order.id })
    })

    api.get(`${key}/order`, (call) => {
      const { member_id } = member(call)
      const { status = '', create_time, ...page } = query<{ status?: string, create_time?: string[] }>(call)
      const found = cardOrders(call).filter(order =>
        order.key === key && order.member_id === member_id && (!status || order.status === Number(status)) && isWithin(create_time, order))
      // filter has made a new array, so sorting the newest first leaves the stored order alone.
      return ok(rows(found.sort((one, other) => one.create_time < other.create_time ? 1 : -1).map(orderRecord), page))
    })

    api.get(`${key}/order/:id{\\d+}`, (call) => {
      const order = findOrder(call, key, call.req.param('id'))
      // What Apple has signed is confirmed by the time that the app looks again.
      if (order.iap_phase === 'pending_verify') {
        // The phase moves on before the grant, so looking at the order again does not grant the
        // card twice.
        order.iap_phase = 'fulfilled'
        finishOrder(call, order)
      }
      return ok(orderRecord(order))
    })

    api.get(`${key}/card_secret/decrypt_share_code`, (call) => {
      const shared = secretsOf(call, key).find(({ share_code }) => share_code === query(call).share_code)
      return shared ? ok({ card_no: shared.card_no, password: shared.password }) : fail('分享链接已失效')
    })

    api.post(`${key}/card_secret/bind_share`, async (call) => {
      const receiver = member(call)
      const { card_no } = await body(call)
      const shared = secretsOf(call, key).find(secret => secret.card_no === card_no)
      if (shared) receive(shared, receiver)
      return ok()
    })

    api.post(`${key}/card_secret/activate`, async (call) => {
      const receiver = member(call)
      const { card_no, password } = await body(call)
      const secret = secretsOf(call, key).find(secret => secret.card_no === card_no && secret.password === password)
      if (!secret) return fail('卡号或卡密不正确')
      if (secret.used) return fail('该卡已被激活')
      if (secret.expired) return fail('该卡已过期')
      // No await lies between the test of used and this line, so two requests with the same card
      // cannot both get through.
      secret.used = true
      receive(secret, receiver)
      grantCard(call, receiver.member_id, key, secret)
      return ok()
    })

    api.get(`${key}/card_secret/fenxiao_lists`, (call) => {
      const { member_id } = distributor(call)
      const mine = secretsOf(call, key).filter(({ owner }) => owner === member_id)
      return ok(rows(mine.map(({ id, card_no, password, used, expired, receiver }) => ({
        id, card_no, password, is_used: used ? 1 : 0, is_expired: expired ? 1 : 0,
        member_name: receiver?.name ?? '', member_mobile: receiver?.mobile ?? '', receive_time: receiver?.time ?? '',
      })), query(call)))
    })

    api.post(`${key}/card_secret/fenxiao_share`, async (call) => {
      const { member_id } = distributor(call)
      const { id } = await body(call)
      const secret = secretsOf(call, key).find(secret => secret.id === Number(id) && secret.owner === member_id)
      if (!secret || secret.used || secret.expired) return fail('该卡密已不能分享')
      const { share_code } = secret
      // The path is resolved against the request's own URL, so the link points to the host that
      // was asked.
      return ok({ share_code, h5_url: new URL(`/addon/${key}/pages/card_secret/activate?share_code=${share_code}`, call.req.url).href })
    })
  }

  api.get('svip_card/card/my_summary', call => ok(cardSummary(call, 'svip_card')))
  api.get('ai_member_card/card/my_summary', call => ok({ ...cardSummary(call, 'ai_member_card'), ai_functions: aiCardOf(call)?.ai_functions ?? [] }))

  api.get('ai_member_card/point/balance', call => ok(aiPointsOf(call)))
  api.get('ai_member_card/point', (call) => {
    const { type = '', ...page } = query(call)
    // The > is worked out before the ===: inc keeps points above 0, and another non-empty type
    // keeps the rest. For such a type a row of -5 gives false === false and stays.
    return ok(rows(aiPointRows(call, member(call).member_id).filter(({ point }) => !type || (type === 'inc') === point > 0), page))
  })

  // Apple's own signature would name the account by its token; here the signed text is that record itself.
  api.post('ai_member_card/iap/prepare', async (call) => {
    const order = findOrder(call, 'ai_member_card', (await body(call)).order_id)
    if (order.status) return fail('订单已支付或已关闭')
    // A repeated request keeps the state that is already there. The token made below is what the
    // transaction request turns back into an order id, so order-901 leads to order 901.
    order.iap_state ??= 'prepared'
    return ok({ product_id: `lys.card.${order.plan}`, account_token: `order-${order.id}` })
  })
  api.post('ai_member_card/iap/transaction', async (call) => {
    const { accountToken = '' } = JSON.parse((await body(call)).transaction ?? '{}')
    const order = findOrder(call, 'ai_member_card', accountToken.replace('order-', ''))
    // Set only when empty, so sending a transaction again cannot turn fulfilled back into
    // pending_verify and have the card granted once more.
    order.iap_phase ??= 'pending_verify'
    return ok({ order_id: order.id, iap_phase: order.iap_phase })
  })
}
