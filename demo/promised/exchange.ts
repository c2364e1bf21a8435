/*
 * Lists the fields answered for exchange goods, taking the label fields from goods.ts.
 */
import type { PromisedTable } from '../plain'
import { label } from './goods'

/**
 * Has no outer braces, so it fits inside data or ahead of the detail fields.
 */
const row = `
  id names sub_title goods_cover_thumb_mid goods_brand { brand_name color_json } goods_label { ${label} }
  total_exchange_num point price`

export default {
  'shop/exchange': `data { ${row} }`,
  'shop/exchange/components': row,
  'shop/exchange/*': `
    ${row} goods_image goods_desc unit limit_num member_limit_num member_exchange_num
    sku_list { sku_id sku_spec_format sku_image point price stock }`,
} satisfies PromisedTable
