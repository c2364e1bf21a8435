import { onPageScroll } from '@dcloudio/uni-app'
import { ref } from 'vue'
import type { TopStatusBar } from '@/diy/design'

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
