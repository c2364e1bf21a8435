/*
 * Serves an invitation activity: its rules, a rotating line of news, the friends a member brought
 * and the rewards listed for them. Loading it puts a menu entry and a poster into `modules`, and
 * the exported function registers the routes. The rules are state reached through `rules(call)`,
 * and `record` shapes them alike for the list and for a single rule. Newly brought friends aren't
 * stored here: they are looked up in `referrers`, which `join` in login.ts fills when an account
 * is opened with a `pid`.
 */
import { fail, member, members, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { modules } from '../modules'
import { referrers } from './referral'

const PAGES = '/addon/invitation_direct/pages/invitation'
const ACTIVITY = 12
const HOUR = 3600_000

modules.invitation_direct = {
  memberCentre: [{ title: '邀请好礼', url: `${PAGES}/index`, drawing: 'share', place: 65 }],
  posters: {
    shop_invitation_marketing_activity: () => ({ title: '和我一起养宠物', note: '新朋友首单有礼', drawing: 'banners/group-buying.svg', url: `${PAGES}/landing` }),
  },
}

/**
 * The order of the keys matters: the award list sends a kind's place in `methods` plus one, so
 * point is 1, balance 2, coupon 3 and game 4. Add a new kind at the end, or the numbers of the
 * others shift.
 */
const kinds = { point: '积分', balance: '余额', coupon: '优惠券', game: '抽奖' }
const methods = Object.keys(kinds)

interface Rule {
  id: number
  name: string
  kind: keyof typeof kinds
  nominal: string
  /** Newcomers it asks for, 0: as many as come. */
  friends: number
  remark: string
  drawing: string
  /** In milliseconds. */
  ends: number
  coupons?: { price: string, type_name: string }[]
  /** Whether everybody gets the same coupons. */
  fixed?: boolean
}

/**
 * The ends are counted from the moment this runs, so the sixth rule starts out already over by 24
 * hours. The award list relies on the order: it takes the first five rules and repeats the second
 * one.
 */
const rules = worldState((): Rule[] => {
  const now = Date.now()
  return [
    { id: 1, name: '邀新得积分', kind: 'point', nominal: '200积分', friends: 3, remark: '三位新朋友完成首单后到账，可在积分商城兑换。', drawing: 'goods/catnip-fish.svg', ends: now + 53 * HOUR },
    { id: 2, name: '邀新得余额', kind: 'balance', nominal: '10元余额', friends: 0, remark: '每位新朋友完成首单，您都能得到一次。', drawing: 'goods/bowl.svg', ends: now + 5 * HOUR },
    {
      id: 3, name: '邀新领口粮券包', kind: 'coupon', nominal: '优惠券3张', friends: 8, remark: '整套发放', drawing: 'goods/cat-food.svg', ends: now + 200 * HOUR, fixed: true,
      coupons: [{ price: '20.00', type_name: '通用券' }, { price: '9.50', type_name: '品类券' }, { price: '5.00', type_name: '商品券' }],
    },
    { id: 4, name: '邀请一位好友，随机得一张狗狗洗护或出行装备优惠券', kind: 'coupon', nominal: '最高128.50元优惠券', friends: 1, remark: '随机发放', drawing: 'goods/shampoo.svg', ends: now + 30 * HOUR, coupons: [{ price: '128.50', type_name: '换季洗护与出行装备品类券' }] },
    { id: 5, name: '邀新抽奖', kind: 'game', nominal: '抽奖1次', friends: 2, remark: '每两位新朋友可抽一次。', drawing: 'goods/ball.svg', ends: now + 72 * HOUR },
    { id: 6, name: '开春邀新礼', kind: 'point', nominal: '100积分', friends: 2, remark: '已经结束', drawing: 'goods/feather-toy.svg', ends: now - 24 * HOUR },
  ]
})

/**
 * The status is worked out anew on each call: 1 while the end lies ahead, 2 from then on. A rule
 * without coupons gets an empty list, and `issuing_rules` is 1 just for a `fixed` set.
 */
const record = ({ name, kind, nominal, friends, remark, drawing, ends, coupons = [], fixed }: Rule) => ({
  rules_name: name, rules_icon: picture(drawing), nominal_value: { nominal }, rules_award_type_name: kinds[kind], max_fetch: friends,
  status: ends > Date.now() ? 1 : 2, coupon: coupons, issuing_rules: fixed ? 1 : 2, rules_remark: remark,
})

/**
 * An id that isn't a number becomes NaN, which equals nothing, so it ends as undefined like an
 * unknown id. Callers must handle that.
 */
const findRule = (call: Call) => rules(call).find(({ id }) => id === Number(call.req.param('id')))

const messages = [
  ['member-4', '栗子妈 邀请了3位新朋友，获得200积分'],
  ['member-5', '阿澈 获得10元余额'],
  ['member-6', '爱晒太阳的糯米团 邀请了8位新朋友，获得一整套口粮优惠券'],
] as const

/** Whom 林小满 had brought before the demo starts, for the third rule and the second. Who comes by her link counts for the first. */
const formerFriends = Array.from({ length: 16 }, (_, index) => ({
  rule: index < 7 ? 3 : 2,
  headimg: index % 5 ? picture(`people/member-${index % 6 + 1}.svg`) : '',
  mobile: index % 3 ? `13${index % 9}1234${2031 + index * 137}` : '',
  username: `pet_${80231 + index * 7}`,
  member_no: `LYS${100_240 + index * 3}`,
  create_time: moment(-index * 2 - 3),
}))

function friendsOf(call: Call) {
  const id = member(call).member_id
  const { rules_id } = query(call)
  // A friend is a member whose entry in `referrers` names the asking member as `pid`. Members
  // without an entry drop out through `?.`.
  const brought = members(call).filter(({ member_id }) => referrers(call)[member_id]?.pid === id)
  const now = brought.map(({ member_id, headimg, mobile, username, create_time }) => ({
    rule: 1, headimg, mobile, username, member_no: `LYS${100_000 + member_id}`, create_time,
  }))
  // `join` adds members at the end, so reversing puts the latest first; it turns the array that
  // `map` just made, not the member list itself. Without a `rules_id` all friends stay. For member
  // 1, `rules_id` 3 leaves the seven former friends with index 0 to 6. The helper field `rule` is
  // taken off before sending.
  return [...now.reverse(), ...(id === 1 ? formerFriends : [])]
    .filter(({ rule }) => !rules_id || rule === Number(rules_id))
    .map(({ rule: _, ...member_info }) => ({ member_info }))
}

export default function invitation(api: Api) {
  api.get('invitation_direct/invitationInfo', () => ok({
    invitation_id: ACTIVITY, poster_id: 7,
    remark: '<p><strong>怎样参加</strong></p><p>把邀请发给还没有来过的朋友。朋友注册并完成首单后，奖励会自动到账。</p><p><strong>请注意</strong></p><p>退款的订单不计入。每位新朋友只计一次。</p>',
  }))

  api.get('invitation_direct/site', () => ok({ logo: picture('site/icon.svg'), site_name: '蓝榆舍' }))

  api.get('invitation_direct/invitationRulesList', (call) => {
    // The countdown is in milliseconds and stops at 0, so a finished rule is listed with status 2
    // and no negative time.
    const listed = rules(call).map(rule => ({ rules_id: rule.id, ...record(rule), countdown: Math.max(0, rule.ends - Date.now()) }))
    return ok(rows(listed, query(call)))
  })

  api.get('invitation_direct/rules/init/:id', (call) => {
    const rule = findRule(call)
    return rule ? ok(record(rule)) : fail('活动不存在')
  })

  // Phones report the end that they have counted down to; the time alone decides.
  api.put('invitation_direct/rules/close/:id', call => findRule(call) ? ok() : fail('活动不存在'))

  api.get('invitation_direct/message', (call) => {
    // The phone sends the position it showed last and gets the next one: after 2 comes 3 % 3 = 0,
    // the first message again, and -1 also leads to 0.
    const newPos = (Number(query(call).last_pos) + 1) % messages.length
    const [portrait, content] = messages[newPos]!
    return ok({ headImg: picture(`people/${portrait}.svg`), content, newPos })
  })

  api.get('invitation_direct/getInvitationRecordList', call => ok(rows(friendsOf(call), query(call))))

  api.get('invitation_direct/invitationRulesAwardList', (call) => {
    const { member_id } = member(call)
    const award = (rule: Rule, days: number) => ({
      rules_icon: picture(rule.drawing), rules_name: rule.name, remark: rule.nominal, created_at: moment(-days), reward_method: methods.indexOf(rule.kind) + 1, activity_id: rule.kind === 'game' ? 1 : 0,
    })
    // Leaves out the sixth rule, which is over. The ages given to `award` grow as 1, 5, 9, 13, 17
    // and then 20 for the eight alike, so the 13 rows run from newest to oldest. Members other
    // than 1 get an empty list.
    const current = rules(call).slice(0, 5)
    // Eight friends of one evening: rows that say the same, on two pages of the list.
    return ok(rows(member_id === 1 ? [...current.map((rule, index) => award(rule, index * 4 + 1)), ...Array.from({ length: 8 }, () => award(current[1]!, 20))] : [], query(call)))
  })
}
