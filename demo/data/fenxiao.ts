export interface Level {
  level_id: number
  level_name: string
  team_rate: number
  /** 1: any condition is enough, 2: all are needed. */
  upgrade_type: 1 | 2
  /** What it takes of each measure. */
  needs: Partial<Record<keyof typeof measures, number>>
}

/** What counts for a level, and how far 林小满 has come. */
export const measures = {
  orders: { title: '推广订单', util: '单', now_data: '46' },
  money: { title: '推广金额', util: '元', now_data: '3286.50' },
  people: { title: '直属服务商', util: '人', now_data: '3' },
}

export const levels: Level[] = [
  { level_id: 1, level_name: '见习服务商', team_rate: 0, upgrade_type: 1, needs: {} },
  { level_id: 2, level_name: '银牌服务商', team_rate: 3, upgrade_type: 1, needs: { orders: 20, money: 2000 } },
  { level_id: 3, level_name: '金牌服务商', team_rate: 5, upgrade_type: 1, needs: { orders: 100, money: 10000 } },
  { level_id: 4, level_name: '钻石服务商', team_rate: 8, upgrade_type: 2, needs: { orders: 500, money: 60000, people: 10 } },
]

export const levelName = (id: number) => levels.find(({ level_id }) => level_id === id)!.level_name

export interface Friend {
  nickname: string
  username: string
  /** Name of a portrait; empty for who has none. */
  head: string
  source: string
  days: number
  /** The level of a distributor. */
  level?: number
  /** Of a distributor: who stands below, and what was sold. */
  brought?: [people: number, orders: number, money: string]
  /** Who brought them, when it wasn't 林小满. */
  by?: string
}

/** Who had come to 林小满 before the demo starts, the latest first. Members of the demo are bound in its referrals. */
export const friends: Friend[] = [
  { nickname: '栗子妈', username: 'lizi', head: 'member-4', source: 'goods', days: -8, level: 2, brought: [2, 31, '2480.60'] },
  { nickname: '阿澈', username: 'ache', head: '', source: 'community', days: -19 },
  { nickname: '', username: 'pet_80245', head: 'member-5', source: 'svip_card', days: -26 },
  { nickname: '爱晒太阳的糯米团和她的三只猫', username: 'nuomi', head: 'member-6', source: 'invite', days: -43, level: 1, brought: [0, 12, '806.90'] },
  { nickname: '老周家的金毛', username: 'laozhou', head: 'member-1', source: 'ai_member_card', days: -77, level: 1, brought: [1, 3, '128.00'] },
  { nickname: '团子', username: 'tuanzi', head: 'member-3', source: '', days: -118 },
  { nickname: '小方', username: 'xiaofang', head: 'member-5', source: 'goods', days: -6, by: '栗子妈' },
  { nickname: '豆包爸爸', username: 'doubao', head: '', source: 'invite', days: -15, level: 1, by: '栗子妈' },
  { nickname: '青团', username: 'qingtuan', head: 'member-4', source: 'ai_point_card', days: -31, by: '老周家的金毛' },
]

export interface Task {
  id: number
  name: string
  status: 1 | 2 | 3
  /** Without a second day it has no end. */
  days: [from: number, to?: number]
  drawing: string
  /** 1: counts how often it was completed. */
  type: 1 | 2
  times: number
  /** Who may take part; none: everybody. */
  levels?: number[]
  measure: keyof typeof targets
  target: number
  commission: number
  /** What 林小满 has reached, and how often it was completed before. */
  reached?: [now: number, times: number]
  remark: string
}

/** Condition → what it counts. */
export const targets = {
  order_num: { title: '推广订单', util: '单' },
  order_money: { title: '推广金额', util: '元' },
  child_num: { title: '新增会员', util: '人' },
}

export const tasks: Task[] = [
  { id: 1, name: '春日口粮推广赛', status: 2, days: [-9, 3.2], drawing: 'scenes/picnic.svg', type: 1, times: 3, measure: 'order_money', target: 500, commission: 8, reached: [355.5, 1], remark: '只计算已付款且没有退款的订单。\n每满500元完成一次，奖励在完成后第7天发放。' },
  { id: 2, name: '邀请新朋友来安家', status: 2, days: [-60], drawing: '', type: 1, times: 0, levels: [2, 3, 4], measure: 'child_num', target: 5, commission: 12, remark: '' },
  { id: 3, name: '推荐十单猫砂猫粮，让每只猫咪都有干净的家和新鲜的饭', status: 2, days: [-20, 0.4], drawing: 'scenes/window-cat.svg', type: 2, times: 1, measure: 'order_num', target: 10, commission: 6.6, reached: [10, 1], remark: '狗狗用品不计入。' },
  { id: 4, name: '夏日清凉推广季', status: 1, days: [2.5, 40], drawing: 'scenes/bath-time.svg', type: 1, times: 2, measure: 'order_num', target: 20, commission: 15, remark: '活动开始前的订单不计入。' },
  { id: 5, name: '年货节推广', status: 3, days: [-110, -80], drawing: 'scenes/sofa-nap.svg', type: 1, times: 1, measure: 'order_money', target: 1000, commission: 20, reached: [640, 0], remark: '' },
  { id: 6, name: '新手上路', status: 3, days: [-200, -140], drawing: '', type: 2, times: 1, levels: [1], measure: 'order_num', target: 3, commission: 5, reached: [3, 1], remark: '' },
]

/** Sales rewards: what each rank earns up to `end`. */
export const saleTiers = [{ end: 1, reward: { commission: '50.00' } }, { end: 3, reward: { commission: '30.00' } }, { end: 10, reward: { commission: '10.00' } }]
export const saleThreshold = '200.00'

/** Periods of thirty days with what the team of 林小满 sold, the latest first; the first one runs. */
export const periods = [
  { id: 8, days: -12, money: 1860.5, settled: false, sent: false },
  { id: 7, days: -42, money: 2035, settled: false, sent: false },
  { id: 6, days: -72, money: 1204.8, settled: true, sent: false },
  { id: 5, days: -102, money: 2980.2, settled: true, sent: true },
  { id: 4, days: -132, money: 1466, settled: true, sent: true },
  { id: 3, days: -162, money: 96.6, settled: true, sent: true },
]

/** What the others sell in every period. */
export const rivals: [name: string, head: string, money: number][] = [
  ['橘子汽水', 'member-3', 3822.9], ['小院里的猫', 'member-4', 2450], ['爱晒太阳的糯米团和她的三只猫', 'member-6', 1999.9], ['阿澈', '', 1530.4], ['老周家的金毛', 'member-1', 1288],
  ['栗子妈', 'member-4', 946.3], ['豆包爸爸', '', 720], ['团子', 'member-3', 512.5], ['小方', 'member-5', 388.8], ['青团', 'member-2', 256], ['', 'member-5', 203.1],
]
