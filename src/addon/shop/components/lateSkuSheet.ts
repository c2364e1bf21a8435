import { type Component, defineAsyncComponent } from 'vue'
// #ifndef H5
import ShopSkuSheet from './ShopSkuSheet.vue'
// #endif

/** The SKU sheet for lists: the browser loads it with the first tap that needs it, a phone carries it all along. */
export let LateSkuSheet: Component
// #ifdef H5
LateSkuSheet = defineAsyncComponent(() => import('./ShopSkuSheet.vue'))
// #endif
// #ifndef H5
LateSkuSheet = ShopSkuSheet
// #endif
