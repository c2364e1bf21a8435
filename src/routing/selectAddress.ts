import { memberRecord } from '@/utils/memberRecord'
import { goToPage } from './navigation'

// How a checkout sends the member to the address page, and how the saved address comes back to it:
//   editAddressForOrder({ back, delivery }, address)   the checkout's address list, on "edit" or "add"
//   takeSelectedAddress()                              the checkout, on every show, before it prices

/** What the address page is opened with when it was a checkout that asked. */
export const ORDER_SOURCE = 'shop_order_payment'

export interface SelectAddressCallback {
  /** Path of the checkout. */
  back: string
  /** Delivery type of its order: "express", "local_delivery" … */
  delivery: string
  /** There once an address was saved. */
  address_id?: number | string
}

const asked = memberRecord<SelectAddressCallback>('selectAddressCallback')

interface Point { lat?: string | number | null; lng?: string | number | null }

/** Local delivery needs a point on the map; half a point counts. */
export const hasPoint = ({ lat, lng }: Point) => !!(Number(lat) || Number(lng))

/** Lets the member change an address, or add one, and come back to the checkout with it. */
export function editAddressForOrder({ back, delivery }: SelectAddressCallback, address?: Point & { id: number | string }) {
  const needsPoint = delivery === 'local_delivery'
  asked.write({ back, delivery })
  goToPage({
    url: '/app/pages/member/address_edit',
    param: { source: ORDER_SOURCE, ...(address && { id: address.id, isSelectMap: needsPoint && !hasPoint(address) ? 1 : 2 }) },
  })
}

/** The checkout that waits for an address, if any. */
export const readAddressRequest = () => asked.read()

/** Hands the saved address over to the checkout that waits for it. */
export function answerAddressRequest(address_id: number | string) {
  const request = readAddressRequest()
  if (request) asked.write({ ...request, address_id })
}

/** The address that was saved for this order, once; nothing when the member came back without one. */
export function takeSelectedAddress(): Required<Omit<SelectAddressCallback, 'back'>> | null {
  const { delivery = '', address_id } = readAddressRequest() ?? {}
  asked.remove()
  return address_id ? { delivery, address_id } : null
}
