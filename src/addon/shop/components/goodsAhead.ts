/** For so long the list itself, with its pictures, has the line to itself. */
const FIRST_MS = 1500

/** In a browser the code of the goods page has to come from the server: it sets out once a list stands, so that a tap finds it there. */
export function fetchGoodsPage() {
  // #ifdef H5
  setTimeout(() => import('../pages/goods/detail.vue').catch(() => {}), FIRST_MS)
  // #endif
}
