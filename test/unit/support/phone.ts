import { demo, NO_ANSWER, WORLD } from '../../../demo/server'
import { endWorld, worldOf, type Trouble } from '../../../demo/world'

type Options = Record<string, unknown>
type Callback = (result: unknown) => void

interface Page {
  route: string
  options: Record<string, string>
  $page: { fullPath: string }
}

/** Stands in for the phone: what the app asked of it, and what it answers. */
export const phone = {
  storage: new Map<string, unknown>(),
  /** Every call that asks the phone for something, in order; storage and requests are left out. */
  calls: [] as { name: string, options: Options }[],
  /** What a call answers, by its name: a result, or an Error for a failure with its message. */
  answers: {} as Record<string, unknown>,
  pages: [] as Page[],

  /** The options of all calls of this name. */
  asked: (name: string) => phone.calls.filter(call => call.name === name).map(call => call.options),
  /** The texts of all toasts so far. */
  toasts: () => phone.asked('showToast').map(({ title }) => title),

  /** A fresh phone on its home page, in a fresh demo world. */
  reset() {
    phone.storage.clear()
    phone.calls.length = 0
    phone.answers = {}
    phone.pages = [pageOf('/app/pages/index/index')]
    listeners.clear()
    endWorld(WORLD_ID)
    run++
  },
}

const WORLD_ID = 'unit'
/** Which test it is: what a former one has asked for is answered to nobody. */
let run = 0

/** The demo shop as this test file's phone sees it. */
export const shop = {
  /** From now on these requests run into trouble, and no others. */
  trouble: (...troubles: Trouble[]) => void (worldOf(WORLD_ID).troubles = troubles),
  /** The requests so far, all or those to one path. */
  log: (path?: string) => worldOf(WORLD_ID).log.filter(request => !path || request.path === path),
  clearLog: () => void (worldOf(WORLD_ID).log.length = 0),
}

/** Tells the caller the result as the framework does: to its callbacks, or as a promise when it gave none. */
function settle(name: string, options: Options, result: unknown) {
  const failed = result instanceof Error
  const told = failed
    ? { errMsg: `${name}:fail${result.message && ` ${result.message}`}`, ...result }
    : { errMsg: `${name}:ok`, ...result as object }
  const { success, fail, complete } = options as Record<string, Callback | undefined>
  const first = failed ? fail : success
  first?.(told)
  complete?.(told)
  if (success || fail || complete) return
  return failed ? Promise.reject(told) : Promise.resolve(told)
}

const ask = (name: string) => (options: Options = {}) => {
  phone.calls.push({ name, options })
  return settle(name, options, phone.answers[name] ?? {})
}

function pageOf(url: string): Page {
  const [path = '', search] = url.split('?')
  return { route: path.replace(/^\//, ''), options: Object.fromEntries(new URLSearchParams(search)), $page: { fullPath: url } }
}

const navigate = (name: string, move: (options: Options) => void) => (options: Options = {}) => {
  phone.calls.push({ name, options })
  const answer = phone.answers[name] ?? {}
  if (!(answer instanceof Error)) move(options)
  return settle(name, options, answer)
}

async function send(name: string, url: string, init: RequestInit, options: Options) {
  const asked = run
  const aborted = new Promise<Error>(resolve => init.signal?.addEventListener('abort', () => resolve(new Error('abort'))))
  const late = new Promise<Error>((resolve) => {
    if (options.timeout) setTimeout(() => resolve(new Error('timeout')), Number(options.timeout))
  })
  const answer = (async () => {
    const reply = await demo.request(new URL(url, 'http://demo.shop').href, {
      ...init,
      headers: { ...options.header as Record<string, string>, ...init.headers as Record<string, string>, [WORLD]: WORLD_ID },
    })
    if (reply.headers.has(NO_ANSWER)) return new Error('')
    const text = await reply.text()
    return { statusCode: reply.status, header: Object.fromEntries(reply.headers), text }
  })()
  const result = await Promise.race([answer, aborted, late])
  if (asked !== run) return new Promise(() => {})
  if (result instanceof Error) return settle(name, options, result)
  const { text, ...rest } = result
  let data: unknown = text
  try {
    if (name === 'request') data = JSON.parse(text)
  }
  catch { /* stays text */ }
  return settle(name, options, { ...rest, data })
}

/** A request that can be taken back, as the framework gives it. */
function task(start: (signal: AbortSignal) => Promise<unknown>, options: Options) {
  const controller = new AbortController()
  const done = start(controller.signal)
  const called = options.success || options.fail || options.complete
  return Object.assign(called ? {} : done, { abort: () => controller.abort(), onProgressUpdate: () => {} })
}

const listeners = new Map<string, Set<Callback>>()

const calls = {
  getStorageSync: (key: string) => structuredClone(phone.storage.get(key) ?? ''),
  setStorageSync: (key: string, value: unknown) => void phone.storage.set(key, structuredClone(value)),
  removeStorageSync: (key: string) => void phone.storage.delete(key),
  clearStorageSync: () => phone.storage.clear(),
  getStorageInfoSync: () => ({ keys: [...phone.storage.keys()], currentSize: 0, limitSize: 0 }),
  setStorage: (options: Options) => {
    phone.storage.set(String(options.key), structuredClone(options.data))
    return settle('setStorage', options, {})
  },
  getStorage: (options: Options) => settle('getStorage', options, phone.storage.has(String(options.key))
    ? { data: structuredClone(phone.storage.get(String(options.key))) }
    : new Error('data not found')),
  removeStorage: (options: Options) => {
    phone.storage.delete(String(options.key))
    return settle('removeStorage', options, {})
  },

  request: (options: Options) => task((signal) => {
    const method = String(options.method ?? 'GET').toUpperCase()
    const url = new URL(String(options.url), 'http://demo.shop')
    if (method === 'GET') {
      for (const [name, value] of Object.entries(options.data ?? {})) url.searchParams.set(name, String(value))
    }
    const body = method === 'GET' || options.data === undefined ? undefined : JSON.stringify(options.data)
    return send('request', url.href, { method, body, signal, headers: { 'content-type': 'application/json' } }, options)
  }, options),
  uploadFile: (options: Options) => task((signal) => {
    const body = new FormData()
    const files = options.files as { name: string, file: File }[] | undefined
    for (const { name, file } of files ?? []) body.append(name, file)
    if (!files) body.append(String(options.name), new File(['picture'], String(options.filePath), { type: 'image/png' }))
    for (const [name, value] of Object.entries(options.formData ?? {})) body.append(name, String(value))
    return send('uploadFile', String(options.url), { method: 'POST', body, signal }, options)
  }, options),

  navigateTo: navigate('navigateTo', ({ url }) => void phone.pages.push(pageOf(String(url)))),
  redirectTo: navigate('redirectTo', ({ url }) => void phone.pages.splice(-1, 1, pageOf(String(url)))),
  reLaunch: navigate('reLaunch', ({ url }) => void (phone.pages = [pageOf(String(url))])),
  switchTab: navigate('switchTab', ({ url }) => void (phone.pages = [pageOf(String(url))])),
  navigateBack: navigate('navigateBack', ({ delta = 1 }) =>
    void phone.pages.splice(Math.max(1, phone.pages.length - Number(delta)))),

  $on: (name: string, run: Callback) => void listeners.set(name, (listeners.get(name) ?? new Set()).add(run)),
  $once: (name: string, run: Callback) => {
    const once: Callback = (value) => {
      calls.$off(name, once)
      run(value)
    }
    calls.$on(name, once)
  },
  $off: (name: string, run?: Callback) => void (run ? listeners.get(name)?.delete(run) : listeners.delete(name)),
  $emit: (name: string, value?: unknown) => [...listeners.get(name) ?? []].forEach(run => run(value)),

  arrayBufferToBase64: (bytes: ArrayBuffer) => Buffer.from(bytes).toString('base64'),

  getLocale: () => phone.answers.getLocale ?? 'zh-Hans',
  getSystemInfoSync: () => ({
    platform: 'android', uniPlatform: 'app', windowWidth: 375, windowHeight: 812, screenWidth: 375, screenHeight: 812,
    statusBarHeight: 24, pixelRatio: 2, safeAreaInsets: { top: 24, bottom: 0, left: 0, right: 0 },
    ...phone.answers.getSystemInfoSync as object,
  }),
  getDeviceInfo: () => ({ platform: 'android', ...phone.answers.getSystemInfoSync as object }),
  upx2px: (length: number) => length / 2,
  /** Measures of the page; longer than the screen unless a test says otherwise. */
  createSelectorQuery: () => {
    const query = { exec: () => {}, selectViewport: () => ({ fields }) }
    const fields = (_wanted: object, tell: Callback) => {
      tell({ height: 812, scrollHeight: 4000, ...phone.answers.viewport as object })
      return query
    }
    return query
  },
}

// Whatever else the app asks is written down and succeeds, unless the test gives another answer.
const uni = new Proxy<Record<string, unknown>>(calls, {
  get: (known, name: string) => known[name] ?? (known[name] = ask(name)),
})

Object.assign(globalThis, { uni, getCurrentPages: () => phone.pages, getApp: () => ({ globalData: {} }) })
phone.reset()
