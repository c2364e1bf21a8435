/** Names of characters that follow each other, from the first one on. */
const named = (first: number, names: string) => names.split(' ').map((name, place): [string, string] => [name, String.fromCharCode(first + place)])

/** Characters that editors write by their names. */
const characters = new Map([
  ...named(160, `nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr
    deg plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest
    Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml
    ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig
    agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml
    eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml`.replace(/\s+/g, ' ')),
  ...named(945, 'alpha beta gamma delta epsilon zeta eta theta iota kappa lambda mu nu xi omicron pi rho sigmaf sigma tau upsilon phi chi psi omega'),
  ...Object.entries({
    amp: '&', lt: '<', gt: '>', quot: '"', apos: '\'', ensp: '\u2002', emsp: '\u2003', thinsp: '\u2009', zwnj: '\u200C', zwj: '\u200D',
    mdash: '—', ndash: '–', hellip: '…', bull: '•', lsquo: '‘', rsquo: '’', ldquo: '“', rdquo: '”',
    rarr: '→', larr: '←', uarr: '↑', darr: '↓', hearts: '♥', le: '≤', ge: '≥', ne: '≠', asymp: '≈', permil: '‰', radic: '√', trade: '™', euro: '€',
  }),
])

/** Once, as a browser does: "&amp;lt;" says "&lt;". */
const readCharacters = (text: string) => text.replace(/&(?:([a-z][a-z\d]*)|#(x[\da-f]+|\d+));/gi, (whole, name: string | undefined, code: string) => {
  if (name) return characters.get(name) ?? whole
  const point = Number(/^x/i.test(code) ? `0${code}` : code)
  return point >= 32 && point <= 0x10FFFF ? String.fromCodePoint(point) : ' '
})

/**
 * One piece of a text. Nothing in here goes back over what it has read: a stranger's text could hold us up for minutes.
 * Quotes hold a ">" only right behind a "=". What never ends with ">", as in "体重<5kg", is no tag but words.
 */
const PIECE = /<!--[^]*?(?:-->|$)|<[!?][a-z[][^<>]*>|<(\/?)([a-z][a-z\d:-]*)(?=[\s/>])((?:[^<>"'=]+|=\s*"[^"]*"|=\s*'[^']*'|["'=])*)(>?)|[^<]+|</giy
const ATTRIBUTE = /([^\s"'<>/=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g

/** What these hold is no text to read. */
const WORDLESS = /^(script|style|iframe|object|noscript|template|svg|math|title|textarea)$/
const BLOCK = /^(p|div|h[1-6]|[uo]l|li|d[ltd]|table|t[rdh]|blockquote|section|article|header|footer|pre|hr|br)$/

export interface Tag {
  name: string
  /** It ends an element. */
  ends: boolean
  attribute: (name: string) => string
}

/** Tells the words and the tags of an HTML text in their order. */
export function readHtml(html: string, onWords: (words: string) => void, onTag: (tag: Tag) => void) {
  let words = ''
  let afterBlock = false

  function tellWords(beforeBlock: boolean) {
    // Between blocks a line break is none.
    const start = words.length - words.trimStart().length
    const end = words.trimEnd().length
    const from = afterBlock && words.slice(0, start).includes('\n') ? start : 0
    const to = beforeBlock && words.slice(end).includes('\n') ? end : words.length
    if (from < to) onWords(readCharacters(words.slice(from, to)))
    words = ''
  }

  PIECE.lastIndex = 0
  for (let piece = PIECE.exec(html); piece; piece = PIECE.exec(html)) {
    const [text, slash, name = '', inside = '', isWhole] = piece
    if (!isWhole) {
      if (!/^<[!?]./.test(text)) words += text
      continue
    }
    const tag = name.toLowerCase()
    const isBlock = BLOCK.test(tag)
    tellWords(isBlock)
    afterBlock = isBlock
    onTag({ name: tag, ends: !!slash, attribute: wanted => attributeOf(inside, wanted) })
    if (!slash && WORDLESS.test(tag)) {
      const end = new RegExp(`</${tag}\\b`, 'gi')
      end.lastIndex = PIECE.lastIndex
      PIECE.lastIndex = end.exec(html)?.index ?? html.length
    }
  }
  tellWords(false)
}

/** The first one of that name counts. */
function attributeOf(inside: string, wanted: string): string {
  for (const [, name, ...values] of inside.matchAll(ATTRIBUTE)) {
    if (name!.toLowerCase() === wanted) return readCharacters(values.find(value => value !== undefined) ?? '').replace(/[\0-\x1F]/g, ' ').trim()
  }
  return ''
}
