/*
 * Feeds texts to the markdown reader and compares the blocks that come back. The helpers squeeze a
 * block into one line, so that a table row can hold a text beside its whole expected reading. The
 * later tests look at what a line can't show: that a repeated reading gives the very same object,
 * where a link leads, and how raw text is tidied.
 */
import { describe, expect, it } from 'vitest'
import { normalizeMarkdownText, parseMarkdownInline, readMarkdown, type MarkdownBlock, type MarkdownInlineNode } from '@/addon/pet_ai/utils/markdown'

const marks = { text: '', strong: 'b', em: 'i', code: 'c', link: 'a' }
/**
 * The bar shows where one node ends and the next begins, so a text cut in two is told from a whole
 * one. Plain text has an empty mark, which is falsy, and appears bare: "**d** e" gives "b(d)| e".
 */
const runs = (nodes: MarkdownInlineNode[]) => nodes.map(({ type, value }) => (marks[type] ? `${marks[type]}(${value})` : value)).join('|')

/** A block in short: "h2 title", "1. a / b", "• a", "> quote", "``` js code", "—" or the paragraph. */
function short(block: MarkdownBlock): string {
  switch (block.type) {
    case 'heading': return `h${block.level} ${runs(block.inline)}`
    case 'list': return `${block.ordered ? `${block.start ?? 1}.` : '•'} ${block.items.map(runs).join(' / ')}`
    case 'quote': return `> ${runs(block.inline)}`
    case 'code': return `\`\`\` ${block.lang} ${block.value}`
    case 'divider': return '—'
    case 'paragraph': return runs(block.inline)
  }
}

describe('an answer', () => {
  it.each([
    ['**症状：**呕吐', ['b(症状：)|呕吐']],
    ['a *b* `**c**` **d** [e](f) [g] **h', ['a |i(b)| |c(**c**)| |b(d)| |a(e)| [g] **h']],
    ['#### 四级\n#连着', ['h3 四级', '#连着']],
    ['3. 一\n\n4. 二\n- 三\n\n\n- 四', ['1. 一 / 二', '• 三', '• 四']],
    ['1. 一\n说明\n\n2. 二\n- 三\n3. 四\n\n# 五\n1. 六', ['1. 一', '说明', '2. 二', '• 三', '3. 四', 'h1 五', '1. 六']],
    ['- - -\n---\n***\n正文', ['• - -', '—', '—', '正文']],
    ['> 一\r\n>二\n\n> 三', ['> 一\n二', '> 三']],
    ['说明\n```js\n  a\n\n  b\n```\n后面\n```\n没完\n# x', ['说明', '``` js   a\n\n  b', '后面', '```  没完\n# x']],
    ['一<BR />二<br>三<p>四</p>', ['一\n二\n三<p>四</p>']],
    [' \n\n ', []],
    // Doses and blood values stay as they are.
    ...['8*0.1*2 毫升', '3*5 片和 2*4 片', '28*10^9/L，正常 5.5*10^9/L', '10**9 到 10**12', '8 * 0.1 * 2', '2*体重*3', '剂量=体重*系数*2', '>39.5℃ 去医院', '>= 5 片'].map((text): [string, string[]] => [text, [text]]),
    ['**每次 5*2 毫升**，***不要***超过 5.5\\*10^9\\~19', ['b(每次 5*2 毫升)|，|b(不要)|超过 5.5|*|10^9|~|19']],
    ['每次 5**毫升**，*每日 2*次', ['每次 5|b(毫升)|，|i(每日 2)|次']],
  ])('%j', (content, blocks) => {
    expect(readMarkdown(content).map(short)).toEqual(blocks)
  })

  // Texts 0 to 39 fill the cache. Reading with true as second argument pushes nothing out; the
  // plain reading of text 40 does. Text 0 goes although it was read just before, so the order of
  // first reading counts, not of last use.
  it('is read once, and the text read first gives way to the 41st', () => {
    const text = (index: number) => `缓存 ${index}`
    const first = readMarkdown(text(0))
    for (let index = 1; index < 40; index++) readMarkdown(text(index))
    expect(readMarkdown(text(0))).toBe(first)
    readMarkdown(text(40), true)
    expect(readMarkdown(text(0))).toBe(first)
    readMarkdown(text(40))
    expect(readMarkdown(text(0))).not.toBe(first)
  })
})

it('keeps where a link leads', () => {
  expect(parseMarkdownInline('[医院](https://a.cn/b)')).toEqual([{ type: 'link', value: '医院', href: 'https://a.cn/b' }])
})

// The doubled backslashes stand for a written-out backslash and letter, which become a break or a
// space; one at the very end vanishes. The label after a leading space stays unmarked.
it('labels of a report stand out, written-out breaks break', () => {
  expect(normalizeMarkdownText('症状：呕吐\\n时间：10点\r**精神**：好\n 食欲：差\\t少\\r')).toBe('**症状：**呕吐\n时间：10点\n**精神**：好\n 食欲：差 少')
})
