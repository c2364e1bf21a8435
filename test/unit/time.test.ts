/*
 * Holds the date helpers to fixed answers: seconds are written out as text, text is read back into
 * seconds, and a day is kept within its month. Expected moments are built in local time, so the
 * tables don't hang on the machine's zone. What can't be read gives '' from formatTimestamp and
 * null from parseDateText.
 */
import { describe, expect, it } from 'vitest'
import { dayText, formatTimestamp, parseDateText, withinMonth } from '@/utils/time'

/**
 * Months are given from 1 and Date counts them from 0, so May goes in as 4.
 */
const seconds = (...parts: [number, number, number, number?, number?, number?]) =>
  new Date(parts[0], parts[1] - 1, ...parts.slice(2) as [number]).getTime() / 1000

describe('formatTimestamp', () => {
  const moment = seconds(2024, 5, 1, 8, 5, 9)

  it.each([
    [moment, undefined, '2024-05-01 08:05:09'],
    [String(moment + 0.7), undefined, '2024-05-01 08:05:09'],
    [moment, 'yearMonthDay', '2024年05月01日'],
    [moment, 'day', '2024-05-01'],
    ['2024-05-01 08:00', 'day', '2024-05-01 08:00'],
    ['2024-5-1', undefined, ''],
    ['abc', undefined, ''],
    ['', undefined, ''],
    [0, undefined, ''],
    [-5, undefined, ''],
    [null, undefined, ''],
  ])('%s as %s gives "%s"', (value, mode, text) => {
    expect(formatTimestamp(value, mode)).toBe(text)
  })
})

describe('parseDateText', () => {
  it.each([
    ['2024年5月1日 12时30分', seconds(2024, 5, 1, 12, 30)],
    ['2024年5月1日', seconds(2024, 5, 1)],
    ['  2024/5/1 8:05 ', seconds(2024, 5, 1, 8, 5)],
    ['2024-05-01 12:00:07', seconds(2024, 5, 1, 12, 0, 7)],
    ['2024-02-30', null],
    ['2024-05-01 24:10', null],
    ['即将开始', null],
    ['  ', null],
    [1714521600, null],
  ])('%s gives %s', (text, result) => {
    expect(parseDateText(text)).toBe(result)
  })
})

// East of Greenwich local midnight is negative here, -28800 at UTC+8, so dayText may not turn it
// down as formatTimestamp does with -5.
it('keeps a day that lies before the first second of 1970', () => {
  expect(dayText(parseDateText('1970-01-01')! * 1000)).toBe('1970-01-01')
})

it.each([['2021-02-30', '2021-02-28'], ['2024-02-30', '2024-02-29'], ['2024-12-31', '2024-12-31'], ['', '']])('the day "%s" is meant as "%s"', (day, meant) => {
  expect(withinMonth(day)).toBe(meant)
})
