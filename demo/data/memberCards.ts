/**
 * Catalogue of the cards a member can take out, held as constant data under three kinds. A kind
 * lists its cards, and a card sets the benefits to show beside the plans that bring them. A
 * benefit that depends on one plan names it in its fourth slot, and that text matches the `name`
 * of a plan on the same card, so a renamed plan has to be changed in both places. Nothing is
 * computed or copied here: importers share the same objects.
 */
export type CardKey = 'svip_card' | 'ai_member_card' | 'ai_point_card'

export interface CardPlan {
  id: number
  name: string
  price: number
  /**
   * Left out when there is nothing to compare with. For longer SVIP plans it is the monthly figure
   * multiplied: 19.9 × 3 = 59.7 and 19.9 × 12 = 238.8.
   */
  original?: number
  /** What it brings: time as a member, points. */
  days?: number
  /**
   * Benefit texts repeat this number by hand, as in 300 here and "300积分" there, so the two change
   * together.
   */
  points?: number
}

export interface MemberCard {
  /**
   * Unique within one kind alone: 1 occurs under all three, so a lookup needs the `CardKey` too.
   * Plan ids, by contrast, don't repeat across the catalogue.
   */
  id: number
  name: string
  picture: string
  /** Name, value, explanation, and the plan that brings it when not all do. */
  benefits: [name: string, value: string, desc: string, plan?: string][]
  plans: CardPlan[]
  /** What an AI card unlocks. */
  functions?: string[]
}

/**
 * Includes every key of `findings` in petAnalyses.ts, spelled the same way.
 */
const everything = ['chat', 'health_check', 'eye', 'ear', 'skin', 'oral', 'vomit', 'excrement', 'breed', 'image_emotion', 'sound_emotion', 'video', 'consultation']

/**
 * The `Record` type makes a new `CardKey` without an entry here a compile error.
 */
export const memberCards: Record<CardKey, MemberCard[]> = {
  svip_card: [
    {
      id: 1, name: 'SVIP会员卡', picture: 'card/member-night.svg',
      benefits: [
        ['商城折扣', '9折起', '标有SVIP价的商品都按会员价结算'],
        ['赠送优惠券', '20元', '每月一张，满99元可用'],
        ['生日礼遇', '双倍积分', '宠物生日当月购物，积分翻倍'],
        ['专属客服', '优先接入', '售后问题由专人跟进', '年卡'],
      ],
      plans: [
        { id: 1, name: '月卡', price: 15, original: 19.9, days: 30 },
        { id: 2, name: '季卡', price: 39, original: 59.7, days: 90 },
        { id: 3, name: '年卡', price: 128, original: 238.8, days: 365 },
      ],
    },
  ],
  ai_member_card: [
    {
      id: 1, name: '体验卡', picture: 'banners/ai-assistant.svg', functions: ['chat'],
      benefits: [
        ['AI管家对话', '随时可问', '喂养、行为和日常护理，一问就答'],
        ['会员积分', '100积分', '开通月度版即时到账', '月度版'],
      ],
      plans: [
        { id: 11, name: '7天版', price: 0, days: 7, points: 20 },
        { id: 12, name: '月度版', price: 9.9, original: 15, days: 30, points: 100 },
      ],
    },
    {
      id: 2, name: '安心卡', picture: 'card/member-night.svg', functions: everything,
      benefits: [
        ['AI管家对话', '随时可问', '喂养、行为和日常护理，一问就答'],
        ['健康测评', '全部项目', '拍照就能测，报告自动存进健康档案'],
        ['病历解读', '全部项目', '化验单、处方和影像报告，逐项讲清楚'],
        ['会员积分', '300积分', '开通月度版即时到账', '月度版'],
        ['会员积分', '4000积分', '开通年度版即时到账', '年度版'],
      ],
      plans: [
        { id: 21, name: '月度版', price: 29.9, original: 39.9, days: 30, points: 300 },
        { id: 22, name: '年度版', price: 268, original: 478.8, days: 365, points: 4000 },
      ],
    },
  ],
  ai_point_card: [
    {
      id: 1, name: 'AI积分卡', picture: 'card/gift-blue.svg', benefits: [],
      plans: [
        { id: 31, name: '尝鲜包', price: 9.9, points: 100 },
        { id: 32, name: '常用包', price: 45, original: 49.5, points: 500 },
        { id: 33, name: '畅聊包', price: 98, original: 118.8, points: 1200 },
      ],
    },
  ],
}
