import { halfWidth } from './copied'

export const isMobile = (mobile: string) => /^1[3-9]\d{9}$/.test(mobile)

/** Of a number that was typed or pasted ("+86 138-1234-6207", "１３８…") what the shop can use. */
export const mobileDigits = (text: string) => halfWidth(text).replace(/\D/g, '').replace(/^(00)?86(?=1\d{10}$)/, '')

/** For a field that takes a phone number or another name: a number as the shop knows it, and any other text as it was typed. */
export function mobileOrName(text: string): string {
  const mobile = mobileDigits(text)
  return isMobile(mobile) && !/[a-z_@\u3001-\uffff]/i.test(halfWidth(text)) ? mobile : text.trim()
}

/** Message key of what is wrong with a phone number, the empty text when nothing is. */
export const mobileFault = (mobile: string) => (!mobile ? 'mobilePlaceholder' : isMobile(mobile) ? '' : 'mobileError')

/** A phone number as others may see it: 138****6207. */
export const maskMobile = (mobile = '') => mobile.replace(/^(\d{3})\d{4}/, '$1****')

/** The same for what may be something else, such as a name. */
export const maskAnyMobile = (text?: string | null) => (text ?? '').replace(/^(\d{3})\d{4}(\d{4})$/, '$1****$2')
