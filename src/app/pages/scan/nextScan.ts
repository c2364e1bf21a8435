import { hasPhoneServices } from '@/platform/phoneServices'
import { returnTo } from '@/routing/navigation'

let isDue = false

/** From a page that a code has led to: back to the scanner, which opens by itself, or to where codes are typed. */
export function scanNext() {
  if (!hasPhoneServices()) return returnTo({ url: '/app/pages/verify/index' })
  isDue = true
  returnTo({ url: '/app/pages/scan/index' })
}

/** Whether the scan page shows for the next code. */
export function takeNextScan(): boolean {
  const due = isDue
  isDue = false
  return due
}
