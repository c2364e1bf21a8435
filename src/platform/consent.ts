import { shallowRef } from 'vue'
import { version } from '@/androidPrivacy.json'
import { onHarmony } from './build'

const KEY = 'privacy_agreed'

/** An Android asks by itself before the app runs. On HarmonyOS nobody does: there the app asks, and sends nothing before. */
export const lacksConsent = shallowRef(onHarmony() && String(uni.getStorageSync(KEY)) !== version)

const waiting: (() => void)[] = []

/** Done when the member has agreed. */
export const consent = () => new Promise<void>(resolve => waiting.push(resolve))

export function giveConsent() {
  uni.setStorageSync(KEY, version)
  lacksConsent.value = false
  waiting.splice(0).forEach(goOn => goOn())
}

/** Ends the app. */
export function leaveApp() {
  const quit = () => { if (typeof plus !== 'undefined') plus.runtime.quit() }
  // The published types lack it.
  const { exit } = uni as { exit?: (options: { fail: () => void }) => void }
  if (exit) exit({ fail: quit })
  else quit()
}
