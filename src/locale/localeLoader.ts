import { shallowRef } from 'vue'
import { defaultLocale, normalizeLocale } from './messages'

const STORAGE_KEY = 'app_locale'

/** The language that pages are drawn in; labels follow it. */
export const currentLocale = shallowRef(defaultLocale)

export const localeLoader = {
  /** Turns the open pages into a language and keeps it for the next start. */
  setI18nLanguage(lang: string) {
    currentLocale.value = normalizeLocale(lang)
    uni.setStorageSync(STORAGE_KEY, currentLocale.value)
    this.syncPlatformLocale()
  },

  /** Gives the phone's own bars the app's language. Needs the launched app; Android restarts it on a change. */
  syncPlatformLocale() {
    if (uni.getLocale() !== currentLocale.value) uni.setLocale(currentLocale.value)
  },
}

/** Starts the app in the language chosen earlier. */
export const i18nPlugin = {
  install() {
    currentLocale.value = normalizeLocale(String(uni.getStorageSync(STORAGE_KEY)))
  },
}
