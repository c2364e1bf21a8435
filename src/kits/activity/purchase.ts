import { markPage } from '@/routing/currentPage'
import { memberRecord } from '@/utils/memberRecord'
import { goToPage, type NavigationMode } from '@/routing/navigation'
import type { Activity } from './activity'

/** For `Activity.buy`: once the server agrees, the order goes to the checkout. Who has left the page by then isn't led there. */
export async function toCheckout(key: Activity['key'], order: object, asked: Promise<unknown> = Promise.resolve(), mode?: NavigationMode): Promise<boolean> {
  const isOnTop = markPage()
  try {
    await asked
  } catch {
    return false
  }
  if (isOnTop()) {
    memberRecord(`${key}0rderCreateData`).write(order)
    goToPage({ url: `/addon/${key}/pages/order/payment`, mode })
  }
  return true
}
