import type { Call } from './kit'

type Settings = Record<string, unknown>

/** A widget of a designed page, with its settings. */
export type Item = Settings & { componentName: string }
/** Widgets that depend on the member, or on what other modules brought. */
export type LateItems = (call: Call) => Item[]

export interface Design {
  title: string
  items: (Item | LateItems)[]
  global?: Settings
  share?: { title: string, desc: string, url: string }
}

/** A way to a page. It shows once the app has the page. */
export interface Entry {
  title: string
  url: string
  /** Name of a picture in `pictures/nav` for the home page, in `pictures/line` for the member centre. */
  drawing: string
  /** The lowest stands first. */
  place: number
}

export interface Poster {
  title: string
  note: string
  /** "goods/bowl.svg": a square picture of a goods, or a banner. */
  drawing: string
  price?: string
  /** What its code opens, for an invited member under this `from`. */
  url: string
  from?: string
}

/** What a module brings to the places that all of them share. */
export interface Module {
  /** Main colour and its tint. Without any it takes those of the app; null: the site has no theme for it. */
  colors?: [string, string] | null
  /** Pages of the page builder, by name. */
  designs?: Record<string, Design>
  /** Widgets for the page of another module, below the widget named there. */
  additions?: { page: string, below: string, items: LateItems }[]
  home?: Entry[]
  memberCentre?: Entry[]
  /** By poster type; `param` is what the app sends along. */
  posters?: Record<string, (param: Record<string, string | undefined>, call: Call) => Poster>
}

/** The site's modules. A feature adds its own: `modules.seckill = { colors: ['#C4382B', '#FCEEEC'], … }`. */
export const modules: Record<string, Module> = {}
