export interface GoodsLabel {
  label_name: string
  /** "icon": a picture; "diy": a text in colours of its own. */
  style_type?: string
  icon?: string
  color_json?: { text_color?: string; border_color?: string; bg_color?: string } | null
}

/** The colours that the shop has chosen for a label, as style text; empty where it chose none. */
export function baseTagStyle({ color_json }: Pick<GoodsLabel, 'color_json'>): string {
  const { text_color, border_color, bg_color } = color_json ?? {}
  return [
    text_color && `color:${text_color};`,
    border_color && `border-color: ${border_color};`,
    bg_color && `background-color: ${bg_color};`,
  ].filter(Boolean).join('')
}
