import './pageMessages'

export { currentLocale, i18nPlugin, localeLoader } from './localeLoader'
export { translate, translateLabel, translateOr } from './translate'
