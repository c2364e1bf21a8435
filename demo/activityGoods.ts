import type { Goods } from './data/goods'
import { strangers } from './data/pintuan'
import { formOf } from './forms'
import { members, moment, picture, query, type Call } from './kit'

const dark = { bgColor: '#26323F', opacity: 6, textColor: '#FFFFFF' }

/** What floats over the picture of an activity's page: its entries, and at the side those in `side`. */
export const overPicture = (entries: string[], side: string[]) => ({
  menu: { ...dark, content: entries, numTextColor: '#FFFFFF', rounded: 20 },
  sideMenu: { ...dark, content: side, rounded: 12 },
  barrage: { ...dark, isShow: true, num: 10, rounded: 20 },
  music: { ...dark, isShow: true, rounded: 20 },
  specialEffects: { isShow: true, num: 1 },
})

/** How goods of an activity get to their buyer, and back. */
export function termsOf(goods: Goods) {
  const virtual = goods.kind === 'virtual'
  return {
    form_id: formOf(goods), goods_type: goods.kind, virtual_receive_type: virtual ? 'verify' : '',
    refund_type_name: virtual ? '未核销随时退' : '七天无理由退款', expire_desc: virtual ? '购买后90天内有效' : '',
  }
}

/** Group buying and bargains keep rows of their own for a goods and for its SKUs: these have other ids than in the shop. */
export const rowOf = (id: number) => 70_000 + id
export const idOfRow = (row: unknown) => Number(row) - 70_000

export const introOf = ({ subTitle, gallery }: Goods) => `<p>${subTitle}。</p>${gallery.slice(0, 2).map(name => `<p><img src="${picture(name)}"></p>`).join('')}`

export const specsOf = ({ specs }: Goods) => Object.entries(specs).map(([spec_name, values]) => ({ spec_name, spec_values: values.join() }))

/** Of the pictures at the head of an activity's page: high enough that the buyers who rise there cover no words. */
export const stageSize = { width: 1250, height: 1140 }

/** Picture, music and effect of a page about group buying or a bargain. */
export const stageOf = (bg_effect_child_type: string) => ({
  banner: picture('stage/group-buying.svg'), banner_size: stageSize, bg_music_url: 'upload/sounds/rain.mp3', bg_effect_child_type, video: '',
})

/** The goods of group buying or a bargain, without its prices. */
export function goodsRecord(goods: Goods) {
  const cover = picture(goods.picture)
  return {
    id: rowOf(goods.id), poster_id: 1, title: goods.name, sub_title: goods.subTitle, desc: introOf(goods), unit: goods.unit, spec_list: specsOf(goods),
    cover, cover_thumb_small: cover, cover_thumb_mid: cover, cover_thumb_big: cover, image_thumb_big: goods.gallery.map(picture), image_size: { width: 750, height: 750 },
    video: goods.video ? picture(goods.video) : '',
  }
}

/** Who bought last, the newest first; with `is_unique` everybody once. */
export function buyers(call: Call) {
  const { limit, is_unique } = query(call)
  const people = [...members(call), ...strangers]
  const all = Number(is_unique) ? people : [...people, ...people]
  return all.slice(0, Number(limit) || 10).map(({ member_id, nickname, headimg }, place) => ({ member_id, create_time: moment(-(place * place + 1) / 90), member: { nickname, headimg } }))
}
