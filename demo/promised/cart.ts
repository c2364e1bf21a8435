import type { PromisedTable } from '../plain'

export default {
  'shop/cart': 'id goods_id sku_id num goods { status delete_time } goodsSku { stock show_price }',
} satisfies PromisedTable
