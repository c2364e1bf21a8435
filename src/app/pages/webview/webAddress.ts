import { isSiteAddress } from '@/stores/siteAddress'
import { findByRules, loadScanRules, parseScanResult } from '../scan/scanRules'

/** The address that a page was asked to show; only web pages are opened. */
export function readWebAddress(src = ''): string {
  try {
    const address = decodeURIComponent(src)
    return /^https?:\/\//i.test(address) ? address : ''
  } catch {
    return ''
  }
}

/** Whether somebody else's link may show it: under the shop's own address a foreign page could ask for the login. */
export const isAllowed = (address: string) =>
  findByRules(() => isSiteAddress(address) || parseScanResult(address).type === 'external_webview' || undefined, loadScanRules())
