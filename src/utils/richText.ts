import { FilterXSS, escapeAttrValue, friendlyAttrValue, parseAttr } from 'xss'
import { isShopFile, resolveImageUrl } from './address'

const texts = 'p div span br hr b strong i em u s del ins mark small big sub sup font center blockquote pre code h1 h2 h3 h4 h5 h6 ul li dl dt dd section article header footer caption thead tbody tfoot colgroup'
const whiteList: Record<string, string[]> = {
  ...Object.fromEntries(texts.split(' ').map(tag => [tag, ['style']])),
  ol: ['style', 'start', 'type'],
  a: ['href', 'style'],
  img: ['src', 'alt', 'width', 'height', 'style'],
  table: ['style', 'width'],
  col: ['style', 'span', 'width'],
  tr: ['style'],
  th: ['style', 'colspan', 'rowspan', 'width'],
  td: ['style', 'colspan', 'rowspan', 'width'],
}

/** What a text may decide about its look. Positions stay out: nothing in it may cover the page. */
const styles = `color background background-color font font-size font-weight font-style line-height letter-spacing
  text-align text-decoration text-indent text-transform vertical-align white-space word-break
  margin margin-top margin-right margin-bottom margin-left padding padding-top padding-right padding-bottom padding-left
  border border-top border-right border-bottom border-left border-color border-width border-style border-radius border-collapse border-spacing
  display float clear width height max-width min-height list-style list-style-type table-layout box-sizing opacity`.trim().split(/\s+/)

/** The rich-text control reads only a few of the names that editors write. */
const characters: Record<string, string> = {
  mdash: '—', ndash: '–', middot: '·', bull: '•', times: '×', divide: '÷', deg: '°', plusmn: '±', copy: '©', reg: '®', trade: '™',
  lsquo: '‘', rsquo: '’', laquo: '«', raquo: '»', permil: '‰', ensp: '\u2002', emsp: '\u2003', thinsp: '\u2009', cent: '¢', pound: '£', euro: '€',
}

const readCharacters = (text: string) => text
  .replace(/&([a-z]+);/gi, (whole, name: string) => characters[name] ?? whole)
  .replace(/&#(x[\da-f]+|\d+);/gi, (whole, code: string) => {
    const point = Number(code.toLowerCase().startsWith('x') ? `0${code}` : code)
    return point >= 160 && point <= 0x10FFFF ? String.fromCodePoint(point) : whole
  })

const webAddress = (value: string) => (/^https?:\/\//i.test(value) ? value : '')

/** A picture may also lie on the shop's own host. */
const pictureAddress = (value: string) => {
  const address = resolveImageUrl(value.replace(/^\/\//, 'https://'))
  return /^\/(?!\/)/.test(address) ? address : webAddress(address)
}

/** An attribute's text as the server meant it. */
const plain = (value: string) => friendlyAttrValue(value).replace(/&amp;/g, '&').trim()

const escapeHtml = (text: string) => readCharacters(text).replace(/</g, '&lt;').replace(/>/g, '&gt;')

const strict = {
  stripIgnoreTag: true,
  stripIgnoreTagBody: ['script', 'style', 'iframe', 'object', 'noscript', 'template', 'svg', 'math', 'title', 'textarea'],
}

const filter = new FilterXSS({
  ...strict,
  whiteList,
  css: { whiteList: Object.fromEntries(styles.map(name => [name, true])) },
  escapeHtml,

  safeAttrValue(tag, name, value, css) {
    if (name === 'href') return escapeAttrValue(webAddress(plain(value)))
    if (name === 'src') return escapeAttrValue(pictureAddress(plain(value)))
    if (name !== 'style') return escapeAttrValue(plain(value))
    const style = css.process(plain(value)).replace(/[^;]*(url|expression)\s*\([^;]*;?/gi, '')
    // A fixed width is made for a desk's screen; only pictures and table cells keep theirs, within the text.
    return escapeAttrValue(['img', 'td', 'th', 'col'].includes(tag) ? style : style.replace(/(^|;\s*)(max-)?width:[^;]*;?\s*/gi, '$1'))
  },
})

/** For texts of members: what structures them, and pictures from the shop's file host, none with a size or a look of its own. */
const memberFilter = new FilterXSS({
  ...strict,
  whiteList: Object.fromEntries(Object.keys(whiteList).filter(tag => tag !== 'a').map(tag => [tag, tag === 'img' ? ['src', 'alt'] : []])),
  escapeHtml,
  safeAttrValue(_, name, value) {
    const text = plain(value)
    if (name === 'src') return escapeAttrValue(isShopFile(text) ? pictureAddress(text) : '')
    return escapeAttrValue(text)
  },
})
const textFilter = new FilterXSS({ ...strict, whiteList: {}, escapeHtml: text => text })

/** "体重<5kg": a "<" that begins no tag. */
const loneBracket = /<(?!!--|\/?[a-z][a-z\d]*(?:[\s/][^<>]*)?>)/gi
const blocks = 'p|div|h[1-6]|[uo]l|li|d[ltd]|table|t[rdh]|blockquote|section|article|header|footer|pre|hr|br'
/** Between blocks a line break is none. */
const idleBreaks = new RegExp(`(</?(?:${blocks})\\b[^>]*>)\\s*\\n\\s*|\\s*\\n\\s*(?=</?(?:${blocks})\\b)`, 'gi')

const lostPicture = /<img\b(?![^>]*\ssrc=")[^>]*>/g

/** What a member has written, as HTML or as plain text with its line breaks: without links, and without a say in its look. */
export const cleanMemberText = (text: string | null | undefined): string =>
  fitWidth(memberFilter.process((text ?? '').replace(loneBracket, '&lt;')).replace(lostPicture, ''), 'max-height:100vh;').replace(idleBreaks, '$1').replace(/\r?\n/g, '<br>')

/** The words of a text without its markup. */
export function plainText(html: string | null | undefined): string {
  const lines = (html ?? '').replace(loneBracket, '&lt;').replace(idleBreaks, '$1').replace(/<(br|\/p|\/div|\/li|\/h\d)\b[^>]*>/gi, '\n')
  return readCharacters(textFilter.process(lines)).replace(/&nbsp;/g, ' ').replace(/&lt;/g, '<').replace(/&gt;/g, '>').replace(/&quot;/g, '"').replace(/&amp;/g, '&').trim()
}

/** The first characters of a longer text with "..." behind, never half of one; the whole text where it has no more. */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const whole = new RegExp(`^[^]{1,${length}}(?![\\uDC00-\\uDFFF\\u200D\\uFE0F\\u20E3]|\\uD83C[\\uDFFB-\\uDFFF])`).exec(text)?.[0] ?? ''
  return `${whole.replace(/\u200D$/, '')}...`
}

/** Server HTML as the rich-text control may show it: known tags, http(s) addresses, and nothing wider than the text. */
export const cleanHtml = (html: string | null | undefined): string => fitWidth(filter.process(html ?? ''))

/** `more` is for its pictures: one that a shop has drawn may be longer than the screen, a member's may not. */
function fitWidth(html: string, more = ''): string {
  return html.replace(/<(img|table)\b([^>]*?)\s*\/?>/g, (_, tag: string, attributes: string) => {
    const limit = tag === 'img' ? `max-width:100%;${more}height:auto;vertical-align:top` : 'width:100%;table-layout:fixed'
    let style = ''
    const rest = parseAttr(attributes, (name, value) => {
      if (name === 'style') style = value.replace(/;?\s*$/, ';')
      return name === 'style' ? '' : `${name}="${value}"`
    })
    // Without a text a screen reader would spell the picture's address.
    const text = tag === 'img' && !/(^|\s)alt=/.test(rest) ? ' alt=""' : ''
    return `<${tag} ${rest.trim()}${text} style="${style}${limit}">`.replace(/\s{2,}/g, ' ')
  })
}
