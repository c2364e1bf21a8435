/**
 * In a browser the code of the goods page has to come from the server. It sets out as soon as a finger touches the
 * goods of a list, most often to scroll, so that a tap finds it there.
 */
export function fetchGoodsPage() {
  // #ifdef H5
  import('../pages/goods/detail.vue').catch(() => {})
  // #endif
}
