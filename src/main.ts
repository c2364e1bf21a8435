import { createPinia } from 'pinia'
import { createSSRApp } from 'vue'
import App from './App.vue'
// #ifdef H5
import HomePage from './app/pages/index/index.vue'
// #endif
import PageLoading from '@/components/page/PageLoading.vue'
import { i18nPlugin } from './locale'
import { pageMixin } from './app/pageMixin'
// #ifdef H5
import { watchBrowserBack } from './platform/browserBack'
import { prepareStorage } from './platform/browserStorage'
import { keepFields } from './platform/pageCache'
import { closeSplash } from './platform/splash'
import { keepPlaceOnTurn } from './platform/turning'
// #endif
// #ifdef APP
import { keepMessagesWhole } from './platform/pageMessages'
// #endif
import 'virtual:uno.css'

export function createApp() {
  // #ifdef APP
  keepMessagesWhole()
  // #endif
  // #ifdef H5
  prepareStorage()
  keepFields()
  keepPlaceOnTurn()
  watchBrowserBack()
  // #endif
  const app = createSSRApp(App)
  app.use(createPinia()).use(i18nPlugin).use(pageMixin)
  // #ifdef H5
  app.component('PageLoading', PageLoading)
  // Named here, the home page comes with the app itself and not a request later.
  app.component('HomePage', HomePage)
  // The browser gets a breath between reading the code and drawing the first page.
  const { mount } = app
  app.mount = (...place) => setTimeout(mount, 0, ...place) as never
  // Whatever the first page still waits for, it shows by then.
  setTimeout(closeSplash, 4000)
  // #endif
  return { app }
}
