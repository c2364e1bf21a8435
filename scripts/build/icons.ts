import { icons as set } from '@iconify-json/ri'
import svg2ttf from 'svg2ttf'
import svgpath from 'svgpath'
import { symbols, type Preflight, type Rule } from 'unocss'

/*
 * Icons are the letters of a font that is made of those that the app uses.
 * As a picture each, they cost an old phone 10 ms an icon, again on every page.
 */

/** Letters that no phone has a sign of its own for. */
const letters = new Map(Object.keys(set.icons).map((name, place) => [name, (0xF0000 + place).toString(16)]))
const used = new Set<string>()

/** `i-ri-heart-line` shows that icon, as large as the text and in its colour. */
export const iconRule: Rule = [/^i-ri-(.+)$/, ([, name = '']) => {
  const letter = letters.get(name)
  if (!letter) return
  used.add(name)
  return [
    [symbols.selector, (selector: string) => `${selector}::before`],
    ['content', `"\\${letter}"`],
    // Silent for screen readers, where the phone knows how.
    ['content', `"\\${letter}" / ""`],
  ]
}]

const EM = 1200

function font(family: string, outline: (name: string) => string) {
  const glyphs = [...used].sort().map(name => `<glyph unicode="&#x${letters.get(name)};" d="${outline(name)}"/>`)
  // The sign for a missing letter never shows, but browsers refuse a font without a single line.
  const svg = `<svg><font horiz-adv-x="${EM}"><font-face font-family="${family}" units-per-em="${EM}" ascent="${EM}" descent="0"/><missing-glyph d="M0 0h1v1z"/>${glyphs.join('')}</font></svg>`
  const data = Buffer.from(svg2ttf(svg, { ts: 0 }).buffer).toString('base64')
  return `@font-face{font-family:${family};font-display:block;src:url("data:font/ttf;base64,${data}")}`
}

export const iconFont: Preflight = {
  getCSS: () => [
    font('icons', (name) => {
      const [, path = ''] = / d="([^"]+)"/.exec(set.icons[name]!.body) ?? []
      return svgpath(path).scale(EM / 24, -EM / 24).translate(0, EM).toString()
    }),
    // Stands in while the icons are on their way, or no boxes would show.
    font('no-icons', () => ''),
    // As large as its letter: where the phone is set to large letters, that is more than an "em".
    '[class*="i-ri-"]{display:inline-block;flex-shrink:0;vertical-align:middle}',
    // Chinese signs have their middle higher than Latin letters: in a button, beside text of its own size, that shows.
    '.app-button [class*="i-ri-"]{vertical-align:-.125em}',
    '[class*="i-ri-"]::before{display:block;font:1em/1 icons,no-icons}',
  ].join(''),
}
