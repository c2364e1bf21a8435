import { computed } from 'vue'
import { captureReferrer } from '@/app/referral'
import { getSiteH5Url } from '@/stores/siteAddress'
import { useSystemStore } from '@/stores/system'
import type { ScanConfig } from '@/stores/system/scan'
import { untilIdle, withDeadline } from '@/utils/async'
import { decode } from '@/routing/navigation'
import { hasPage } from '@/routing/pageTable'

type Params = Record<string, string>

interface Target { path: string; params: Params }

/** Which links the scanner may open. */
export interface ScanRules {
  /** The pages of the shop's own site by their path, each with the query keys that it may get; "*" stands for all. */
  internal: Map<string, { passthrough: string[] }>
  /** Host names of other sites; "*.example.com" stands for all below that one. */
  external: string[]
}

export type ScanOutcome = { raw: string } & (
  | { type: 'verify' | 'url'; target: Target }
  | { type: 'external_webview'; rawUrl: string }
  | { type: 'unknown'; reason: 'unknown_path' | 'external' | 'plain' | 'wechat_mp_code' }
)

/** What can be opened without a word from the server. */
export const scanPassthroughRoutes: ScanConfig['internal'] = [
  { path: '/addon/shop/pages/coupon/detail', passthrough: ['coupon_id', 'mid'] },
  { path: '/addon/shop/pages/goods/detail', passthrough: ['sku_id', 'mid', 'from', 'type'] },
  { path: '/addon/shop/pages/point/detail', passthrough: ['id', 'mid', 'from'] },
  { path: '/addon/shop/pages/index', passthrough: ['mid', 'from'] },
  { path: '/addon/ai_member_card/pages/card/purchase', passthrough: ['card_id', 'invite_member_id', 'mid', 'from'] },
  { path: '/addon/svip_card/pages/card/purchase', passthrough: ['card_id', 'invite_member_id', 'mid', 'from'] },
  { path: '/addon/ai_point_card/pages/card/purchase', passthrough: ['card_id', 'invite_member_id', 'mid', 'from'] },
  { path: '/addon/ai_member_card/pages/card_secret/activate', passthrough: ['share_code'] },
  { path: '/addon/svip_card/pages/card_secret/activate', passthrough: ['share_code'] },
  { path: '/addon/ai_point_card/pages/card_secret/activate', passthrough: ['share_code'] },
  { path: '/app/pages/friendspay/money', passthrough: ['id', 'type'] },
  { path: '/addon/friend_help/pages/goods/detail', passthrough: ['fhid', 'lid'] },
  { path: '/addon/pintuan/pages/goods/detail', passthrough: ['ptid', 'gid'] },
  { path: '/addon/seckill/pages/goods/detail', passthrough: ['sku_id', 'seckill_id'] },
  { path: '/addon/shop_giftcard/pages/receive_info', passthrough: ['give_id', 'g', 'l', 'mid'] },
  { path: '/addon/invitation_direct/pages/invitation/landing', passthrough: ['mid'] },
]

/** Takes what the server sends as it is: entries that make no sense are skipped. */
export function buildScanRules(table: ScanConfig['internal'], config: ScanConfig | null): ScanRules {
  const internal: ScanRules['internal'] = new Map()
  for (const entry of [...table, ...records<ScanConfig['internal'][number]>(config?.internal)]) {
    const path = textOf(entry.path)
    if (!path) continue
    const key = trimPath(path.replace(/^(?=[^/])/, '/'))
    const known = internal.get(key)?.passthrough ?? []
    internal.set(key, { passthrough: normalizePassthrough([...known, ...normalizePassthrough(entry.passthrough)]) })
  }
  const domains = records<ScanConfig['external'][number]>(config?.external).map(({ domain }) => textOf(domain).toLowerCase())
  return { internal, external: [...new Set(domains)].filter(Boolean) }
}

const textOf = (value: unknown) => String(value ?? '').trim()

const records = <Entry extends object>(list: unknown): Entry[] =>
  (Array.isArray(list) ? list.filter(entry => typeof entry === 'object' && entry && !Array.isArray(entry)) : [])

const trimPath = (path: string) => path.replace(/(.)\/$/, '$1')

export function normalizePassthrough(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  const keys = list.map(textOf)
  return keys.includes('*') ? ['*'] : [...new Set(keys)].filter(Boolean)
}

export function filterPassthroughParams(params: Params, passthrough: string[]): Params {
  const keys = normalizePassthrough(passthrough)
  return Object.fromEntries(Object.entries(params).filter(([key]) => keys[0] === '*' || keys.includes(key)))
}

const withoutUsualPort = (host: string) => host.replace(/:(80|443)$/, '')

/** The host that a web view would open; empty for what is no web address, or not the same one to all of them. */
export function extractHost(url: string): string {
  const [start, ...rest] = url.trim().split('//')
  if (!rest.length || !/^(https?:)?$/i.test(start)) return ''
  const place = rest.join('//').split(/[/?#]/)[0]
  // Some read "\" as "/", others as a letter of the name before "@".
  if (place.includes('\\')) return ''
  return withoutUsualPort(place.slice(place.lastIndexOf('@') + 1).toLowerCase())
}

/** Two names at least: a rule for all of "com" would let everybody in. */
const DOMAIN_RULE = /^(\*\.)?[^.*:/\s]+(\.[^.*:/\s]+)+$/

export function matchDomainRule(host: string, rule: string): boolean {
  const name = withoutUsualPort(host.trim().toLowerCase())
  const domain = rule.trim().toLowerCase()
  if (!DOMAIN_RULE.test(domain)) return false
  if (!domain.startsWith('*')) return name === domain
  // Names alone in front of it: "evil.example%2F.a.example" is none, and no web view is to make sense of it.
  const end = domain.slice(2)
  return name.endsWith(end) && /^([\w-]+\.)+$/.test(name.slice(0, -end.length))
}

// The browser's start has no use for them.
let rules = /* @__PURE__ */ buildScanRules(scanPassthroughRoutes, null)

/** Adds what the server allows. */
export function applyScanConfig(config: ScanConfig | null) {
  rules = buildScanRules(scanPassthroughRoutes, config)
}

/** How long a link waits for them. */
const RULES_MS = 5000

/** Those of the last run first: the server may take its time. */
export async function loadScanRules() {
  const stored: unknown = uni.getStorageSync('scan_config')
  if (stored && typeof stored === 'object') applyScanConfig(stored as ScanConfig)
  const system = useSystemStore()
  await system.getScanConfigFn()
  applyScanConfig(system.scanConfig)
  // Which site is the shop's own belongs to them.
  await untilIdle(computed(() => !system.site))
}

/** What `find` finds by all rules that the server has ever told, and where that is nothing, by its newest ones. */
export async function findByRules<Found>(find: () => Found | undefined, loaded: Promise<void>): Promise<Found | undefined> {
  const wait = () => withDeadline(loaded, RULES_MS, undefined)
  if (!uni.getStorageSync('scan_config')) await wait()
  return find() ?? wait().then(find)
}

/** The page of the app that a path with its query leads to, if the rules allow it. Remembers who sent the link. */
export function findPage(place: string, { internal } = rules): Target | undefined {
  const [address, ...query] = place.split('#')[0].split('?')
  const path = trimPath(address || '/')
  const rule = internal.get(path)
  // The server's rules may be ahead of this version of the app.
  if (!rule || !hasPage(path)) return undefined
  const params = readParams(query.join('?'))
  void captureReferrer({ query: params })
  return { path, params: filterPassthroughParams(params, rule.passthrough) }
}

/** Where a scanned text leads: by the rules in force, or by those of a configuration. */
export function parseScanResult(text?: string | null, config?: ScanConfig | null): ScanOutcome {
  const raw = text ?? ''
  const code = raw.trim()
  const unknown = (reason: (ScanOutcome & { type: 'unknown' })['reason']): ScanOutcome => ({ type: 'unknown', raw, reason })

  if (/^[\da-f]{32}$/i.test(code)) return { type: 'verify', raw, target: { path: '/app/pages/verify/verify', params: { code } } }
  if (!/^https?:\/\//i.test(code)) return unknown(code ? 'plain' : 'wechat_mp_code')

  const host = extractHost(code)
  if (!host) return unknown('external')
  const allowed = config === undefined ? rules : buildScanRules(scanPassthroughRoutes, config)
  if (host !== extractHost(getSiteH5Url())) {
    return allowed.external.some(rule => matchDomainRule(host, rule)) ? { type: 'external_webview', raw, rawUrl: code } : unknown('external')
  }

  const target = findPage(code.replace(/^.*?\/\/[^/?#]*/, ''), allowed)
  return target ? { type: 'url', raw, target } : unknown('unknown_path')
}

function readParams(query: string): Params {
  const pairs = query.split('&').map((piece) => {
    const [key, ...value] = piece.split('=')
    return [decode(key), decode(value.join('=').replace(/\+/g, ' '))]
  })
  return Object.fromEntries(pairs.filter(([key]) => key))
}
