import type { ShopGoodsDetailData } from '../stores/goodsDetail'

/** What a designer sees in place of a real goods. */
export const sampleGoods: ShopGoodsDetailData = {
  sku_id: 0,
  sku_spec_format: '规格一,规格二',
  show_price: 100,
  market_price: 200,
  stock: 100,
  skuList: [],
  spec: [{ spec_name: '规格', spec_values: '规格一,规格二' }],
  goods: {
    goods_id: 0,
    goods_name: '商品名称',
    goods_image: ['static/resource/images/diy/shop_default.jpg'],
    goods_desc: '<p>商品的图文介绍</p>',
    attr_format: [{ attr_value_name: '产地', attr_child_value_name: '杭州' }],
    delivery_type_list: ['快递配送'],
    is_sent: true,
    service: [{ service_name: '七天无理由' }],
    sale_num: 10,
    unit: '件',
  },
}
