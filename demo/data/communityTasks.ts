/**
 * Describes the community tasks of the demo, one or more for each state a task can be in. State,
 * days and progress are separate hand-written values, so they have to be changed together. Rewards
 * name coupons by id.
 */
interface TaskReward { point?: number, balance?: number, coupons?: { id: number, num: number }[] }

export interface CommunityTask {
  id: number
  name: string
  what: 'posts' | 'likes' | 'comments'
  target: number
  /** What everybody has reached, where that is settled; else it is counted. */
  reached?: number
  /**
   * Not worked out from the days: a task moved to other dates keeps its state until this is edited
   * as well.
   */
  state: 'running' | 'reached' | 'issued' | 'coming' | 'over'
  /** Days from today. */
  from: number
  until: number
  /** Members who may take part; everybody without it. */
  only?: number[]
  scopes: { name: string, sub: { name: string }[], sub_all: boolean }[]
  reward: TaskReward
}

/**
 * Without names the scope covers the whole group: scope('会员标签') gives an empty sub and sub_all
 * true, while scope('会员标签', '新会员') gives one entry and false. The inner name shadows the outer
 * one.
 */
const scope = (name: string, ...names: string[]) => ({ name, sub: names.map(name => ({ name })), sub_all: !names.length })

export const communityTasks: CommunityTask[] = [
  { id: 1, name: '', what: 'likes', target: 5, state: 'running', from: -3, until: 11, scopes: [], reward: { point: 50, balance: 5, coupons: [{ id: 5, num: 2 }] } },
  {
    id: 2, name: '夏天怎么照顾它：写下你家的降温办法，帮到更多第一次养宠物的人', what: 'comments', target: 300, state: 'running', from: -6, until: 24,
    scopes: [scope('会员等级', '银卡会员', '金卡会员', '钻石会员'), scope('会员标签')], reward: { point: 20 },
  },
  { id: 3, name: '和它的第一张合照', what: 'posts', target: 1, reached: 1, state: 'reached', from: -20, until: 2, scopes: [], reward: { coupons: [{ id: 2, num: 1 }] } },
  {
    id: 4, name: '换粮经验分享', what: 'posts', target: 5, reached: 7, state: 'issued', from: -60, until: -30, scopes: [],
    reward: { point: 100, balance: 8.8, coupons: [{ id: 3, num: 2 }, { id: 8, num: 1 }] },
  },
  { id: 5, name: '新朋友的第一条评论', what: 'comments', target: 1, reached: 0, state: 'coming', from: 5, until: 19, only: [2, 3], scopes: [scope('会员标签', '新会员')], reward: { point: 10 } },
  { id: 6, name: '春天的散步路线', what: 'posts', target: 3, reached: 2, state: 'over', from: -90, until: -61, scopes: [], reward: {} },
]
