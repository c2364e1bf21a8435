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
