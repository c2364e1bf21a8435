import './pageMessages'

export { currentLocale, i18nPlugin, localeLoader } from './localeLoader'
export { translate, translateOr } from './translate'
