/** A short one that the finger feels. A phone that can't, or may not, does without. */
export const vibrate = (type: 'light' | 'medium') => uni.vibrateShort({ type, fail: () => {} })
