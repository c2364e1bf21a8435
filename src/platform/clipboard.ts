import { call } from './call'

/** Rejects with the phone's failure. The framework's own toast is off: the caller tells the member. */
export const writeClipboard = (text: string) =>
  call<unknown>(settle => uni.setClipboardData({ data: text, showToast: false, ...settle }))
