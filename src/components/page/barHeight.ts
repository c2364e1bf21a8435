import { useSystemStore } from '@/stores/system'
import { rpxToPx } from '@/platform/system'

const TITLE_BAR = 44
const GAP = 8

/** The length in rpx that shows as this many px on this screen. */
export function pxToRpx(px: number): number {
  // The framework rounds down to whole px: a long stretch keeps the ratio exact enough.
  const stretch = 75000
  return Math.round(((px * stretch) / rpxToPx(stretch)) * 100) / 100
}

/** Height in px of the title bar that pages draw themselves, status bar included. */
export const getNavBarHeight = (): number => (Number(useSystemStore().systemInfo?.statusBarHeight) || 0) + TITLE_BAR + GAP

export const getNavBarHeightRpx = (): number => pxToRpx(getNavBarHeight())

export const getNavBarHeightPx = (): string => `${getNavBarHeight()}px`
