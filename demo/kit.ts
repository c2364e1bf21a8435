import type { Context, Hono } from 'hono'
import { memberSeed, type DemoMember } from './data/members'
import type { World } from './world'

export type { DemoMember }
export interface DemoEnv { Variables: { world: World } }
export type Api = Hono<DemoEnv>
/** What a handler gets; from it come the query, the body, the member and the state of the world. */
export type Call = Context<DemoEnv>

const envelope = (code: number, msg: string, data: unknown) => Response.json({ code, msg, data })

export const ok = (data: unknown = null, msg = '操作成功') => envelope(1, msg, data)

/** A refusal with its message; give it back or throw it. */
export const fail = (msg: string, code = 0, data: unknown = null) => envelope(code, msg, data)

/** What a feature remembers, for each world on its own and made anew from `seed` at the first use. */
export function worldState<T>(seed: (world: World) => T): (call: Call) => T {
  const key = Symbol('state')
  return (call) => {
    const { state } = call.get('world')
    if (!state.has(key)) state.set(key, structuredClone(seed(call.get('world'))))
    return state.get(key) as T
  }
}

type Fields = Record<string, string>

/** The query text as the app writes it: `a=1&b[c]=2&d[0]=3` → { a: '1', b: { c: '2' }, d: ['3'] }. */
export function readQuery(search: string): Record<string, unknown> {
  const root: Record<string, unknown> = {}
  for (const [name, value] of new URLSearchParams(search)) {
    const keys = [name.split('[')[0]!, ...[...name.matchAll(/\[([^\]]*)\]/g)].map(match => match[1]!)]
    let place = root
    for (const key of keys.slice(0, -1)) place = (place[key] ??= {}) as Record<string, unknown>
    place[keys.at(-1)!] = value
  }
  return withLists(root) as Record<string, unknown>
}

/** Records whose keys are 0, 1, 2 … become lists. */
function withLists(value: unknown): unknown {
  if (typeof value !== 'object' || !value) return value
  const entries = Object.entries(value).map(([key, item]) => [key, withLists(item)] as const)
  return entries.length && entries.every(([key], index) => key === String(index))
    ? entries.map(([, item]) => item)
    : Object.fromEntries(entries)
}

export const query = <T = Fields>(call: Call) => readQuery(new URL(call.req.url).search) as T

/** The JSON body; an empty record when there is none. */
export const body = async <T = Fields>(call: Call) => await call.req.json().catch(() => ({})) as T

/** One page of a list, as `page` (from 1) and `limit` (10) ask for it. */
export function rows<T>(list: T[], asked: { page?: unknown, limit?: unknown } = {}) {
  const page = Number(asked.page) || 1
  const limit = Number(asked.limit) || 10
  return {
    data: list.slice((page - 1) * limit, page * limit),
    total: list.length,
    current_page: page,
    per_page: limit,
    last_page: Math.ceil(list.length / limit),
  }
}

/** All members of the world; changes to them stay. */
export const members = worldState(() => memberSeed)

/** Opens a login and gives its token. */
export function login(call: Call, id: number): string {
  return `member-${id}-${++call.get('world').logins}`
}

/** Ends the login that the request came under. */
export const logout = (call: Call) => void call.get('world').endedTokens.add(call.req.header('token') ?? '')

/** The member whose token came with the request, or none. */
export function guestOrMember(call: Call): DemoMember | undefined {
  const token = call.req.header('token') ?? ''
  if (call.get('world').endedTokens.has(token)) return undefined
  // Read from the token itself, so that a login outlives a restart of the demo.
  const id = Number(/^member-(\d+)-/.exec(token)?.[1])
  return members(call).find(member => member.member_id === id && !member.end_time)
}

/** The logged-in member; without one the request ends with "login expired". */
export function member(call: Call): DemoMember {
  const found = guestOrMember(call)
  if (!found) throw fail('请先登录', 401)
  return found
}

/** The address of a drawing in demo/pictures, as the server would name an uploaded file: `picture('goods/bowl.svg')`. */
export const picture = (name: string) => `upload/${name}`

/** The shop's clock is eight hours ahead of UTC, wherever the demo runs. */
const SHOP_ZONE = 8 * 3600_000

/** A moment as the server writes it, "2025-03-08 09:30:00", `days` from now. */
export const moment = (days = 0) => new Date(Date.now() + SHOP_ZONE + days * 86400_000).toISOString().slice(0, 19).replace('T', ' ')
