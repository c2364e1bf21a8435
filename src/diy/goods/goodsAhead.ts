// #ifdef H5
import { loadWidgetsLike } from '../dispatch'

/** The pages as the router knows them. */
declare const __uniRoutes: { path: string; loader: () => Promise<unknown> }[]
// #endif

/** For so long the list itself, with its pictures, has the line to itself. */
const FIRST_MS = 1500

/** In a browser the code of a goods page has to come from the server: it sets out once a list stands, so that a tap finds it there. */
export function fetchGoodsPage(feature = 'shop') {
  // #ifdef H5
  setTimeout(async () => {
    const page = __uniRoutes.find(({ path }) => path === `/addon/${feature}/pages/goods/detail`)
    await page?.loader().catch(() => {})
    // Which widgets it has is told by its design only, and that comes with the goods.
    void loadWidgetsLike(new RegExp(`^(${feature.replace('_', '')}.*GoodsDetail|SvipGuideBar$)`, 'i'))
  }, FIRST_MS)
  // #endif
}
