/** Names that editors write and the rich-text control doesn't read. */
const characters: Record<string, string> = {
  mdash: '—', ndash: '–', middot: '·', bull: '•', times: '×', divide: '÷', deg: '°', plusmn: '±', copy: '©', reg: '®', trade: '™',
  lsquo: '‘', rsquo: '’', laquo: '«', raquo: '»', permil: '‰', ensp: '\u2002', emsp: '\u2003', thinsp: '\u2009', cent: '¢', pound: '£', euro: '€',
}

export const readCharacters = (text: string) => text
  .replace(/&([a-z]+);/gi, (whole, name: string) => characters[name] ?? whole)
  .replace(/&#(x[\da-f]+|\d+);/gi, (whole, code: string) => {
    const point = Number(code.toLowerCase().startsWith('x') ? `0${code}` : code)
    return point >= 160 && point <= 0x10FFFF ? String.fromCodePoint(point) : whole
  })

/** "体重<5kg": a "<" that begins no tag. */
export const loneBracket = /<(?!!--|\/?[a-z][a-z\d]*(?:[\s/][^<>]*)?>)/gi
const blocks = 'p|div|h[1-6]|[uo]l|li|d[ltd]|table|t[rdh]|blockquote|section|article|header|footer|pre|hr|br'
/** Between blocks a line break is none. */
export const idleBreaks = new RegExp(`(</?(?:${blocks})\\b[^>]*>)\\s*\\n\\s*|\\s*\\n\\s*(?=</?(?:${blocks})\\b)`, 'gi')

/** What these hold is no text to read. */
export const wordless = ['script', 'style', 'iframe', 'object', 'noscript', 'template', 'svg', 'math', 'title', 'textarea']
const markup = new RegExp(`<!--[^]*?(?:-->|$)|<(${wordless.join('|')})\\b[^>]*>[^]*?(?:</\\1>|$)|<[^>]*>`, 'gi')

/** The words of a text without its markup, to be shown as words: what is left isn't safe as HTML. */
export function plainText(html: string | null | undefined): string {
  const lines = (html ?? '').replace(loneBracket, '&lt;').replace(idleBreaks, '$1').replace(/<(br|\/p|\/div|\/li|\/h\d)\b[^>]*>/gi, '\n')
  return readCharacters(lines.replace(markup, '')).replace(/&nbsp;/g, ' ').replace(/&lt;/g, '<').replace(/&gt;/g, '>').replace(/&quot;/g, '"').replace(/&amp;/g, '&').trim()
}

/** The first characters of a longer text with "..." behind, never half of one; the whole text where it has no more. */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const whole = new RegExp(`^[^]{1,${length}}(?![\\uDC00-\\uDFFF\\u200D\\uFE0F\\u20E3]|\\uD83C[\\uDFFB-\\uDFFF])`).exec(text)?.[0] ?? ''
  return `${whole.replace(/\u200D$/, '')}...`
}
