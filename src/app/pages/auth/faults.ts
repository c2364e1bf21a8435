import { mobileFault, mobileOrName } from '@/utils/mobile'

// What keeps a form from being sent: for each field the key of the message, the empty text when the field is fine.

const missing = (value: string, key: string) => (value ? '' : key)

export const smsFaults = (form: { mobile: string; mobile_code: string }) => ({
  mobile: mobileFault(form.mobile),
  mobile_code: missing(form.mobile_code, 'codePlaceholder'),
})

export const accountFaults = (form: { username: string; password: string }) => ({
  username: missing(form.username, 'usernamePlaceholder'),
  password: missing(form.password, 'passwordPlaceholder'),
})

export const newPasswordFaults = (form: { password: string; again: string }) => ({
  password: missing(form.password, 'passwordPlaceholder'),
  again: !form.again ? 'confirmPasswordPlaceholder' : form.again === form.password ? '' : 'confirmPasswordError',
})

/** A name of figures only could be somebody's phone number. */
export const newAccountFaults = (form: { username: string; password: string; again: string }) => ({
  username: /^\d+$/.test(mobileOrName(form.username)) ? 'usernameTips' : missing(form.username, 'usernamePlaceholder'),
  ...newPasswordFaults(form),
})
