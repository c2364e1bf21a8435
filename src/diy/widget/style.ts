import { resolveImageUrl } from '@/utils/address'

/** Lengths of a page design are design units of 2rpx each. */
export const length = (units: number | string | undefined) => (Number(units) ? `${Number(units) * 2}rpx` : undefined)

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
}

/** Two colours make a gradient, one a plain ground, none leaves the element as it is. */
export const fill = (start?: string, end?: string, angle = 'to right', type = 'linear') =>
  start && end
    ? { background: type === 'radial' ? `radial-gradient(${start}, ${end})` : `linear-gradient(${angle}, ${start}, ${end})` }
    : { background: start || end || undefined }

export const fillOf = (settings: FillSettings = {}) =>
  fill(settings.startBgColor || settings.bgColor, settings.startBgColor ? settings.endBgColor : undefined, 'to right', settings.gradientType)

export const rounded = (top?: number | string, bottom = top) => ({
  borderTopLeftRadius: length(top),
  borderTopRightRadius: length(top),
  borderBottomLeftRadius: length(bottom),
  borderBottomRightRadius: length(bottom),
})

export const boxStyle = (box: BoxSettings = {}) => ({
  ...fill(box.componentStartBgColor, box.componentEndBgColor, box.componentGradientAngle || undefined),
  ...(box.componentBgUrl && {
    backgroundImage: `url('${resolveImageUrl(box.componentBgUrl)}')`,
    backgroundSize: 'cover',
    backgroundRepeat: 'no-repeat',
  }),
  ...rounded(box.topRounded, box.bottomRounded ?? 0),
})

export const textStyle = (text: TextSettings = {}) => ({
  color: text.textColor || text.color || undefined,
  fontSize: length(text.fontSize),
  fontWeight: text.fontWeight === 'bold' ? 'bold' : text.fontWeight === 'normal' ? 'normal' : undefined,
  fontStyle: text.fontStyle || undefined,
})
