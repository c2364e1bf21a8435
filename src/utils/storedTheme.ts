import { readJson } from './json'

/** Colours by style variable ("--primary-color"). */
export type ThemeColors = Record<string, string>

const KEY = 'current_theme_color'

/** The theme that was applied last, also in an earlier run. */
export const readCurrentTheme = (): ThemeColors | null => usableTheme(readJson(uni.getStorageSync(KEY), null))

export const keepCurrentTheme = (theme: ThemeColors) => uni.setStorageSync(KEY, JSON.stringify(theme))

export function usableTheme(theme: unknown): ThemeColors | null {
  if (typeof theme !== 'object' || theme === null || Array.isArray(theme)) return null
  const colors = Object.values(theme)
  return colors.length && colors.every(color => typeof color === 'string') ? (theme as ThemeColors) : null
}
