import type { SaleRewardTier } from '@/api/referral'
import { translate } from '@/locale'
import { fenxiaoPage } from '../api'

/** For a page that can't show its period. */
export const missingPeriod = (noId: string) => ({ url: fenxiaoPage('sale'), title: translate('periodGone'), noId: translate(noId) })

/** The ranks of each tier: "前 3", "第 4-5", "第 6". */
export function ranksOf(tiers: SaleRewardTier[]): string[] {
  return tiers.map((tier, index) => {
    const end = Number(tier.end)
    const start = index ? Number(tiers[index - 1]!.end) + 1 : 1
    if (start === end) return translate('oneRank', { end })
    return index ? translate('ranks', { start, end }) : translate('firstRanks', { end })
  })
}

/** "2025.09.16": the day of a server's time. */
export const dottedDay = (time = '') => time.split(' ')[0]!.replace(/-/g, '.')
