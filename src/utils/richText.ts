import { FilterXSS, escapeAttrValue, friendlyAttrValue, parseAttr } from 'xss'
import { isShopFile, resolveImageUrl } from './address'
import { idleBreaks, loneBracket, readCharacters, wordless } from './plainText'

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

const webAddress = (value: string) => (/^https?:\/\//i.test(value) ? value : '')

/** A link may also lead to a page of the app. */
const linkAddress = (value: string) => (/^\/?(app|addon\/\w+)\/pages\//.test(value) ? value.replace(/^\/?/, '/') : webAddress(value))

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
  stripIgnoreTagBody: wordless,
}

const filter = new FilterXSS({
  ...strict,
  whiteList,
  css: { whiteList: Object.fromEntries(styles.map(name => [name, true])) },
  escapeHtml,

  safeAttrValue(tag, name, value, css) {
    if (name === 'href') return escapeAttrValue(linkAddress(plain(value)))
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

const lostPicture = /<img\b(?![^>]*\ssrc=")[^>]*>/g

/** What a member has written, as HTML or as plain text with its line breaks: without links, and without a say in its look. */
export const cleanMemberText = (text: string | null | undefined): string =>
  fitWidth(memberFilter.process((text ?? '').replace(loneBracket, '&lt;')).replace(lostPicture, ''), 'max-height:100vh;').replace(idleBreaks, '$1').replace(/\r?\n/g, '<br>')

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
