import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import { markPage } from '@/routing/currentPage'
import { takeIdentity } from '@/stores/identity'
import { memberRecord } from '@/utils/memberRecord'
import { goToPage } from '@/routing/navigation'
import type { RequestOptions } from '@/utils/request'
import { giftcardApi, type SkuNumber } from './api'
import { CARD_BAG } from './heldCards'

/** Null for a card that isn't the member's any more. */
export const readCard = async (id: number | string, options?: RequestOptions) => (await giftcardApi.getGiftcardCard(id, options)).data

/** The card that a page is about. One that a friend has taken meanwhile leads back to the card bag. */
export function useHeldCard() {
  const page = usePageRecord(({ card_id }) => readCard(card_id!), { id: 'card_id', missing: { url: CARD_BAG, title: translate('notCard') } })

  /**
   * Opens the shop's checkout with goods of the card; true when it is there. The button stays busy until then: a second
   * tap would open a second checkout for the same pieces.
   */
  async function exchangeGoods(sku_data: SkuNumber[]): Promise<boolean> {
    const isOnTop = markPage()
    const login = takeIdentity()
    const { card_id } = page.value!
    let order: object | null
    try {
      order = (await giftcardApi.useGiftcardGoods({ card_id, sku_data })).data
    } catch (failure) {
      await page.load()
      throw failure
    }
    if (!order || !isOnTop() || !login.holds()) return false
    memberRecord('orderCreateData').write(order)
    return new Promise(resolve => goToPage({ url: '/addon/shop/pages/order/payment', success: () => resolve(true), fail: () => resolve(false) }))
  }

  return { page, exchangeGoods }
}
