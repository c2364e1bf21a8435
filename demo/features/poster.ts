import { renderSVG } from 'uqr'
import { allGoods } from '../data/goods'
import { members, ok, query, type Api } from '../kit'
import { drawing, keepUpload } from '../pictures'

interface Asked { type?: string, param?: { sku_id?: string, member_id?: string } }

const INK = '#26323F'
const QUIET = '#56616D'

/** What a poster that isn't about a goods says, by its type; the first that fits. */
const themes: [RegExp, string, string, string][] = [
  [/card|gift/, '送你一份心意', '打开看看里面是什么', 'banners/membership.svg'],
  [/pintuan/, '一起拼，更便宜', '还差你一个', 'banners/group-buying.svg'],
  [/help|invit/, '帮我点一下', '帮好友省钱，自己也有礼', 'banners/group-buying.svg'],
  [/./, '蓝榆舍，陪它好好长大', '新鲜口粮与贴心用品', 'banners/new-season.svg'],
]

const place = (svg: string, x: number, y: number, width: number, height: number) =>
  svg.replace('<svg ', `<svg x="${x}" y="${y}" width="${width}" height="${height}" `)

const safe = (text: string) => text.replace(/[<>&"]/g, '')

export default function poster(api: Api) {
  api.get('poster', (call) => {
    const { type = '', param = {} } = query<Asked>(call)
    const { origin } = new URL(call.req.url)
    const sku = Number(param.sku_id)
    const goods = allGoods.find(({ skus }) => skus.some(({ id }) => id === sku))
    const member = members(call).find(({ member_id }) => member_id === Number(param.member_id))
    const link = `${origin}${goods ? `/addon/shop/pages/goods/detail?sku_id=${sku}` : '/app/pages/index/index?type=poster'}${member ? `&mid=${member.member_id}&from=goods` : ''}`

    const [, title, subTitle, banner] = themes.find(([words]) => words.test(type))!
    const price = goods?.skus.find(({ id }) => id === sku)?.price.toFixed(2)
    const head = goods
      ? place(drawing(goods.picture), 40, 120, 670, 670)
      : `<rect x="40" y="120" width="670" height="670" rx="24" fill="#F4F7FA"/>${place(drawing(banner), 40, 312, 670, 286)}`
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 750 1080" font-family="'PingFang SC','Noto Sans CJK SC','Noto Sans SC','Microsoft YaHei',sans-serif" fill="${INK}">
      <rect width="750" height="1080" rx="32" fill="#fff"/>
      <text x="40" y="80" font-size="30" fill="${QUIET}">${safe(member ? `${member.nickname} 推荐给你` : '蓝榆舍 推荐给你')}</text>
      ${head}
      <text x="40" y="860" font-size="34" font-weight="600">${safe((goods?.name ?? title).slice(0, 13))}</text>
      <text x="40" y="908" font-size="26" fill="${QUIET}">${safe((goods?.subTitle ?? subTitle).slice(0, 17))}</text>
      ${price ? `<text x="40" y="990" font-size="56" font-weight="700" fill="#2F6DB5">¥${price}</text>` : ''}
      ${place(renderSVG(link, { border: 0 }), 540, 836, 170, 170)}
      <text x="625" y="1042" font-size="22" fill="${QUIET}" text-anchor="middle">扫码打开</text>
    </svg>`
    return ok(keepUpload(call, new File([svg], 'poster.svg', { type: 'image/svg+xml' })))
  })

  api.get('poster/shortlink', (call) => {
    const { page = '' } = query(call)
    return ok(`#小程序://蓝榆舍/${page.split('/').at(-1) || 'index'}`)
  })
}
