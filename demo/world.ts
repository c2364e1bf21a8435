/** What one browser did and what it is to run into. Every browser has its own. */
export interface World {
  id: string
  state: Map<symbol, unknown>
  logins: number
  endedTokens: Set<string>
  troubles: Trouble[]
  log: LoggedRequest[]
}

/** Something that goes wrong for the requests to `path` (without "/api/"; "*" stands for any text). */
export interface Trouble {
  path: string
  method?: string
  /** How often; without it always. */
  times?: number
  /** The request does its work before the rest of this happens: the answer is lost or late, but not what it did. */
  done?: boolean
  /** Milliseconds before the answer, whatever that is. */
  late?: number
  /** The connection breaks without an answer. */
  noAnswer?: boolean
  /** The envelope carries this code and `msg`. */
  code?: number
  msg?: string
  /** The answer is this text instead of JSON. */
  text?: string
  /** The HTTP status of the answer. */
  status?: number
  /** The envelope is a success with this data. */
  data?: unknown
  /** A body over so many kilobytes is refused with status 413. */
  uploadLimitKB?: number
}

export interface LoggedRequest {
  method: string
  /** Without "/api/" and without the query. */
  path: string
  query: Record<string, unknown>
  body: unknown
  headers: Record<string, string>
}

const worlds = new Map<string, World>()
const MOST_WORLDS = 300

export function worldOf(id: string): World {
  const world = worlds.get(id) ?? { id, state: new Map(), logins: 0, endedTokens: new Set(), troubles: [], log: [] }
  // The last used stands last; the first goes when there are too many.
  worlds.delete(id)
  worlds.set(id, world)
  if (worlds.size > MOST_WORLDS) worlds.delete(worlds.keys().next().value!)
  return world
}

export const endWorld = (id: string) => worlds.delete(id)

/** Takes the first trouble that fits, and counts it. */
export function troubleFor(world: World, method: string, path: string): Trouble | undefined {
  const trouble = world.troubles.find(({ times = Infinity, ...trouble }) =>
    times > 0
    && (!trouble.method || trouble.method.toUpperCase() === method)
    && new RegExp(`^${trouble.path.split('*').map(part => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&')).join('.*')}$`).test(path))
  if (trouble?.times) trouble.times--
  return trouble
}
