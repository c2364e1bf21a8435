// #ifdef H5
import { loadWidgetsLike } from '../dispatch'
// #endif

/** For so long the list itself, with its pictures, has the line to itself. */
const FIRST_MS = 1500

// #ifdef H5
const pages = import.meta.glob('/src/addon/*/pages/goods/detail.vue')
// #endif

/** In a browser the code of a goods page has to come from the server: it sets out once a list stands, so that a tap finds it there. */
export function fetchGoodsPage(feature = 'shop') {
  // #ifdef H5
  setTimeout(() => {
    pages[`/src/addon/${feature}/pages/goods/detail.vue`]?.().catch(() => {})
    // Which widgets it has is told by its design only, and that comes with the goods.
    void loadWidgetsLike(new RegExp(`^(${feature.replace('_', '')}.*GoodsDetail|SvipGuideBar$)`, 'i'))
  }, FIRST_MS)
  // #endif
}
