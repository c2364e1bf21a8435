import { liesUnder } from '@/utils/address'
import { appEnv } from '@/utils/env'
import { useSystemStore } from './system'

/** Base of the shop's web site, without a "/" at its end. */
export function getSiteH5Url(): string {
  const base = useSystemStore().site?.wap_url || appEnv.APP_BASE_URL.replace(/\/api\/?$/, '')
  return base.replace(/\/+$/, '')
}

/** Whether an address leads to the shop's own web site. A browser may have that under the app's own address. */
export const isSiteAddress = (address: string): boolean => liesUnder(address, getSiteH5Url())
