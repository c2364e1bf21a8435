import { call } from './call'

/** Opens the dialler with the number. False when there is no number or the member turned back. */
export const callPhone = (phoneNumber: string | number | undefined) =>
  phoneNumber
    ? call<unknown>(settle => uni.makePhoneCall({ phoneNumber: String(phoneNumber), ...settle })).then(
        () => true,
        () => false,
      )
    : Promise.resolve(false)
