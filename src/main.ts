import { createPinia } from 'pinia'
import { createSSRApp } from 'vue'
import App from './App.vue'
import PageLoading from './components/PageLoading.vue'
import { i18nPlugin } from './locale'
import { pageMixin } from './utils/pageMixin'
import 'virtual:uno.css'

export function createApp() {
  const app = createSSRApp(App)
  app.use(createPinia()).use(i18nPlugin).use(pageMixin)
  // #ifdef H5
  app.component('PageLoading', PageLoading)
  // #endif
  return { app }
}
