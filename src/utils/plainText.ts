import { readHtml } from './html'

const endsLine = /^(p|div|li|h\d)$/

/** The words of a text without its markup, to be shown as words: what is left isn't safe as HTML. */
export function plainText(html: string | null | undefined): string {
  let text = ''
  readHtml(html ?? '', words => { text += words }, ({ name, ends }) => {
    if (name === 'br' || (ends && endsLine.test(name))) text += '\n'
  })
  return text.replace(/\u00A0/g, ' ').trim()
}

/** The first characters of a longer text with "..." behind, never half of one; the whole text where it has no more. */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const whole = new RegExp(`^[^]{1,${length}}(?![\\uDC00-\\uDFFF\\u200D\\uFE0F\\u20E3]|\\uD83C[\\uDFFB-\\uDFFF])`).exec(text)?.[0] ?? ''
  return `${whole.replace(/\u200D$/, '')}...`
}
