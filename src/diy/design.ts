import type { TopStatusBar } from '@/hooks/useTopTabbar'
import { apiClient, path, type ApiResponse } from '@/utils/request'

/** Settings of a whole page-builder page. */
export interface DiyGlobal {
  title?: string
  pageStartBgColor?: string
  pageEndBgColor?: string
  pageGradientAngle?: string
  bgUrl?: string
  bgHeightScale?: number
  bottomTabBar?: { control?: boolean; isShow?: boolean; designNav?: { title?: string; key?: string } }
  copyright?: { control?: boolean; isShow?: boolean; textColor?: string }
  popWindow?: { show?: boolean; id?: number | string; imgUrl?: string; link?: DiyLink }
  /** `link`: where the search field in the bar leads. */
  topStatusBar?: TopStatusBar & { link?: DiyLink }
  [setting: string]: unknown
}

/** One widget of a page-builder page; its own settings stand beside the common ones. */
export interface DiyComponentData {
  id: string
  componentName: string
  componentIsShow?: boolean
  position?: string
  margin?: { top: number; bottom: number; both: number }
  pageStartBgColor?: string
  pageEndBgColor?: string
  pageGradientAngle?: string
  /** Made here from the settings above: the style of the box around the widget. */
  pageStyle?: string
  [setting: string]: unknown
}

export interface DiyPageData {
  pageMode: string
  title: string
  global: DiyGlobal
  value: DiyComponentData[]
}

/** A page-builder page as the server keeps it. */
export interface DiyPageInfo {
  id: number | string
  name: string
  mode: string
  title: string
  /** JSON of {global, value}; empty for a page without content of its own. */
  value: string
  /** The start page that this page is bound to, if any. */
  page: string
  /** JSON of the share settings, or empty. */
  share: string
}

export interface DiyLink { name?: string; url?: string; [field: string]: unknown }

interface DiyPageQuery { id?: number | string; name?: string }
type DiyReply = Promise<ApiResponse<Partial<DiyPageInfo> | null>>

let early: { name: string; reply: DiyReply } | undefined

/** Asks for the home page's design while the page itself is still being set up; the page takes the reply over. */
export function getDiyInfoEarly(name: string) {
  const reply = getDiyInfo({ id: '', name })
  reply.catch(() => {})
  early = { name, reply }
}

export function getDiyInfo(query: DiyPageQuery): DiyReply {
  const mine = !query.id && early?.name === query.name ? early : undefined
  if (mine) early = undefined
  return mine?.reply ?? apiClient.get<Partial<DiyPageInfo>>(path`diy/diy`, query)
}
