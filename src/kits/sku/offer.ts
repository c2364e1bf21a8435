/** A SKU as the sheet needs it. Every shop and activity reads its own record into this form. */
export interface SkuOption {
  id: number | string
  /** Its values, one for each row of specs, joined by ","; empty for a goods of one form. */
  spec: string
  image?: string
  /** What one piece costs in the purchase at hand. */
  price: number | string
  oldPrice?: number | string
  stock: number
  /** false: takes no part in this sale. */
  onSale?: boolean
  /** Pieces of one purchase; 1 and the stock where nothing else is said. */
  min?: number
  max?: number
  /** Limits to read before choosing how many, such as "每人限购5袋". */
  notes?: string[]
  /** Why no fewer and no more than this can be taken, told when somebody tries. */
  limitText?: (end: 'min' | 'max', num: number) => string
}

export interface SpecRow {
  spec_name: string
  /** Joined by ",". */
  spec_values: string
}

/** A goods with its SKUs, ready to be chosen from. */
export interface SkuOffer {
  /** Where the server names none, they are what its SKUs have. */
  specs: SpecRow[]
  skus: SkuOption[]
  /** The SKU to begin with: the one that the page shows. */
  first: number | string
  /** Stands in for a SKU without a picture of its own. */
  cover?: string
  unit?: string
  /** What the buyer has to fill in, such as a name to engrave; the order asks for the same. */
  form_id?: number | string
  /** What is told to who wants more than the limits allow, where that has words of its own: the key of a text. */
  overLimit?: string
  /** Lists the values that SKUs have before those that none has. */
  usedFirst?: boolean
}

/** What was chosen when the member confirms. */
export interface SkuOrder {
  sku: SkuOption
  num: number
}

export const canBuy = (sku?: SkuOption) => !!sku && sku.onSale !== false && sku.stock > 0
export const valuesOf = (text?: string) => (text ? text.split(',') : [])
