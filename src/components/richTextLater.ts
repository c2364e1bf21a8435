import { defineAsyncComponent } from 'vue'

/** For pages where a text with markup is rare or out of sight: the control comes with the first one. */
export default defineAsyncComponent(() => import('./RichText.vue'))
