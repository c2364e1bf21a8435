import { pictureInStyle } from '@/utils/address'
import { groundFor, INK, inkOn, OWN } from '@/utils/ink'

/** Lengths of a page design are design units of 2rpx each. */
export const length = (units: number | string | null | undefined) => (units == null || units === '' || isNaN(Number(units)) ? undefined : `${Number(units) * 2}rpx`)

/** A colour of a design with its opacity, from 0 to 10. Without one, or when it isn't written as #RRGGBB, it stays as it is. */
export function withOpacity(color?: string, opacity?: number | string | null) {
  if (opacity == null || opacity === '' || !/^#[\da-f]{6}$/i.test(color ?? '')) return color || undefined
  const part = Math.min(1, Math.max(0, Number(opacity) / 10 || 0))
  return `${color}${Math.round(part * 255).toString(16).padStart(2, '0').toUpperCase()}`
}

export interface BoxSettings {
  componentStartBgColor?: string
  componentEndBgColor?: string
  componentGradientAngle?: string
  componentBgUrl?: string
  /** "top_fixed": it stays at the top. */
  position?: string
  topRounded?: number | string
  bottomRounded?: number | string
}

export interface TextSettings {
  /** Designs call it by either name. */
  textColor?: string
  color?: string
  fontSize?: number | string
  fontWeight?: string
  fontStyle?: string
}

export interface FillSettings {
  startBgColor?: string
  endBgColor?: string
  bgColor?: string
  gradientType?: string
  gradientAngle?: string
}

/** Two colours make a gradient, one a plain ground, none leaves the element as it is. */
export const fill = (start?: string, end?: string, angle = 'to right', type = 'linear') => ({
  background: start && end
    ? type === 'radial' ? `radial-gradient(${start}, ${end})` : `linear-gradient(${angle}, ${start}, ${end})`
    : start || end || undefined,
  ...inkOn(start, end),
})

export const fillOf = ({ startBgColor, endBgColor, bgColor, gradientAngle, gradientType }: FillSettings = {}) =>
  fill(startBgColor || bgColor, startBgColor || !bgColor ? endBgColor : undefined, gradientAngle || undefined, gradientType)

export const rounded = (top?: number | string, bottom = top) => ({
  borderTopLeftRadius: length(top),
  borderTopRightRadius: length(top),
  borderBottomLeftRadius: length(bottom),
  borderBottomRightRadius: length(bottom),
})

/** The box has a ground of a designer's choice. */
export const hasGround = (box: BoxSettings = {}) => !!(box.componentStartBgColor || box.componentEndBgColor || box.componentBgUrl)

/** Nobody knows how light a picture is: texts on it have the app's own colours. */
export const pictureGround = (url?: string) =>
  (url ? { backgroundImage: pictureInStyle(url), backgroundSize: 'cover', backgroundRepeat: 'no-repeat', ...OWN } : undefined)

export const boxStyle = (box: BoxSettings = {}) => ({
  ...fill(box.componentStartBgColor, box.componentEndBgColor, box.componentGradientAngle || undefined),
  ...pictureGround(box.componentBgUrl),
  // A colour below the picture tells more.
  ...inkOn(box.componentStartBgColor, box.componentEndBgColor),
  ...rounded(box.topRounded, box.bottomRounded ?? 0),
})

export const textStyle = (text: TextSettings = {}) => ({
  color: text.textColor || text.color || undefined,
  fontSize: length(text.fontSize || undefined),
  lineHeight: Number(text.fontSize) ? '1.4' : undefined,
  fontWeight: text.fontWeight === 'bold' ? 'bold' : text.fontWeight === 'normal' ? 'normal' : undefined,
  fontStyle: text.fontStyle || undefined,
})

/** A button as a designer wants it. Of its ground and the colour of its words, the one that wasn't chosen suits the other. */
export function buttonStyle(button: TextSettings & FillSettings & { rounded?: number | string } = {}) {
  const { background: chosen, ...inks }: Record<string, string | undefined> = fillOf(button)
  const { color, ...letters } = textStyle(button)
  const background = chosen ?? (color && groundFor(color))
  const ink = inks['--ink'] === 'initial' ? 'var(--primary-color, #2F6DB5)' : inks['--ink'] ?? 'var(--ink, var(--primary-color, #2F6DB5))'
  // Large letters need a higher one.
  const minHeight = length(Number(button.fontSize) * 1.4 + 8 || undefined)
  return { background, ...inks, ...letters, minHeight, color: color ?? (background && ink), borderRadius: length(button.rounded) }
}

/** The same for a small one. Its edge can't be seen, it makes room for the finger: there its corners are rounder than they look. */
export const smallButton = <Style extends { borderRadius?: string }>(style: Style = {} as Style, edge = 8) =>
  ({ ...style, borderRadius: style.borderRadius && `${parseFloat(style.borderRadius) + edge}rpx` })

/** Words over a picture, on a ground that it may shine through. On a faint one they keep their own colour: nobody knows the picture. */
export function veilStyle({ bgColor, opacity, textColor }: { bgColor?: string; opacity?: number | string; textColor?: string } = {}) {
  const background = withOpacity(bgColor, opacity)
  const ink = inkOn(background)['--ink']
  return { background, color: textColor || (ink === 'initial' ? INK : ink) }
}
