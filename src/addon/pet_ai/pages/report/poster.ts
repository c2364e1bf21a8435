/*
 * Turns the parts of a report into a Drawing, a list of boxes and lines of text with their
 * positions; nothing is painted here. `drawReport` walks down the picture with one shared `y`,
 * which `write` moves on by each line and `draw` by the paddings, so the order of the calls is the
 * order on the picture. Markdown goes through `textsOf` to become plain lines, and `wrapText` then
 * breaks them by estimated widths.
 */
import { readMarkdown, type MarkdownBlock, type MarkdownInlineNode } from '../../utils/markdown'
import type { Drawing } from '@/platform/canvas'
import type { ReportPart } from './reportParts'

const WIDTH = 375
const MARGIN = 24
const INK = '#26323F'
const INK_2 = '#56616D'
/**
 * The empty colour of `healthy` is falsy, so `||` in `draw` replaces it with the accent.
 */
const verdictColors = { healthy: '', warning: '#876114', abnormal: '#C4382B' }
const urgent = { ground: '#FCEEEC', ink: '#C4382B' }
const notice = { ground: '#FBF3E2', ink: '#876114' }

interface Look { size: number; color?: string; bold?: boolean }

/** In parts of the letter's height. Phones can't all measure text before it is drawn, so wide letters count as a little wider. */
const widthOf = (text: string) =>
  [...text].reduce((sum, letter) => sum + (letter > '\u2000' ? 1 : /[A-Z@%&mwMW]/.test(letter) ? 0.82 : 0.6), 0)

/** Breaks a text into lines: between Chinese characters, between words, never before a closing sign. */
export function wrapText(text: string, width: number): string[] {
  // Starting with one empty line means that an empty text still takes up a line's height, as blank
  // lines in code do.
  const lines = ['']
  // A piece is a run of visible ASCII or one other character, a space included, together with the
  // closing signs behind it. That is what keeps "，" from opening a line.
  for (const piece of text.match(/[!-~]+[，。、；：！？）》”…]*|[^!-~][，。、；：！？）》”…]*/gu) ?? []) {
    const last = lines[lines.length - 1]
    if (widthOf(last + piece) <= width) lines[lines.length - 1] += piece
    else if (widthOf(piece) <= width) lines.push(piece.trimStart())
    else for (const letter of piece) {
      // A piece wider than a whole line begins on the current line and is cut wherever that is
      // full.
      if (widthOf(lines[lines.length - 1] + letter) > width) lines.push('')
      lines[lines.length - 1] += letter
    }
  }
  return lines
}

const plain = (nodes: MarkdownInlineNode[]) => nodes.map(({ value }) => value).join('')

function textsOf(block: MarkdownBlock): string[] {
  switch (block.type) {
    // A list that starts at 3 numbers its second item "4.", as the index counts from 0.
    case 'list': return block.items.map((item, index) => `${block.ordered ? `${(block.start ?? 1) + index}.` : '•'} ${plain(item)}`)
    case 'code': return block.value.split('\n')
    case 'divider': return []
    default: return plain(block.inline).split('\n')
  }
}

/** A report as one long picture, with all that the page says. Lengths are those of a small phone's screen. */
export function drawReport(parts: ReportPart[], accent: string): Drawing {
  const drawing: Drawing = { width: WIDTH, height: 0, boxes: [], texts: [] }
  let y = MARGIN

  function write(text: string, { size, color = INK, bold = false }: Look, inset = 0) {
    const lineHeight = Math.round(size * 1.5)
    // The width is given in letter heights: at size 14 it is 327 / 14, about 23.4, so 23 Chinese
    // characters fit, and 21 with the notice's inset of 12.
    for (const line of wrapText(text, (WIDTH - 2 * (MARGIN + inset)) / size)) {
      drawing.texts.push({ text: line, x: MARGIN + inset, y: y + lineHeight / 2, size, color, bold })
      y += lineHeight
    }
  }
  const title = (text?: string) => { if (text) write(text, { size: 16, bold: true }) }

  function draw(part: ReportPart) {
    switch (part.type) {
      case 'notice': {
        const { ground, ink } = part.needsOfflineVet ? urgent : notice
        const box = { x: MARGIN, y, width: WIDTH - 2 * MARGIN, height: 0, color: ground }
        // The box goes in with height 0 and gets its real one after the texts have moved `y`. With
        // one line of text that is 12 + 27 + 21 + 12 = 72.
        drawing.boxes.push(box)
        y += 12
        write(part.needsOfflineVet ? '建议立即线下就医' : '健康提示', { size: 18, color: ink, bold: true }, 12)
        write(part.text, { size: 14 }, 12)
        y += 12
        box.height = y - box.y
        return
      }
      case 'head':
        write(part.title, { size: 22, bold: true })
        return write(part.about, { size: 13, color: INK_2 })
      case 'verdict': return write(part.text, { size: 17, bold: true, color: verdictColors[part.verdict] || accent })
      case 'findings':
        title(part.title)
        return part.findings.forEach(({ label, value }) => write([label, value].filter(Boolean).join('：'), { size: 14 }))
      case 'text':
        title(part.title)
        return readMarkdown(part.text).flatMap(textsOf).forEach(text => write(text, { size: 14 }))
      case 'small':
        if (part.title) write(part.title, { size: 12, color: INK_2, bold: true })
        return part.lines.forEach(line => write(line, { size: 12, color: INK_2 }))
    }
  }

  for (const part of parts) {
    draw(part)
    y += 16
  }
  write('蓝榆舍 · AI 生成', { size: 12, color: accent, bold: true })
  // Known only now that everything has been written.
  drawing.height = y + MARGIN
  return drawing
}
