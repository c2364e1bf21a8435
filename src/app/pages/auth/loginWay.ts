import type { LoginConfig } from '@/stores/siteConfig'
import { isOn } from '@/utils/record'

export type LoginWay = 'username' | 'mobile'

type Offered = Pick<LoginConfig, 'is_username' | 'is_mobile'>

export const offersWay = (way: LoginWay, site: Offered) => isOn(way === 'mobile' ? site.is_mobile : site.is_username)

export const otherWay = (way: LoginWay): LoginWay => (way === 'mobile' ? 'username' : 'mobile')

/** The way that a page opens with: the one asked for, unless only the other is on. */
export function chooseWay(asked: string | undefined, site: Offered): LoginWay {
  const way = asked === 'username' ? 'username' : 'mobile'
  return !offersWay(way, site) && offersWay(otherWay(way), site) ? otherWay(way) : way
}
