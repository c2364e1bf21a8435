/** Goods that the checkout offers on top, at a price of their own for the first `limit` pieces. */
export const extras = [
  { id: 1, skuId: 1001, price: 8, limit: 2 },
  { id: 2, skuId: 2201, price: 19.9, limit: 1 },
  { id: 3, skuId: 1501, price: 12, limit: 0 },
  { id: 4, skuId: 1301, price: 15.9, limit: 3 },
  { id: 5, skuId: 801, price: 13.9, limit: 2 },
]
