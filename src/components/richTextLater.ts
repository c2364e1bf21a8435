import { defineAsyncComponent } from 'vue'

/** For pages where a text with markup is rare or out of sight: what makes it safe is a fifth of such a page's code. */
export default defineAsyncComponent(() => import('./RichText.vue'))
