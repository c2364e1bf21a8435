import { markPage } from '@/routing/currentPage'
import { memberRecord } from '@/utils/memberRecord'
import { goToPage, type NavigationMode } from '@/routing/navigation'
import { isRefusal } from '@/utils/request'
import type { Activity } from './activity'

/** Whether the server agrees: false when it has refused, nothing when nobody answered. */
export const agreed = (asked: Promise<unknown>): Promise<boolean | undefined> =>
  asked.then(() => true, failure => (isRefusal(failure) ? false : undefined))

/** For `Activity.buy`: once the server agrees, the order goes to the checkout. Who has left the page by then isn't led there. */
export async function toCheckout(key: Activity['key'], order: object, asked: Promise<unknown> = Promise.resolve(), mode?: NavigationMode): Promise<boolean | undefined> {
  const isOnTop = markPage()
  const answer = await agreed(asked)
  if (!answer) return answer
  if (isOnTop()) {
    memberRecord(`${key}0rderCreateData`).write(order)
    goToPage({ url: `/addon/${key}/pages/order/payment`, mode })
  }
  return true
}
