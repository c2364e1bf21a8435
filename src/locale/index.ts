export { i18nPlugin, localeLoader } from './localeLoader'
export { translate, translateOr } from './translate'
