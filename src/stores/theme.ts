import { useSiteConfigStore } from '@/stores/siteConfig'
import { readJson } from '@/utils/json'
import { keepCurrentTheme, readCurrentTheme, usableTheme } from '@/utils/storedTheme'

const LIST_KEY = 'theme_color_list'

/** Puts the colours of the page's module in force; core pages keep those of the module visited before. */
export function applyThemeColor(path = '/app') {
  const store = useSiteConfigStore()
  const [room, feature] = path.split('/').filter(Boolean)
  const addon = room === 'addon' && feature ? feature : 'app'
  store.addon = addon

  const current = readCurrentTheme()
  if (addon === 'app' && current) {
    // A module without colours of its own has cleared them; the core pages take theirs up again.
    store.themeColor ||= current
    return
  }
  const list = readJson<Record<string, unknown>>(uni.getStorageSync(LIST_KEY), {})
  const own = themeOf(list[addon])
  if (!own && !(addon in list) && current) {
    store.themeColor = ''
    return
  }
  const chosen = own ?? themeOf(list.app) ?? Object.values(list).map(themeOf).find(Boolean)
  if (!chosen) {
    store.themeColor = ''
    return
  }
  const theme = Object.fromEntries(Object.entries(chosen).map(([name, color]) => [name, plainColor(color)]))
  store.themeColor = theme
  keepCurrentTheme(theme)
}

const themeOf = (entry: unknown) => usableTheme((entry as { theme?: unknown } | null | undefined)?.theme)

function plainColor(color: string): string {
  const parts = /^rgba?\((\d+),\s*(\d+),\s*(\d+)(?:,\s*(\d*\.?\d+))?\)$/.exec(color)
  if (!parts) return color
  const [red, green, blue, alpha] = [Number(parts[1]), Number(parts[2]), Number(parts[3]), Number(parts[4] ?? 1)]
  return Math.max(red, green, blue) <= 255 && alpha <= 1 ? convertRgbaColor(red, green, blue, alpha) : color
}

/** #rrggbb, with two more digits when it is see-through: styles read both, dialogs the first. */
export function convertRgbaColor(red: number, green: number, blue: number, alpha = 1): string {
  const channels = alpha < 1 ? [red, green, blue, Math.round(alpha * 255)] : [red, green, blue]
  return '#' + channels.map(channel => channel.toString(16).padStart(2, '0')).join('')
}
