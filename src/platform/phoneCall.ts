import { call } from './call'

/** Opens the dialler. Rejects where the phone can't. */
export const dial = (phoneNumber: string) => call<unknown>(settle => uni.makePhoneCall({ phoneNumber: signsOf(phoneNumber), ...settle }))

/** HarmonyOS takes nothing but what can be dialled; a comma waits before an extension. */
const signsOf = (phoneNumber: string) => phoneNumber.replace(/转|ext\.?/i, ',').replace(/[^\d+*#;,]/g, '')
