import { describe, expect, it } from 'vitest'
import { appEnv } from '@/utils/env'
import { plainText, shortenText } from '@/utils/plainText'
import { memberNodes, shopNodes, splitAtFilms, type RichNode } from '@/utils/richText'

/** What the control makes of the nodes, written out. */
const drawn = (nodes: RichNode[]): string => nodes.map((node) => {
  if ('text' in node) return node.text.replace(/</g, '&lt;').replace(/>/g, '&gt;')
  const { style = {}, ...rest } = node.attrs
  const look = Object.entries(style).map(part => part.join(':')).join(';')
  const attributes = Object.entries({ ...rest, ...(look && { style: look }) }).map(([name, value]) => ` ${name}="${String(value).replace(/"/g, '&quot;')}"`)
  return `<${node.name}${attributes.join('')}>${drawn(node.children)}${/^(img|br|hr|col)$/.test(node.name) ? '' : `</${node.name}>`}`
}).join('')
const cleanHtml = (html?: string | null) => drawn(shopNodes(html))
const cleanMemberText = (text: string) => drawn(memberNodes(text))

describe('HTML from the server', () => {
  const limits = 'style="max-width:100%;height:auto;vertical-align:top"'

  it.each([
    ['script', '<p>a<script>alert(1)</script>b</p>', '<p>ab</p>'],
    ['split script', '<scr<script>ipt>alert(1)</script>', '&lt;scr'],
    ['handler', '<img src="https://x.cn/a.png" onerror="alert(1)">', `<img src="https://x.cn/a.png" alt="" ${limits}>`],
    ['handler after a slash', '<img/onerror=alert(1)/src=x>', ''],
    ['handler behind a written quote', '<img src="https://x.cn/a.png" alt="a&quot; onerror=&quot;alert(1)">', `<img src="https://x.cn/a.png" alt="a&quot; onerror=&quot;alert(1)" ${limits}>`],
    ['frame', 'a<iframe src="https://x.cn"></iframe>', 'a'],
    ['vector picture', '<svg onload="alert(1)"><a href="https://x.cn">x</a></svg>', ''],
    ['page of the app', '<a href="addon/shop/pages/goods/detail?goods_id=2">x</a>', '<a href="/addon/shop/pages/goods/detail?goods_id=2">x</a>'],
    ['script address', '<a href="javascript:alert(1)">x</a>', '<a>x</a>'],
    ['script address in characters', '<a href="&#106;avascript&colon;alert(1)">x</a>', '<a>x</a>'],
    ['script address with a tab', '<a href="java\tscript:alert(1)">x</a>', '<a>x</a>'],
    ['script address that names a web page', '<a href="javascript:open(\'https://x.cn\')">x</a>', '<a>x</a>'],
    ['data address', '<a href="data:text/html,<script>alert(1)</script>">x</a>', '<a>x</a>'],
    ['style address', '<p style="background:url(javascript:alert(1))">x</p>', '<p>x</p>'],
    ['style over the page', '<div style="position:fixed;top:0;z-index:9">x</div>', '<div>x</div>'],
    ['style block', '<style>body{display:none}</style>x', 'x'],
    ['handler behind a backslash', '<img src="https://x.cn/a.png" alt=\'\\\' alt=\' onload=alert(1) \'>', `<img src="https://x.cn/a.png" alt="\\" ${limits}>`],
    ['handler in quotes that stay open', '<img src="https://x.cn/a.png" alt="><img src=x onerror=alert(1)>', `<img src="https://x.cn/a.png" alt="" ${limits}><img src="/x" alt="" ${limits}>`],
    ['tag that is written twice over', '&amp;lt;img src=x onerror=alert(1)&amp;gt;', '&amp;lt;img src=x onerror=alert(1)&amp;gt;'],
    ['tag in a comment', 'a<!-- --!><img src="https://x.cn/a.png"> -->b', 'ab'],
    ['address in a style, in upper case', '<P STYLE="COLOR:RED;BACKGROUND:URL(https://x.cn/a.png);font:1px \\75rl(x)">x</P>', '<p style="color:RED">x</p>'],
    ['form', '<form action="https://x.cn"><input name="password"></form>', ''],
  ])('loses what could act: %s', (_, html, shown) => expect(cleanHtml(html)).toBe(shown))

  it.each([
    ['colours and sizes', '<p style="color:red;text-align:center">a</p>', '<p style="color:red;text-align:center">a</p>'],
    ['a picture within the text', '<img src="https://x.cn/a.png?w=1&amp;h=2" width="1200" style="width:900px">',
      '<img src="https://x.cn/a.png?w=1&h=2" width="1200" alt="" style="width:900px;max-width:100%;height:auto;vertical-align:top">'],
    ['a table within the text', '<table width="900"><tr><td colspan="2">a</td></tr></table>',
      '<table width="900" style="width:100%;table-layout:fixed"><tr><td colspan="2">a</td></tr></table>'],
    ['the width of the text', '<div style="width:1200px;color:red">a</div>', '<div style="color:red">a</div>'],
    ['written characters', '5&mdash;10&nbsp;kg &#20013; 1 &lt; 2 &rarr; 3 m&sup2; &beta;-胡萝卜素 &omega;-3 P&acirc;t&eacute; &yuml;', '5—10\u00A0kg 中 1 &lt; 2 → 3 m² β-胡萝卜素 ω-3 Pâté ÿ'],
    ['what older editors say of the look', '<p align="center"><font color="red">a</font></p><table align="center"><td bgcolor="#fec" style="color:blue">b</td></table>',
      '<p style="text-align:center"><font style="color:red">a</font></p><table style="width:100%;table-layout:fixed"><td style="background-color:#fec;color:blue">b</td></table>'],
    ['a number to call, but no order to the phone', '<a href="TEL:400-820 6207">a</a><a href="tel:*%2321%23">b</a>', '<a href="tel:400-820 6207">a</a><a>b</a>'],
  ])('keeps %s', (_, html, shown) => expect(cleanHtml(html)).toBe(shown))

  it.each([
    ['upload/a.png', `${appEnv.IMG_DOMAIN.replace(/\/$/, '')}/upload/a.png`],
    ['//x.cn/a.png', 'https://x.cn/a.png'],
  ])('reads the picture %s from %s', (src, address) => expect(cleanHtml(`<img src="${src}">`)).toContain(`src="${address}"`))

  it('sets films between the texts, each in the look that was begun', () => {
    const html = '<div style="color:red"><b>a<video src="https://x.cn/a.mp4"></video>b</b><video><source src="https://x.cn/b.mp4"><source src="https://x.cn/b.webm"></video></div><video src="javascript:alert(1)"></video>c'
    const parts = splitAtFilms(shopNodes(html)).map(part => (typeof part === 'string' ? part : drawn(part)))
    expect(parts).toEqual(['<div style="color:red"><b>a</b></div>', 'https://x.cn/a.mp4', '<div style="color:red"><b>b</b></div>', 'https://x.cn/b.mp4', '<div style="color:red"></div>c'])
    expect(cleanMemberText(html)).toBe('<div><b>ab</b></div>c')
  })

  it('shows nothing for a missing text', () => expect([cleanHtml(null), cleanHtml(undefined)]).toEqual(['', '']))
})

describe('the text of a member', () => {
  it.each([
    ['体重<5kg，3>2', '体重&lt;5kg，3&gt;2', '体重<5kg，3>2'],
    ['第一行\n第二行 a<b', '第一行\n第二行 a&lt;b', '第一行\n第二行 a<b'],
    ['<p>早</p>\n<p>晚</p>', '<p>早</p><p>晚</p>', '早\n晚'],
    ['<p style="min-height:9000px">高</p>', '<p>高</p>', '高'],
    ['<a href="https://x.cn">领红包</a>', '领红包', '领红包'],
    ['a<script>alert(1)</script><style>p{}</style>b', 'ab', 'ab'],
    ['猫<img src="https://x.cn/a.png" alt="b">狗<img src="//x.cn/a.png">', '猫狗', '猫狗'],
    ['<img src="upload/a.png">', '<img src="/upload/a.png" alt="" style="max-height:100vh;max-width:100%;height:auto;vertical-align:top">', ''],
    ['猫 &amp; 狗&nbsp;&lt;3', '猫 &amp; 狗\u00A0&lt;3', '猫 & 狗 <3'],
  ])('%j', (text, html, words) => expect([cleanMemberText(text), plainText(text)]).toEqual([html, words]))

  it('is never taken for ready nodes', () => {
    const words = 'json://[{"name":"img","attrs":{"src":"x","onerror":"alert(1)"}}]'
    expect(memberNodes(words)).toEqual([{ type: 'text', text: words }])
  })

  it('can nest no deeper than can be drawn', () => {
    const depth = (nodes: RichNode[]): number => 1 + Math.max(0, ...nodes.map(node => ('children' in node ? depth(node.children) : 0)))
    const nodes = memberNodes(`${'<b>'.repeat(5000)}早${'</b>'.repeat(5000)}安`)
    expect(depth(nodes)).toBeLessThan(100)
    expect(drawn(nodes).replace(/<[^>]*>/g, '')).toBe('早安')
  })

  it.each([
    ['一二三四五', 5, '一二三四五'],
    ['一二三四五六', 5, '一二三四五...'],
    ['一二三四🐱六', 5, '一二三四...'],
    ['一二👍🏽四', 4, '一二...'],
  ])('%s in %i characters', (text, length, short) => expect(shortenText(text, length)).toBe(short))
})
