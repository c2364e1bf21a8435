import { describe, expect, it } from 'vitest'
import { readQuery } from '../../demo/kit'
import { readJson } from '@/utils/json'
import { formatMoney } from '@/utils/money'
import { stringifyQuery } from '@/utils/query'

describe('stringifyQuery', () => {
  it.each([
    [{ page: 1, word: '', gone: undefined, none: null, on: true }, 'page=1&word=&none=&on=true'],
    [{ q: '猫 粮&(大)~' }, 'q=%E7%8C%AB%20%E7%B2%AE%26%28%E5%A4%A7%29~'],
    [{ delivery: { type: 'store', at: { lat: 1.5 } } }, 'delivery%5Btype%5D=store&delivery%5Bat%5D%5Blat%5D=1.5'],
    [{ ids: [{ num: 2 }, 7], empty: [], nothing: {} }, 'ids%5B0%5D%5Bnum%5D=2&ids%5B1%5D=7'],
    [{ q: '🐱'.slice(0, 1) }, 'q=%EF%BF%BD'],
  ])('%j', (record, text) => {
    expect(stringifyQuery(record)).toBe(text)
  })

  it('gets the sum of a cart of 150 kinds into an address of 8 kB', () => {
    const sku_ids = Array.from({ length: 150 }, (_, index) => ({ num: 1, sku_id: 100_001 + index }))
    const text = stringifyQuery({ sku_ids, note: '%5B[' })
    expect(text.length).toBeLessThan(8000)
    expect(readQuery(text)).toEqual({ sku_ids: sku_ids.map(({ num, sku_id }) => ({ num: String(num), sku_id: String(sku_id) })), note: '%5B[' })
  })
})

describe('formatMoney', () => {
  it.each([
    [12.5, '12.50'],
    ['0', '0.00'],
    [1.005, '1.01'],
    ['8.115', '8.12'],
    [-0.001, '0.00'],
    [-3.456, '-3.46'],
    ['', ''],
    [null, ''],
    [undefined, ''],
    ['免费', ''],
  ])('%s gives "%s"', (value, text) => {
    expect(formatMoney(value)).toBe(text)
  })
})

describe('readJson', () => {
  it.each<[unknown, unknown, unknown]>([
    ['{"a":1}', {}, { a: 1 }],
    [{ a: 1 }, {}, { a: 1 }],
    ['[]', { a: 0 }, { a: 0 }],
    ['{"0":1}', [], []],
    ['[1]', null, [1]],
    ['{"a":', {}, {}],
    ['null', [], []],
    ['7', null, null],
    [undefined, [], []],
  ])('%j where %j is expected', (text, fallback, value) => {
    expect(readJson(text, fallback)).toEqual(value)
  })
})
