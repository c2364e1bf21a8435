import { apiClient, path, type RequestOptions } from '@/utils/request'

/** How a member stands among those who bring friends. */
export interface ReferralMember {
  /** Has a referrer. */
  is_bind?: boolean | number
  referrer_mobile?: string
  referrer_referral_code?: string
  is_fenxiao?: number
}

export const getMemberInfo = (options?: RequestOptions) =>
  apiClient.get<ReferralMember>(path`shop_fenxiao/fenxiao_member`, {}, options)

/** What each rank up to `end` earns, from the rank after the tier before. */
export interface SaleRewardTier { end: number | string; reward?: { commission?: number | string } }

export interface ReferralConfig {
  /** Set: only a member with a referrer may order. */
  fenxiao_config?: {
    is_bind_required?: number | string | boolean
    /** Whether members earn by bringing others. */
    is_fenxiao?: number | string
    /** 0: a link to any post of the community may name who shares it; else only one to their own. */
    community_share_only_self?: number | string
  }
  /** Rewards for those whose teams sell most; they take part from a sum on. */
  sale_config?: { condition?: { order_money?: number | string }; reward?: SaleRewardTier[] }
}

export const getReferralConfig = (options?: RequestOptions) =>
  apiClient.get<ReferralConfig>(path`shop_fenxiao/config`, {}, options)

/** Makes the member whose code this is the referrer of the one logged in. */
export const bindReferralCode = (referral_code: string, options?: RequestOptions) =>
  apiClient.post(path`shop_fenxiao/fenxiao_member/bind_referral_code`, { referral_code }, options)
