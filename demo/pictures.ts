import { worldState, type Api, type Call } from './kit'
import { fileAnswer, mediaAt } from './media'

/** The drawings, by folder and name: "goods/bowl.svg". */
const drawings = Object.fromEntries(
  Object.entries(import.meta.glob<string>('./pictures/*/*.svg', { eager: true, query: '?raw', import: 'default' }))
    .map(([path, svg]) => [path.slice('./pictures/'.length), svg]),
)

/** Pictures that the app names itself and that have no drawing: the nearest one. The first match holds. */
const nearest: [RegExp, string][] = [
  [/dtai\/hongbao/, 'rain/red-packet.svg'],
  [/dtai\/lihe/, 'rain/gift-box.svg'],
  [/dtai\/yuangbao/, 'rain/gold-ingot.svg'],
  [/dtai\/huaban/, 'rain/petals.svg'],
  [/dtai\/kmd/, 'rain/sky-lantern.svg'],
  [/dtai\/aixin/, 'rain/heart.svg'],
  [/friendpay_money/, 'banners/friend-pay.svg'],
  [/invite_friends_share/, 'pay/open-outside.svg'],
  [/version_update_bg/, 'site/new-version.svg'],
  [/contact_service/, 'empty/messages.svg'],
  [/newcomer/, 'slim/flash-sale.svg'],
  [/headimg|head\.png|avatar|default_follow|store_default/, 'people/member-1.svg'],
  [/empty|default_comment|fail/, 'empty/search.svg'],
  [/site\/close/, 'empty/network.svg'],
  [/redemption_card/, 'card/gift-leaf.svg'],
  [/giftcard|value_card/, 'card/gift-coral.svg'],
  [/vip|member_card|level|balance_bg/i, 'card/member-night.svg'],
  [/discount_banner/, 'tall/flash-sale.svg'],
  [/seckill|discount/, 'banners/flash-sale.svg'],
  [/invitation_direct\/landing/, 'scenes/picnic.svg'],
  [/invitation_direct/, 'tall/group-buying.svg'],
  [/pintuan|friend_help|invit/, 'banners/group-buying.svg'],
  [/sow_community|activity/, 'scenes/picnic.svg'],
  [/pet_ai/, 'banners/ai-assistant.svg'],
  [/shop_fenxiao\/task\.png/, 'rain/gift-box.svg'],
  [/shop_fenxiao\/(task|sale)/, 'tall/membership.svg'],
  [/bg|banner|head/, 'banners/new-season.svg'],
  [/shop_default|goods/, 'goods/bowl.svg'],
]

/** The text of a drawing, to be put into another one. */
export const drawing = (name: string) => drawings[name] ?? ''

/** "tall/flash-sale.svg": a banner with room around it for the bar of a page and for tabs; "stage/flash-sale.svg": for the buyers that rise over an activity's page, too. */
for (const [name, svg] of Object.entries(drawings)) {
  if (!name.startsWith('banners/')) continue
  for (const [kind, top, height] of [['tall', -300, 817], ['stage', -440, 1140]] as const) {
    drawings[name.replace('banners', kind)] = svg.replace('viewBox="0 0 750 320"', `viewBox="-160 ${top} 1250 ${height}"`).replace('M0 0h750v320H0', `M-160 ${top}h1250v${height}H-160`)
  }
}

/** "tall/cat-grey.svg": a pet as a phone held upright takes it. */
for (const [name, svg] of Object.entries(drawings)) {
  if (name.startsWith('pets/')) drawings[name.replace('pets', 'tall')] = svg.replace('viewBox="0 0 400 400"', 'viewBox="0 -70 400 540"').replace('M0 0h400v400H0', 'M0-70h400v540H0')
}

const uploads = worldState(() => [] as Blob[])

/** Keeps a file that the member sent and gives its address. */
export const keepUpload = (call: Call, file: File) =>
  `upload/mine/${uploads(call).push(file)}.${file.name.split('.').at(-1)}`

/** Plays the static-file host. Pages share these addresses, so only paths that end like a file are answered. */
export function pictures(demo: Api) {
  demo.get('/:root{upload|static|addon}/*', (call, next) => {
    const path = call.req.path.slice(1)
    const upload = uploads(call)[Number(/^upload\/mine\/(\d+)/.exec(path)?.[1]) - 1]
    const file = upload ?? mediaAt(path)
    if (file) return fileAnswer(call, file)
    if (!/\.(svg|png|jpe?g|gif|webp)$/i.test(path)) return next()
    const name = nearest.find(([words]) => words.test(path))?.[1] ?? 'goods/ball.svg'
    return new Response(drawings[path.replace(/^upload\//, '')] ?? drawings[name]!, { headers: { 'content-type': 'image/svg+xml' } })
  })
}
