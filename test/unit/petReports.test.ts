/*
 * Follows a report from the raw record through its mapping to an ordered list of parts, and from
 * there to the texts placed on a poster. The parts are the form in between: their order and types
 * are checked first, then the same list goes to drawReport. The last block asks where a report is
 * read from, since a sound's result stands in its task and not in a stored report.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { getPetAiDataSource } from '@/addon/pet_ai/api'
import { drawReport, wrapText } from '@/addon/pet_ai/pages/report/poster'
import { reportParts } from '@/addon/pet_ai/pages/report/reportParts'
import { mapCapabilityReport } from '@/addon/pet_ai/utils/capabilityRecords'
import { petAiDisclaimer } from '@/addon/pet_ai/utils/records'
import { readReport } from '@/addon/pet_ai/utils/reports'
import { useMemberStore } from '@/stores/member'
import { shop } from './support/phone'

/**
 * The record is spread last, so a row can override the defaults as well as add to them.
 */
const partsOf = (record: object) => reportParts(mapCapabilityReport({ capability: 'skin', title: '皮肤识别报告', summary: '有一处红肿', ...record }), '豆豆')

describe('a report', () => {
  it('tells its parts in their order', () => {
    // The body holds a backslash and an n as two characters, which become a real line break. The
    // real line break in the suggestion becomes a space, so that it stays one list item.
    const parts = partsOf({
      needs_offline_vet: true, verdict: 'abnormal', disclaimer: '今天就去医院', created_at: '2026-08-09 09:00:12',
      findings: [{ label: '破损', value: '2 厘米' }], guidance: { title: '去之前', body: '先做的事：戴上圈\\n- 不涂药' },
      suggestions: ['今天\n就诊'], sources: [{ title: '皮炎' }],
    })
    expect(parts).toEqual([
      { type: 'notice', needsOfflineVet: true, text: '今天就去医院' },
      { type: 'head', title: '皮肤识别报告', about: '豆豆 · 皮肤 · 2026-08-09 09:00' },
      { type: 'verdict', verdict: 'abnormal', text: '发现异常' },
      { type: 'text', text: '有一处红肿' },
      { type: 'findings', title: '观察到的', findings: [{ label: '破损', value: '2 厘米' }] },
      { type: 'text', title: '去之前', text: '**先做的事：**戴上圈\n- 不涂药' },
      { type: 'text', title: '建议', text: '- 今天 就诊' },
      { type: 'small', title: '参考来源', lines: ['皮炎'] },
      { type: 'small', lines: [petAiDisclaimer] },
    ])
  })

  // An urgent report drops its healthy verdict, and an unknown verdict counts as none. In these
  // rows the closing small print stands just where no notice does.
  it.each([
    ['urgent but healthy', { needs_offline_vet: 1, verdict: 'healthy' }, ['notice', 'head', 'text']],
    ['to be watched', { verdict: 'warning' }, ['notice', 'head', 'verdict', 'text']],
    ['healthy', { verdict: 'healthy' }, ['head', 'verdict', 'text', 'small']],
    ['without a verdict', { verdict: 'fine' }, ['head', 'text', 'small']],
  ])('that is %s claims nothing beside it', (_name, record, types) => {
    expect(partsOf(record).map(({ type }) => type)).toEqual(types)
  })

  it('stands on its poster with every word, inside its edges', () => {
    const long = '这是一段很长的说明，用来看看它会不会写到海报外面去；Elizabethan-collar 也算在内。'.repeat(4)
    const { width, height, texts } = drawReport(partsOf({ needs_offline_vet: true, disclaimer: long, suggestions: [long], findings: [{ value: long }] }), '#007797')
    // Lines may break at spaces, so spaces are removed on both sides before the words are
    // compared.
    const written = texts.map(({ text }) => text).join('').replaceAll(' ', '')
    expect(written.startsWith('建议立即线下就医')).toBe(true)
    // The long text is given three times, as disclaimer, suggestion and finding. Splitting at
    // three whole copies leaves four pieces.
    expect(written.split(long.replaceAll(' ', ''))).toHaveLength(4)
    for (const { text, x, y, size } of texts) {
      // A letter beyond '~' counts as one full width and the others as half, which gives the right
      // edge without a canvas.
      const wide = [...text].filter(letter => letter > '~').length
      expect(x + (wide + (text.length - wide) * 0.5) * size).toBeLessThanOrEqual(width)
      expect(y).toBeLessThan(height)
    }
  })

  // Widths count in full-width letters. A line can't begin with a comma, so 四 moves down with it
  // although it would fit. A space stays at the end of its line, and a word longer than the line
  // is cut. Five Latin letters fill a width of 3, so each counts for more than half.
  it.each([
    ['一二三四，五六', 4, ['一二三', '四，五六']],
    ['look at it', 4, ['look ', 'at it']],
    ['abcdefghij', 3, ['abcde', 'fghij']],
  ])('breaks "%s" into lines of %d', (text, width, lines) => {
    expect(wrapText(text, width)).toEqual(lines)
  })
})

describe('what an analysis has found', () => {
  const source = getPetAiDataSource()
  // Report and task are answered under the same id. The task has succeeded unless a row says
  // otherwise.
  const answers = (report: unknown, task: object) => shop.trouble(
    { path: 'pet/ai/capability/report/9', text: JSON.stringify({ code: 1, msg: '', data: report }) },
    { path: 'pet/ai/capability/task/9', text: JSON.stringify({ code: 1, msg: '', data: { id: 9, status: 'SUCCEEDED', ...task } }) },
  )
  const heard = { capability: 'sound_emotion', data: { analysis_result: '想玩', structured_result: { emotion: '期待', sound_type: '' } } }

  beforeEach(() => useMemberStore().setToken('member-1-test'))

  // A blank summary makes no report, even beside a healthy verdict. Where the report is null, a
  // sound's task is used, but only once it has succeeded and holds a result.
  it.each<[string, unknown, object, string | undefined]>([
    ['a report', { capability: 'eye', summary: '很好' }, { capability: 'eye' }, '很好'],
    ['nothing in an answer without a word', { capability: 'eye', verdict: 'healthy', summary: ' ' }, { capability: 'eye' }, undefined],
    ['a sound\'s result, which only its task has', null, heard, '想玩'],
    ['nothing of a sound under way', null, { ...heard, status: 'PROCESSING' }, undefined],
    ['nothing of a sound without a result', null, { capability: 'sound_emotion' }, undefined],
  ])('is %s', async (_name, report, task, summary) => {
    answers(report, task)
    expect((await readReport(source, '9'))?.summary).toBe(summary)
  })
})
