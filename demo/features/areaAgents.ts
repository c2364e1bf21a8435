/*
 * Plays the area agent module: a member's standing, the rewards and team of an agent, the levels,
 * and applications for one. Member 1 is the only agent, and their figures are fixed or computed
 * from lists built here. Applying checks a member's finished orders against the conditions of a
 * level, then the agreement and the chosen area, and remembers one application per member.
 */
import { areas } from '../data/areas'
import { body, fail, member, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { modules } from '../modules'
import { ordersOf } from '../orders'
import { fen, sum, yuan } from '../pricing'

// Registered as the file loads, so it must be imported before the member centre is drawn. The
// place sets the order among the entries of other modules.
modules.tq_area = {
  memberCentre: [{ title: '区域代理', url: '/addon/tq_area/pages/index', drawing: 'area', place: 66 }],
}

/** `area`: 1 a province, 2 a city, 3 a district; a member of a level with `either` needs to meet one condition only. */
const levels = [
  { level_id: 21, level_name: '区级代理', level_area: 3, up_type: 0, order_money: '200.00', order_goods_id: [8] },
  { level_id: 22, level_name: '市级代理', level_area: 2, up_type: 1, order_money: '900.00', order_goods_id: [] },
  { level_id: 23, level_name: '省级代理', level_area: 1, up_type: 1, order_money: '20000.00', order_goods_id: [8, 15] },
  { level_id: 24, level_name: '品牌合伙人', level_area: 0, up_type: 0, order_money: '0.00', order_goods_id: [] },
]

/** What the member has bought and kept. */
function boughtBy(call: Call) {
  // Only orders with status 5 count. Amounts are added in fen to avoid rounding errors, and goods
  // bought twice are listed once.
  const orders = ordersOf(call).filter(({ status }) => status === '5')
  return {
    order_money: yuan(sum(orders.map(({ order_money }) => fen(Number(order_money))))),
    order_goods_id: [...new Set(orders.flatMap(({ order_goods }) => order_goods.map(({ goods_id }) => goods_id)))],
  }
}

/**
 * With up_type 0 one condition is enough, otherwise both are needed. Level 21 is met by 200.00
 * spent or by goods 8; level 23 asks for 20000.00 and goods 8 and 15. An empty goods list counts
 * as met, so for level 22 the money alone decides.
 */
function meets(call: Call, { up_type, order_money, order_goods_id }: typeof levels[number]) {
  const bought = boughtBy(call)
  const conditions = [Number(bought.order_money) >= Number(order_money), order_goods_id.every(id => bought.order_goods_id.includes(id))]
  return up_type === 0 ? conditions.some(Boolean) : conditions.every(Boolean)
}

const places = ['浙江省-杭州市-余杭区', '浙江省-杭州市-西湖区', '浙江省-杭州市-滨江区']
const buyers = ['栗子妈', '阿澈', '爱晒太阳的糯米团和她的三只猫', '周一航', '老周家的金毛', '团子']

/** What came of the orders in the area of 林小满, the latest first; the last days are still open. */
const rewards = Array.from({ length: 23 }, (_, index) => ({
  buyMember: { headimg: index % 4 ? picture(`people/member-${index % 6 + 1}.svg`) : '', nickname: buyers[index % buyers.length]! },
  create_time: moment(-index * 1.7 - 0.3),
  status: index < 5 ? 0 : 1,
  dividend_amount: index === 6 ? '1288.00' : (2.35 + (index * 7) % 19).toFixed(2),
  agent_area: places[index % places.length]!,
}))
/**
 * Called with all rewards for the total and with those of status 1 for the settled part, which
 * leaves out the latest five.
 */
const earned = (list: typeof rewards) => yuan(sum(list.map(({ dividend_amount }) => fen(Number(dividend_amount)))))

/**
 * Days are turned into a time with each request, while the rewards get theirs once, as the file
 * loads.
 */
const team = [
  { nickname: '栗子妈', headimg: picture('people/member-4.svg'), area: places[0]!, money: '862.40', days: -96 },
  { nickname: '爱晒太阳的糯米团和她的三只猫', headimg: picture('people/member-6.svg'), area: places[1]!, money: '12450.75', days: -71 },
  { nickname: '阿澈', headimg: '', area: '', money: '0.00', days: -2 },
]

/** Member → the level that they have applied for. */
const applications = worldState(() => ({} as Record<number, number>))

/**
 * Throws instead of returning, so a handler that calls it first needs no check of its own.
 */
const onlyAgents = (call: Call) => {
  if (member(call).member_id !== 1) throw fail('您还不是区域代理')
}

export default function areaAgents(api: Api) {
  api.get('tq_area/agent/info', (call) => {
    const { member_id, headimg, nickname } = member(call)
    // Purchases are sent to agents and others alike, so the page can set them against the
    // conditions of a level.
    const mine = { member: { headimg, nickname }, ...boughtBy(call) }
    return ok(member_id === 1
      ? {
          ...mine, is_agent: 1, show_apply: 1, hasLevel: { level_name: '市级代理' }, create_time: moment(-128), full_area: '浙江省-杭州市',
          area_count_money: earned(rewards), settle_count_money: earned(rewards.filter(({ status }) => status)), amount_withdraw: '300.00',
        }
      : { ...mine, is_agent: 0, show_apply: 1, hasLevel: null, create_time: '', full_area: '' })
  })

  api.get('tq_area/agent/area_order_stat', (call) => {
    onlyAgents(call)
    return ok({ order_num: 186, order_money: '24816.90', pay_order: 171, finish_order: 158 })
  })

  // Others get an empty list here, not an error.
  api.get('tq_area/agent/reward', call => ok(rows(member(call).member_id === 1 ? rewards : [], query(call))))

  api.get('tq_area/agent/lower_list', (call) => {
    onlyAgents(call)
    return ok({ all_agent_num: team.length, city_agent_num: 0, district_agent_num: team.length })
  })

  api.get('tq_area/agent/teamAgent', (call) => {
    onlyAgents(call)
    return ok(team.map(({ nickname, headimg, area, money, days }) => ({
      member: { nickname, headimg }, hasLevel: { level_name: '区级代理' }, create_time: moment(days), area_count_money: money, full_area: area,
    })))
  })

  api.get('tq_area/level/lists', () => ok(levels.map(({ level_id, level_name, level_area }) => ({ level_id, level_name, level_area }))))
  // Stands after the lists route, whose path this pattern would match too.
  api.get('tq_area/level/:id', (call) => {
    const level = levels.find(({ level_id }) => level_id === Number(call.req.param('id')))
    return level ? ok(level) : fail('代理级别不存在')
  })
  api.get('tq_area/config', () => ok({ area_config: { is_agreement: 1, apply_backimg: picture('banners/new-season.svg') } }))

  api.post('tq_area/apply', async (call) => {
    const { member_id } = member(call)
    const { level_id, checked, ...area } = await body<Record<string, unknown>>(call)
    const level = levels.find(one => one.level_id === Number(level_id))
    // Level 24 has area 0 and is refused here, although its conditions are met by everyone.
    if (!level?.level_area || !meets(call, level)) return fail('您未满足升级条件')
    // Checked after the conditions, and whatever level was asked for before: one application
    // blocks all others.
    if (applications(call)[member_id]) return fail('您的申请正在审核，请勿重复提交')
    if (!checked) return fail('请阅读并同意代理协议')
    const ids = [area.province_id, area.city_id, area.district_id]
    // The level decides how many of the three ids must be known areas, and the rest must be empty
    // strings. For level 22 that means a province and a city, with district_id sent as an empty
    // string; leaving the field out fails.
    const isWhole = ids.every((id, index) => (index < level.level_area ? areas.some(one => one.id === Number(id)) : id === ''))
    if (!isWhole) return fail('请选择代理地区')
    // Stored last, so a refused attempt doesn't block the next one.
    applications(call)[member_id] = level.level_id
    return ok()
  })
}
