/**
 * Holds the two-level category tree of the shop. Both levels draw on one range of ids: a child's
 * id is its parent's id followed by its place, so 23 is the third child of 2. Goods name a child
 * by this number, while coupons and promotions may name either level.
 */
export interface Category {
  id: number
  name: string
  picture: string
  children: { id: number, name: string, picture: string }[]
}

/**
 * Look categories up by id, not by name: 玩具 stands under both 1 and 2, as 14 and 23. The numbers
 * are typed, not computed, so moving a child doesn't renumber it.
 */
export const categories: Category[] = [
  {
    id: 1, name: '狗狗', picture: 'pets/dog-corgi.svg', children: [
      { id: 11, name: '狗粮', picture: 'goods/dog-food.svg' },
      { id: 12, name: '零食', picture: 'goods/dog-treats.svg' },
      { id: 13, name: '牵引', picture: 'goods/harness.svg' },
      { id: 14, name: '玩具', picture: 'goods/ball.svg' },
    ],
  },
  {
    id: 2, name: '猫咪', picture: 'pets/cat-orange.svg', children: [
      { id: 21, name: '猫粮罐头', picture: 'goods/cat-food.svg' },
      { id: 22, name: '猫砂', picture: 'goods/cat-litter.svg' },
      { id: 23, name: '玩具', picture: 'goods/feather-toy.svg' },
      { id: 24, name: '爬架抓柱', picture: 'goods/cat-tree.svg' },
    ],
  },
  {
    id: 3, name: '日常用品', picture: 'goods/bowl.svg', children: [
      { id: 31, name: '食具水具', picture: 'goods/fountain.svg' },
      { id: 32, name: '窝垫毯子', picture: 'goods/bed.svg' },
      { id: 33, name: '出行定位', picture: 'goods/carrier.svg' },
    ],
  },
  {
    id: 4, name: '洗护保健', picture: 'goods/shampoo.svg', children: [
      { id: 41, name: '洗浴梳理', picture: 'goods/brush.svg' },
      { id: 42, name: '营养补充', picture: 'goods/vitamins.svg' },
    ],
  },
  {
    id: 5, name: '到店服务', picture: 'goods/grooming.svg', children: [
      { id: 51, name: '洗护套餐', picture: 'goods/grooming.svg' },
    ],
  },
]
