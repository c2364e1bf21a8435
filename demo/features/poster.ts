/*
 * Draws a share poster as an SVG and answers with what `keepUpload` gives for it. The requested
 * type picks a function that one of the modules has put into `modules`, and its result supplies
 * the texts, picture, price and link. When param names a known member, the text at the top names
 * them and the link in the QR code carries their id.
 */
import { renderSVG } from 'uqr'
import { members, ok, query, type Api } from '../kit'
import { modules, type Module, type Poster } from '../modules'
import { drawing, keepUpload } from '../pictures'

interface Asked { type?: string, param?: Record<string, string> }

const INK = '#26323F'
const QUIET = '#56616D'

/** For poster types that no module knows. */
const usual: Poster = { title: '蓝榆舍，陪它好好长大', note: '新鲜口粮与贴心用品', drawing: 'banners/new-season.svg', url: '/app/pages/index/index', from: 'poster' }

/**
 * Only the first svg tag, the root, gets the position and size. It must not have these attributes
 * already, since XML forbids the same one twice.
 */
const place = (svg: string, x: number, y: number, width: number, height: number) =>
  svg.replace('<svg ', `<svg x="${x}" y="${y}" width="${width}" height="${height}" `)

const safe = (text: string) => text.replace(/[<>&"]/g, '')

export default function poster(api: Api) {
  api.get('poster', (call) => {
    const { type = '', param = {} } = query<Asked>(call)
    // Where two modules have the same poster type, the later one wins.
    const posters = Object.assign({}, ...Object.values(modules).map(module => module.posters)) as NonNullable<Module['posters']>
    const { title, note, drawing: name, price, url, from } = posters[type]?.(param, call) ?? usual
    const member = members(call).find(({ member_id }) => member_id === Number(param.member_id))
    // A url that starts with a slash takes the host of the request, because a QR code needs an
    // absolute address.
    const link = new URL(url, call.req.url)
    if (member) {
      link.searchParams.set('mid', String(member.member_id))
      if (from) link.searchParams.set('from', from)
    }
    // Goods pictures fill the square. Others are 286 high and sit in its middle: 120 + (670 - 286)
    // / 2 = 312.
    const head = name.startsWith('goods/')
      ? place(drawing(name), 40, 120, 670, 670)
      : `<rect x="40" y="120" width="670" height="670" rx="24" fill="#F4F7FA"/>${place(drawing(name), 40, 312, 670, 286)}`
    // The cuts keep the texts left of the QR code at x 540: 13 full-width characters of 34 and 17
    // of 26 both end at 40 + 442 = 482.
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 750 1080" font-family="'PingFang SC','Noto Sans CJK SC','Noto Sans SC','Microsoft YaHei',sans-serif" fill="${INK}">
      <rect width="750" height="1080" rx="32" fill="#fff"/>
      <text x="40" y="80" font-size="30" fill="${QUIET}">${safe(member ? `${member.nickname} 推荐给你` : '蓝榆舍 推荐给你')}</text>
      ${head}
      <text x="40" y="860" font-size="34" font-weight="600">${safe(title.slice(0, 13))}</text>
      <text x="40" y="908" font-size="26" fill="${QUIET}">${safe(note.slice(0, 17))}</text>
      ${price ? `<text x="40" y="990" font-size="56" font-weight="700" fill="#2F6DB5">¥${price}</text>` : ''}
      ${place(renderSVG(link.href, { border: 0 }), 540, 836, 170, 170)}
      <text x="625" y="1042" font-size="22" fill="${QUIET}" text-anchor="middle">扫码打开</text>
    </svg>`
    return ok(keepUpload(call, new File([svg], 'poster.svg', { type: 'image/svg+xml' })))
  })

  api.get('poster/shortlink', (call) => {
    const { page = '' } = query(call)
    // Takes the last part of the path; an empty page or one ending in a slash gives index.
    return ok(`#小程序://蓝榆舍/${page.split('/').at(-1) || 'index'}`)
  })
}
