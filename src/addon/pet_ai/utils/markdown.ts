export interface MarkdownInlineNode {
  type: 'text' | 'code' | 'strong' | 'em' | 'link'
  value: string
  /** Of a link; kept, not followed. */
  href?: string
}

export type MarkdownBlock =
  | { type: 'heading'; level: 1 | 2 | 3; inline: MarkdownInlineNode[] }
  | { type: 'paragraph'; inline: MarkdownInlineNode[] }
  /** `start`: where an ordered list counts on, after text that stood between its steps. */
  | { type: 'list'; ordered: boolean; items: MarkdownInlineNode[][]; start?: number }
  | { type: 'code'; lang: string; value: string }
  | { type: 'quote'; inline: MarkdownInlineNode[] }
  | { type: 'divider' }

const unifyLines = (text: string) => text.replace(/\r\n?/g, '\n')

/** For report texts: line breaks written out as signs, and labels such as "症状：" that should stand out. */
export const normalizeMarkdownText = (text: string) =>
  unifyLines(text)
    .replace(/\\n/g, '\n')
    .replace(/\\t/g, ' ')
    .replace(/\\r/g, '')
    .replace(/^[\u4E00-\u9FA5]{2,20}[：:](?!\d)/gm, '**$&**')

// A star beside a digit or a space is no markup but a sign: "8*0.1*2 毫升", "28*10^9/L". So is one after a backslash, which goes.
const INLINE = /\\(?<text>[!-/:-@[-`{-~])|\d(?:\*(?!\*)|\*+(?=\d))|`(?<code>[^`\n]*)`|\*{2,3}(?<strong>(?:[^*\n]|\*(?=\d))+)\*{2,3}|\*(?<em>[^*\s\d](?:[^*\n]*[^*\s])?)\*(?!\d)|\[(?<link>[^[\]\n]*)\]\((?<href>[^)\s]{0,2000})\)/g

export function parseMarkdownInline(text: string): MarkdownInlineNode[] {
  const nodes: MarkdownInlineNode[] = []
  const addText = (value: string) => value && nodes.push({ type: 'text', value })
  let end = 0
  for (const match of text.matchAll(INLINE)) {
    if (/^\d/.test(match[0])) continue
    addText(text.slice(end, match.index))
    end = match.index + match[0].length
    const { href, ...found } = match.groups!
    const [type, value] = Object.entries(found).find(([, value]) => value !== undefined) as [MarkdownInlineNode['type'], string]
    nodes.push(type === 'link' ? { type, value, href } : { type, value })
  }
  addText(text.slice(end))
  return nodes
}

const FENCE = /^```/
const DIVIDER = /^(-{3,}|\*{3,}|_{3,})$/
const HEADING = /^(#{1,6})\s+(.+)$/
// Not ">39.5℃" or ">= 5".
const QUOTE = /^>(?!\s*[\d=])\s?/
const BULLET = /^[-*+]\s+(.+)$/
const ORDERED = /^\d+[.)]\s+(.+)$/

export const isMarkdownBlockStart = (line: string) =>
  [FENCE, HEADING, DIVIDER, QUOTE, BULLET, ORDERED].some(start => start.test(line))

export function parseMarkdownBlocks(text: string): MarkdownBlock[] {
  const raw = unifyLines(text).split('\n')
  const lines = raw.map(line => line.trim())
  const blocks: MarkdownBlock[] = []
  let at = 0
  /** The number of the last step. */
  let counted = 0
  /** Takes lines from here on as long as they belong. */
  const takeWhile = (belongs: (line: string) => boolean) => {
    const start = at
    while (at < lines.length && belongs(lines[at])) at++
    return lines.slice(start, at)
  }

  while (at < lines.length) {
    const line = lines[at]
    const heading = HEADING.exec(line)
    if (!line) {
      at++
    } else if (FENCE.test(line)) {
      const start = ++at
      takeWhile(line => !FENCE.test(line))
      blocks.push({ type: 'code', lang: line.slice(3).trim(), value: raw.slice(start, at).join('\n') })
      at++
    } else if (DIVIDER.test(line)) {
      at++
      blocks.push({ type: 'divider' })
    } else if (heading) {
      at++
      const level = Math.min(heading[1].length, 3) as 1 | 2 | 3
      blocks.push({ type: 'heading', level, inline: parseMarkdownInline(heading[2]) })
    } else if (QUOTE.test(line)) {
      const quote = takeWhile(line => QUOTE.test(line)).map(line => line.replace(QUOTE, ''))
      blocks.push({ type: 'quote', inline: parseMarkdownInline(quote.join('\n').trim()) })
    } else if (BULLET.test(line) || ORDERED.test(line)) {
      const ordered = ORDERED.test(line)
      const item = ordered ? ORDERED : BULLET
      // One blank line between two items doesn't end the list.
      const items = takeWhile(line => item.test(line) || (!line && item.test(lines[at + 1] ?? ''))).filter(Boolean)
      const goesOn = ordered && counted > 0 && parseInt(line, 10) === counted + 1
      blocks.push({
        type: 'list',
        ordered,
        items: items.map(line => parseMarkdownInline(item.exec(line)![1])),
        ...(goesOn && { start: counted + 1 }),
      })
      if (ordered) counted = (goesOn ? counted : 0) + items.length
    } else {
      // The first line always belongs: it started nothing else.
      const paragraph = [lines[at++], ...takeWhile(line => !!line && !isMarkdownBlockStart(line))]
      blocks.push({ type: 'paragraph', inline: parseMarkdownInline(paragraph.join('\n')) })
    }
  }
  return blocks
}

const CACHED_TEXTS = 40
const markdownParseCache = new Map<string, MarkdownBlock[]>()

/** The blocks of an answer, read once for all places that show it. A text that still grows is read every time. */
export function readMarkdown(content: string, streaming = false): MarkdownBlock[] {
  const parse = () => parseMarkdownBlocks(content.replace(/<br\s*\/?>/gi, '\n'))
  if (streaming) return parse()
  let blocks = markdownParseCache.get(content)
  if (!blocks) {
    blocks = parse()
    if (markdownParseCache.size >= CACHED_TEXTS) markdownParseCache.delete(markdownParseCache.keys().next().value!)
    markdownParseCache.set(content, blocks)
  }
  return blocks
}
