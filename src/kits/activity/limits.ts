import type { SkuOption } from '@/kits/sku/offer'
import { translate } from '@/locale'
import type { Amount } from '@/utils/money'

/** Pieces at the price of the activity in one order and for one member, 0: no limit; and how many the member has had. */
interface Limits { perOrder?: Amount; perMember?: Amount; had?: Amount }

/** What one purchase may take of a SKU. */
export function limitsOf(limits: Limits, unit: string): Required<Pick<SkuOption, 'max' | 'notes'>> {
  const [perOrder, perMember, had] = [limits.perOrder, limits.perMember, limits.had].map(amount => Number(amount) || 0) as [number, number, number]
  const notes: [key: string, limit: number][] = [['sku.perOrder', perOrder], ['sku.perMember', perMember]]
  return {
    max: Math.min(perOrder || Infinity, perMember ? Math.max(0, perMember - had) : Infinity),
    notes: notes.filter(([, limit]) => limit).map(([key, n]) => translate(key, { n, unit })),
  }
}
