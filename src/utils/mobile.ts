export const isMobile = (mobile: string) => /^1[3-9]\d{9}$/.test(mobile)

/** Of a number that was typed or pasted ("+86 138 1234 6207") what the shop can use. */
export const mobileDigits = (text: string) => text.replace(/\D/g, '').replace(/^(00)?86(?=1\d{10}$)/, '')

/** Message key of what is wrong with a phone number, the empty text when nothing is. */
export const mobileFault = (mobile: string) => (!mobile ? 'mobilePlaceholder' : isMobile(mobile) ? '' : 'mobileError')

/** A phone number as others may see it: 138****6207. */
export const maskMobile = (mobile = '') => mobile.replace(/^(\d{3})\d{4}/, '$1****')

/** The same for what may be something else, such as a name. */
export const maskAnyMobile = (text?: string | null) => (text ?? '').replace(/^(\d{3})\d{4}(\d{4})$/, '$1****$2')
