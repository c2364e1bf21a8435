import { onHarmony } from './build'

/** A short one that the finger feels. A phone that can't, or may not, does without; HarmonyOS doesn't even have the call. */
export const vibrate = (type: 'light' | 'medium') => onHarmony() || uni.vibrateShort({ type, fail: () => {} })
