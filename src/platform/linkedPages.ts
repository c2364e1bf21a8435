/** A value of the link, by any of the names that it may have there. */
type Take = (...names: string[]) => string

/** Pages that people open cold, by a friend's link, with their first request, word for word as the app sends it. */
export const linkedPages: Record<string, ((take: Take) => string) | undefined> = {
  'app/pages/index/index': () => 'diy/diy?id=&name=DIY_INDEX',
  'app/pages/friendspay/money': take => `pay/friendspay/info/${take('type')}/${take('id')}?`,
  'addon/shop/pages/goods/detail': take => `shop/goods/detail?goods_id=${take('goods_id')}&sku_id=${take('sku_id')}&type=${take('type')}`,
  'addon/seckill/pages/goods/detail': take => `seckill/goods/detail?time_id=${take('time_id')}&sku_id=${take('sku_id')}&seckill_id=${take('seckill_id')}`,
  'addon/pintuan/pages/goods/detail': take => `pintuan/detail?pintuan_id=${take('pintuan_id', 'ptid')}&group_id=${take('group_id', 'gid')}`,
  'addon/friend_help/pages/goods/detail': take => `friend_help/detail?friend_help_id=${take('friend_help_id', 'fhid')}&launch_id=${take('launch_id', 'lid')}`,
  'addon/sow_community/pages/image/detail': take => `sow_community/content/${take('content_id')}?`,
  'addon/sow_community/pages/video/detail': take => `sow_community/content?page=1&limit=10&content_type=2&start_id=${take('content_id')}`,
  'addon/shop_giftcard/pages/receive_info': take => `shop_giftcard/card/give/${take('give_id')}?`,
  'addon/invitation_direct/pages/invitation/detail': take => `invitation_direct/rules/init/${take('rules_id')}?`,
}

interface GoodsAnswer {
  goods?: { goods_image?: string, image_thumb_big?: string[] }
  goods_image_thumb_big?: string[]
  diy_detail_info?: { value?: string }
}

/** The main picture of a goods, where the page has it at its top and as high as wide. A shop's design may have a banner there, or another height. */
export function goodsPicture(answer: GoodsAnswer & { pintuan_info?: GoodsAnswer, friend_help_info?: GoodsAnswer }) {
  const { goods, goods_image_thumb_big: pictures, diy_detail_info: design } = answer.pintuan_info ?? answer.friend_help_info ?? answer
  if (/ActivityGoods|height_adaptive/.test(design?.value ?? '')) return
  return pictures?.[0] ?? goods?.image_thumb_big?.[0] ?? goods?.goods_image?.split(',')[0]
}
