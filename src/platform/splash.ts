/** Takes the start picture away; the browser has none. */
export function closeSplash() {
  try {
    if (typeof plus !== 'undefined') plus.navigator.closeSplashscreen()
  } catch (error) {
    console.debug('closeSplashscreen error', error)
  }
}
