import { beforeEach, describe, expect, it } from 'vitest'
import { applyScanConfig, buildScanRules, extractHost, matchDomainRule, parseScanResult } from '@/app/pages/scan/scanRules'
import { useSystemStore } from '@/stores/system'
import type { ScanConfig } from '@/stores/system/scan'
import { phone } from './support/phone'

const CODE = '0123456789abcdefABCDEF0123456789'
const GOODS = '/addon/shop/pages/goods/detail'

beforeEach(() => { useSystemStore().site = { wap_url: 'https://shop.test/' } })

const config = (internal: unknown, external: unknown = []) => ({ internal, external }) as ScanConfig

describe('a scanned text', () => {
  const leads = (text: string | null, rules: ScanConfig | null = null) => {
    const outcome = parseScanResult(text, rules)
    if (outcome.type === 'unknown') return outcome.reason
    return outcome.type === 'external_webview' ? [outcome.rawUrl] : [outcome.target.path, outcome.target.params]
  }
  const VERIFY = ['/app/pages/verify/verify', { code: CODE }]

  it.each<[string, unknown]>([
    [` ${CODE}\n`, VERIFY],
    [CODE.slice(1), 'plain'],
    [`${CODE}0`, 'plain'],
    ['', 'wechat_mp_code'],
    [`//shop.test${GOODS}`, 'plain'],
    [`HTTPS://Shop.Test:443${GOODS}/?sku_id=5&mid=7&x=1#top`, [GOODS, { sku_id: '5', mid: '7' }]],
    [`http://shop.test${GOODS}?from=%E4%B8%AD+x&&=2&type&sku_id=%E4%B8`, [GOODS, { from: '中 x', type: '', sku_id: '%E4%B8' }]],
    [`https://shop.test:8080${GOODS}?sku_id=5`, 'external'],
    ['https://shop.test/app/pages/setting/index', 'unknown_path'],
    [`https://shop.test?next=${GOODS}`, 'unknown_path'],
    ['https://', 'external'],
    ['https://news.test/a', 'external'],
  ])('%j leads to %j', (text, target) => {
    expect(leads(text)).toEqual(target)
  })

  it('follows what the server allows, but not to pages that this app lacks', () => {
    const rules = config([{ path: `${GOODS.slice(1)}/`, passthrough: [' * '] }, { path: '/addon/none/pages/index' }, null, { path: ' ' }], [{ domain: ' *.News.test ' }, 5])
    expect(leads(`https://shop.test${GOODS}?x=1`, rules)).toEqual([GOODS, { x: '1' }])
    expect(leads('https://shop.test/addon/none/pages/index', rules)).toBe('unknown_path')
    expect(leads(' https://a.news.test/b?c=1 ', rules)).toEqual(['https://a.news.test/b?c=1'])
    expect(leads('https://news.test/', rules)).toBe('external')
    expect(leads('https://evil.test\\@a.news.test', rules)).toBe('external')
  })

  it('takes the rules in force, and remembers who sent the link', () => {
    const link = 'https://shop.test/app/pages/member/contact?mid=7&from=poster'
    expect([parseScanResult(link).type, phone.storage.has('pid')]).toEqual(['unknown', false])
    applyScanConfig(config([{ path: '/app/pages/member/contact' }]))
    expect(parseScanResult(link)).toEqual({ type: 'url', raw: link, target: { path: '/app/pages/member/contact', params: {} } })
    expect([phone.storage.get('pid'), phone.storage.get('fenxiao_source')]).toEqual(['7', 'poster'])
    parseScanResult(`https://shop.test${GOODS}?mid=`)
    expect(phone.storage.get('pid')).toBe('7')
    applyScanConfig(null)
  })
})

it('joins the keys of one page', () => {
  const { internal } = buildScanRules([{ path: '/a', passthrough: ['x', 'y'] }, { path: '/b', passthrough: ['*'] }], config([
    { path: 'a/', passthrough: ['z', 'x', '', null] }, { path: '/b', passthrough: ['x'] }, { path: '/A' },
  ]))
  expect([...internal]).toEqual([
    ['/a', { passthrough: ['x', 'y', 'z'] }], ['/b', { passthrough: ['*'] }], ['/A', { passthrough: [] }],
  ])
})

it.each([
  [' HTTPS://Shop.Test:443/a', 'shop.test'],
  ['//shop.test:80?a', 'shop.test'],
  ['http://shop.test:8080#a', 'shop.test:8080'],
  ['https://me:secret@shop.test/@other.test', 'shop.test'],
  ['https://evil.test\\@shop.test', ''],
  ['https:///shop.test', ''],
  ['ftp://shop.test', ''],
  ['shop.test/a//b', ''],
])('the host of %j is "%s"', (url, host) => {
  expect(extractHost(url)).toBe(host)
})

it.each([
  ['a.pets.test', '*.pets.test', true],
  ['b.a.pets.test:443', ' *.PETS.test', true],
  ['pets.test', '*.pets.test', false],
  ['evilpets.test', '*.pets.test', false],
  ['evil.test%2f.a.pets.test', '*.pets.test', false],
  ['evil.test／.a.pets.test', '*.pets.test', false],
  ['pets.test', 'pets.test', true],
  ['a.pets.test', 'pets.test', false],
  ['pets.test', '*.test', false],
  ['a.pets..test', '*.pets..test', false],
  ['a.b.test', '*.*.test', false],
  ['localhost', 'localhost', false],
  ['pets.test/a', 'pets.test', false],
  ['', '*.pets.test', false],
])('the host "%s" under the rule "%s": %s', (host, rule, matches) => {
  expect(matchDomainRule(host, rule)).toBe(matches)
})
