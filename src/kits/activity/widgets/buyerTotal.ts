import { ref } from 'vue'
import { useDiyStore } from '@/diy/store'

/** How many people have bought, and portraits of the latest. */
interface BuyerTotal { num?: number | string; portraits: (string | undefined)[] }

/** For the head of `ActivityList`. The goods don't wait for it; without a number it is a hundred. */
export function useBuyerTotal(load: () => Promise<BuyerTotal>) {
  const total = ref({ num: 100, portraits: [] as string[] })
  if (useDiyStore().mode === 'decorate') total.value.portraits = ['', '']
  else void load().then(({ num, portraits }) => { total.value = { num: Number(num) || 100, portraits: portraits.map(portrait => portrait ?? '') } }, () => {})
  return total
}
