import { translate } from '@/locale'
import config from '@/pages.json'
import { useSiteConfigStore, type TabbarDesign } from '@/stores/siteConfig'

export type { TabbarDesign }

export interface PageEntry {
  path: string
  needLogin?: boolean
  style?: { navigationBarTitleText?: string; navigationStyle?: string }
}

/** The route table, the same that the framework reads. */
export const pagesConfig: { pages: PageEntry[]; tabBar: { list: { pagePath: string }[] } } = config

const paths = new Set(pagesConfig.pages.map(page => `/${page.path}`))
const needLogin = new Set(pagesConfig.pages.filter(page => page.needLogin).map(page => `/${page.path}`))
const tabPages = new Set(pagesConfig.tabBar.list.map(tab => `/${tab.pagePath}`))

/** Paths ("/" first, no query) of the pages that a guest can't use. */
export const getNeedLoginPages = (): string[] => [...needLogin]

/** The server writes some paths without the "/" in front, which the framework would read as relative ones. */
export const fromRoot = (url: string) => url.replace(/^(?!\/|https?:|$)/i, '/')

/** Whether this build has the page of an address; a link to one that is missing isn't shown. */
export const hasPage = (url: string): boolean => paths.has(fromRoot(url).split('?')[0]!)

export const needsLogin = (path: string): boolean => needLogin.has(path)
export const isTabPage = (path: string): boolean => tabPages.has(path)

/** The title that a page shows in a bar of its own; nothing where the framework draws the bar. */
export function ownBarTitle(route: string): string | undefined {
  const { navigationStyle, navigationBarTitleText = '' } = pagesConfig.pages.find(page => page.path === route)?.style ?? {}
  if (navigationStyle !== 'custom') return undefined
  const key = /^%(.+)%$/.exec(navigationBarTitleText)?.[1]
  return key ? translate(key) : navigationBarTitleText
}

export const getDefaultHomePath = () => '/app/pages/index/index'

export const tabbarPaths = (design: TabbarDesign): string[] =>
  (design.items ?? []).map(item => fromRoot(item.url ?? '')).filter(Boolean)

/** Whether one of the site's bottom bars leads to a page. */
export const isInTabbar = (path: string): boolean =>
  isTabPage(path) || useSiteConfigStore().tabbarList.some(design => tabbarPaths(design).some(url => url.split('?')[0] === path))

/** Where "home" leads: the first tab of the one design that is the app's, without its query. */
export function getHomePath(): string {
  const designs = useSiteConfigStore().tabbarList
  const ofApp = designs.filter(design => design.info?.type === 'app')
  const design = ofApp.length === 1 ? ofApp[0] : designs.length === 1 ? designs[0] : undefined
  return (design && tabbarPaths(design)[0]?.split('?')[0]) || getDefaultHomePath()
}
