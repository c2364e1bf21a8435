import { type Component, defineAsyncComponent } from 'vue'
// #ifndef H5
import EffectLayers from './EffectLayers.vue'
// #endif

/** The browser loads the effects when a design has switched one on, a phone carries them all along. */
export let LateEffectLayers: Component
// #ifdef H5
LateEffectLayers = defineAsyncComponent(() => import('./EffectLayers.vue'))
// #endif
// #ifndef H5
LateEffectLayers = EffectLayers
// #endif
