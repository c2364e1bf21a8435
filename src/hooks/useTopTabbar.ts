import { onPageScroll } from '@dcloudio/uni-app'
import { ref } from 'vue'

/** The bar at the top of a page that draws its own. */
export interface TopStatusBar {
  isShow?: boolean
  /** "style-1" has its title in the middle, the others at the left; "style-3" a search field in its place. */
  style?: string
  /** Before the title or the search field. */
  imgUrl?: string
  bgColor?: string
  textColor?: string
  rollBgColor?: string
  rollTextColor?: string
  textAlign?: string
}

export interface TopBarParam {
  title?: string
  isBack?: boolean
  topStatusBar?: TopStatusBar
}

/** The title bar that a page draws itself: its record, and whether the page has left its top. */
export function useTopTabbar() {
  const scrolled = ref(false)
  onPageScroll(({ scrollTop }) => {
    scrolled.value = scrollTop > 0
  })

  return {
    setTopTabbarParam: ({ title = '', isBack = true, topStatusBar }: TopBarParam = {}): Required<TopBarParam> => ({
      title,
      isBack,
      topStatusBar: { isShow: true, style: 'style-1', ...topStatusBar },
    }),
    getScrollBool: () => scrolled.value,
  }
}
