import { inBrowser } from './build'

/** Takes the start picture away: the phone's own, or that of the browser's start page. */
export function closeSplash() {
  try {
    if (inBrowser()) document.querySelector('.start')?.setAttribute('hidden', '')
    else if (typeof plus !== 'undefined') plus.navigator.closeSplashscreen()
  } catch (error) {
    console.debug('closeSplashscreen error', error)
  }
}
