import { markPage } from '@/routing/currentPage'
import { memberRecord } from '@/utils/memberRecord'
import { goToPage, type NavigationMode } from '@/routing/navigation'
import { isRefusal } from '@/utils/request'
import type { Activity } from './activity'

/** For `Activity.buy`: once the server agrees, the order goes to the checkout. Who has left the page by then isn't led there. */
export async function toCheckout(key: Activity['key'], order: object, asked: Promise<unknown> = Promise.resolve(), mode?: NavigationMode): Promise<boolean | undefined> {
  const isOnTop = markPage()
  try {
    await asked
  } catch (failure) {
    // Who only got no answer has nothing new to see.
    return isRefusal(failure) ? false : undefined
  }
  if (isOnTop()) {
    memberRecord(`${key}0rderCreateData`).write(order)
    goToPage({ url: `/addon/${key}/pages/order/payment`, mode })
  }
  return true
}
