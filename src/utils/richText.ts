import { isShopFile, resolveImageUrl } from './address'
import { readHtml, type Tag } from './html'

type Look = Record<string, string>
interface Attributes { style?: Look; [name: string]: string | Look | undefined }

interface Element { name: string; attrs: Attributes; children: RichNode[] }
export type RichNode = { type: 'text'; text: string } | Element

/** What may stand in a text, each with what it may say beside its look. */
const allowed = new Map<string, string[]>([
  ...'p div span br hr b strong i em u s del ins mark small big sub sup font center blockquote pre code h1 h2 h3 h4 h5 h6 ul li dl dt dd section article header footer caption thead tbody tfoot colgroup tr'
    .split(' ').map((name): [string, string[]] => [name, []]),
  ['ol', ['start', 'type']],
  ['a', ['href']],
  ['img', ['src', 'alt', 'width', 'height']],
  ['table', ['width']],
  ['col', ['span', 'width']],
  ['th', ['colspan', 'rowspan', 'width']],
  ['td', ['colspan', 'rowspan', 'width']],
  ['video', ['src']],
  ['source', ['src']],
])

const EMPTY = /^(br|hr|img|col)$/
/** One of these ends the one before. */
const NEXT = /^(p|li|d[td]|t[rdh])$/
/** Whoever nests deeper wants to break what draws it. */
const DEEPEST = 60

/** What a text may decide about its look. Positions stay out: nothing in it may cover the page. */
const styles = `color background background-color font font-size font-weight font-style line-height letter-spacing
  text-align text-decoration text-indent text-transform vertical-align white-space word-break
  margin margin-top margin-right margin-bottom margin-left padding padding-top padding-right padding-bottom padding-left
  border border-top border-right border-bottom border-left border-color border-width border-style border-radius border-collapse border-spacing
  display float clear width height max-width min-height list-style list-style-type table-layout box-sizing opacity`.trim().split(/\s+/)

/** A fixed width is made for a desk's screen; only pictures and table cells keep theirs, within the text. */
const hasWidth = /^(img|t[dh]|col)$/

/** Nothing is calculated in a look but colours and lengths: an address would be asked for. */
const isSound = (value: string) => !!value && !value.replace(/(rgba?|hsla?|calc|linear-gradient)\(/gi, '').includes('(')

/** Looks that older editors give as attributes. */
const oldLooks = [['align', 'text-align'], ['valign', 'vertical-align'], ['bgcolor', 'background-color'], ['color', 'color']] as const

function lookOf({ name, attribute }: Tag): Look {
  const parts = attribute('style').split(';').map((part) => {
    const [style = '', ...value] = part.split(':')
    return [style.trim().toLowerCase(), value.join(':').trim()] as const
  })
  // A table says so of its own place.
  if (name !== 'table') parts.unshift(...oldLooks.map(([old, style]) => [style, attribute(old)] as const))
  return Object.fromEntries(parts.filter(([style, value]) => styles.includes(style) && isSound(value) && (style !== 'width' || hasWidth.test(name))))
}

const webAddress = (value: string) => (/^https?:\/\//i.test(value) ? value : '')

/** A link may also lead to a page of the app, or call somebody. */
function linkAddress(value: string) {
  if (/^\/?(app|addon\/\w+)\/pages\//.test(value)) return value.replace(/^\/?/, '/')
  return /^tel:[\d\s+-]+$/i.test(value) ? value.toLowerCase() : webAddress(value)
}

/** A picture may also lie on the shop's own host. */
const pictureAddress = (value: string) => {
  const address = resolveImageUrl(value.replace(/^\/\//, 'https://'))
  return /^\/(?!\/)/.test(address) ? address : webAddress(address)
}

/** What an element may say; nothing for one that mustn't be there. */
type Rule = (tag: Tag) => Attributes | undefined

const shopRule: Rule = (tag) => {
  const attrs: Attributes = { style: { ...lookOf(tag), ...(tag.name === 'table' && { 'width': '100%', 'table-layout': 'fixed' }) } }
  if (tag.name === 'table' && Number(tag.attribute('border'))) attrs.class = 'has-lines'
  for (const name of allowed.get(tag.name)!) {
    const text = tag.attribute(name)
    const value = name === 'href' ? linkAddress(text) : name === 'src' ? pictureAddress(text) : text
    if (value) attrs[name] = value
  }
  return attrs
}

/** What structures a text, and pictures from the shop's file host, none with a size or a look of its own. */
const memberRule: Rule = ({ name, attribute }) => {
  if (/^(a|video|source)$/.test(name)) return undefined
  if (name !== 'img') return {}
  const source = attribute('src')
  return { src: isShopFile(source) ? pictureAddress(source) : '', alt: attribute('alt'), style: { 'max-height': '100vh' } }
}

/**
 * The nodes that the rich-text control shows: known elements, http(s) addresses, and nothing wider than the text. It would
 * take HTML too, but reads quotes, backslashes and names in its own way, past any filter.
 */
function buildNodes(html: string, rule: Rule): RichNode[] {
  const nodes: RichNode[] = []
  const open: Element[] = [{ name: '', attrs: {}, children: nodes }]
  const last = () => open[open.length - 1]!

  let isShown = false
  /** A film stands between two texts, and what was open around it goes on behind it. Of several sources one will do. */
  function addFilm({ name, attrs: { src } }: Omit<Element, 'children'>) {
    if (name === 'video') isShown = false
    if (isShown || !src) return
    isShown = true
    nodes.push({ name: 'video', attrs: { src }, children: [] })
    for (let place = 1; place < open.length; place++) {
      open[place] = { ...open[place]!, children: [] }
      open[place - 1]!.children.push(open[place]!)
    }
  }

  // The control reads written characters once more.
  readHtml(html, words => last().children.push({ type: 'text', text: words.replace(/&/g, '&amp;') }), (tag) => {
    const { name, ends } = tag
    if (ends) {
      const place = open.map(element => element.name).lastIndexOf(name)
      if (place > 0) open.length = place
      return
    }
    const attrs = allowed.has(name) && open.length <= DEEPEST ? rule(tag) : undefined
    if (!attrs) return
    if (/^(video|source)$/.test(name)) return addFilm({ name, attrs })
    if (name === 'img') {
      if (!attrs.src) return
      // Without a text a screen reader would spell the picture's address.
      attrs.alt ??= ''
      attrs.style = { ...attrs.style, 'max-width': '100%', 'height': 'auto', 'vertical-align': 'top' }
    }
    if (NEXT.test(name) && last().name === name) open.pop()
    const element = { name, attrs, children: [] }
    last().children.push(element)
    if (!EMPTY.test(name)) open.push(element)
  })
  return nodes
}

/** Server HTML. */
export const shopNodes = (html: string | null | undefined) => buildNodes(html ?? '', shopRule)

/** The control shows no films: the texts between them, and the address of each. */
export function splitAtFilms(nodes: RichNode[]): (RichNode[] | string)[] {
  const parts: (RichNode[] | string)[] = []
  for (const node of nodes) {
    const last = parts[parts.length - 1]
    if ('name' in node && node.name === 'video') parts.push(String(node.attrs.src))
    else if (Array.isArray(last)) last.push(node)
    else parts.push([node])
  }
  return parts
}

/** What a member has written, as HTML or as plain text: without links, and without a say in its look. Its line breaks stay. */
export const memberNodes = (text: string | null | undefined) => buildNodes(text ?? '', memberRule)
