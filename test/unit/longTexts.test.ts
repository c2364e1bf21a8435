import { expect, it } from 'vitest'
import { wrapText } from '@/addon/pet_ai/pages/report/poster'
import { normalizeMarkdownText, parseMarkdownBlocks } from '@/addon/pet_ai/utils/markdown'
import { classifyPetQuestion } from '@/addon/pet_ai/utils/topicGuard'
import { parseScanResult } from '@/app/pages/scan/scanRules'
import { resolveImageUrl } from '@/utils/address'
import { plainText, shortenText } from '@/utils/plainText'
import { memberNodes, shopNodes } from '@/utils/richText'

const pieces = [
  ' ', '\n', ' \n', '\n a', '<', '<a ', '<p>', '<b>', '</b>', '<!--', '<![a', '<svg>', '<script></script', '<img src="', '<a b="<a c=\'', 'a="', '=', ' a', ' =',
  '*', '**a', '* a\n', '`', '[', '[a](', '&', '&amp;', '&#1', '1', '"', '\\', 'a.', '//', '%25', '我', '🐱', '\u200D',
]

/** Whatever a member writes, others have to read: a text that takes long stops the app of all of them. */
it.each(Object.entries<(text: string) => unknown>({
  plainText,
  memberNodes,
  shopNodes,
  'shopNodes in a tag': text => shopNodes(`<p style="${text}" ${text}>`),
  resolveImageUrl,
  'shortenText': text => shortenText(text, 5000),
  parseMarkdownBlocks,
  normalizeMarkdownText,
  'wrapText': text => wrapText(text.slice(0, 10_000), 20),
  'classifyPetQuestion': text => classifyPetQuestion(text, [text]),
  'parseScanResult': text => parseScanResult(`https://${text}`),
}))('%s is done with any long text at once', (_, read) => {
  const takes = (text: string) => {
    const start = performance.now()
    read(`a${text}`)
    read(`${text}!`)
    return performance.now() - start
  }
  // Step by step: what grows with the cube would never come back from the last one.
  const stops = pieces.map(piece => [piece, [1000, 3000, 10_000, 30_000, 100_000].find(length => takes(piece.repeat(length / piece.length)) > 1000)])
  expect(stops.filter(([, length]) => length)).toEqual([])
})
