import { shallowRef, triggerRef, type App } from 'vue'
import { defaultLocale, isAtHand, normalizeLocale, type Locale } from './messages'

const STORAGE_KEY = 'app_locale'

/** The language that pages are drawn in; labels follow it. */
export const currentLocale = shallowRef(defaultLocale)

let changes = 0
/** How often it had changed when each page showed last. */
const shownAfter = new WeakMap<object, number>()

/**
 * For a page that shows. What it computes can't tell whose texts are meant, and takes those of the page on top: of another
 * one, when the language changed there. Now it is this one.
 */
export function takeTextsAnew(page: object) {
  if ((shownAfter.get(page) ?? changes) !== changes) triggerRef(currentLocale)
  shownAfter.set(page, changes)
}

declare const __uniConfig: { locales: Record<Locale, object> }

/** In the browser. The framework's bars take their titles from a table of their own. */
async function fetchEnglish() {
  const { titles } = await import('./english')
  Object.assign(__uniConfig.locales.en, titles)
}

export const localeLoader = {
  /** Turns the open pages into a language and keeps it for the next start. Fails when its texts can't be fetched. */
  async setI18nLanguage(lang: string) {
    const locale = normalizeLocale(lang)
    if (!isAtHand(locale)) await fetchEnglish()
    currentLocale.value = locale
    changes++
    uni.setStorageSync(STORAGE_KEY, locale)
    this.syncPlatformLocale()
  },

  /** Gives the phone's own bars the app's language. Needs the launched app; Android restarts it on a change. */
  syncPlatformLocale() {
    if (uni.getLocale() !== currentLocale.value) uni.setLocale(currentLocale.value)
  },
}

/** Starts the app in the language chosen earlier. */
export const i18nPlugin = {
  install(app: App) {
    const locale = normalizeLocale(String(uni.getStorageSync(STORAGE_KEY)))
    const start = () => { currentLocale.value = locale }
    if (isAtHand(locale)) return start()
    // Nothing is drawn before its texts are there; without them this start is Chinese.
    const { mount } = app
    app.mount = (...place) => fetchEnglish().then(start, () => {}).then(() => mount(...place)) as never
  },
}
