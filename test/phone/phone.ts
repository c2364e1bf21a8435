/*
 * Runs the built app's script in a Node VM context that is given the objects a phone would offer,
 * so that a test can open pages, read their text and raise the phone's events. startPhone builds
 * those objects, opens the first view, runs the config script, the framework bundle and the app's
 * script in that order, and returns the means to drive the result. The script registers listeners
 * in one shared table, and fire calls them by name. Storage, views and the list of errors last as
 * long as the phone does. With a Screen the pages are drawn as well; without one their readiness
 * is reported from here.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { createContext, runInContext } from 'node:vm'
import { buildSync } from 'esbuild'
import { harmonyCalls, type HarmonySystem } from './harmony'

type Listener = (event: unknown) => void
type Pairs = Record<string, unknown>
interface Request { method: string, url: string, headers: Record<string, string>, body?: string }
interface ViewNode { nodeName: string, childNodes: ViewNode[], _text: string | null, attributes: Pairs }

const find = createRequire(import.meta.url).resolve
const framework = (name: string) => find(`@dcloudio/${name}`)

/** The framework's half that a phone brings along, where it runs the app's script beside the web view. */
const frameworkHalf = (onHarmony: boolean) => buildSync({
  stdin: {
    resolveDir: import.meta.dirname,
    contents: `
      import * as vue from 'vue'
      import { initApp } from '${framework('uni-app-plus/dist/uni.vue.js')}'
      import plusService from '${framework('uni-app-plus/dist/uni.runtime.esm.js')}'
      ${onHarmony ? `import service, { defineAsyncApi } from '${framework('uni-app-harmony/dist/uni.runtime.esm.js')}'` : 'const service = plusService'}
      const createVueApp = (...root) => {
        const app = vue.createVueApp(...root)
        initApp(app)
        const { mount } = app
        app.mount = place => service.__registerApp(mount(place))
        return app
      }
      export const Vue = { ...vue, createVueApp }
      export const uni = ${onHarmony ? '{ ...harmonyCalls(defineAsyncApi, plusService.uni), ...service.uni }' : 'service.uni'}
      export const { UniServiceJSBridge, getApp, getCurrentPages, __definePage } = service`,
  },
  bundle: true,
  write: false,
  format: 'iife',
  globalName: 'base',
  // What the phone gives the framework isn't all there for the app.
  define: { 'process.env.NODE_ENV': '"production"', 'plus': 'system' },
  alias: { vue: framework('uni-app-vue/dist/vue.runtime.esm.prod.js') },
}).outputFiles[0]!.text

/** What came into the language after the oldest phones. */
const LATER = {
  'Array.prototype': ['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with'],
  'String.prototype': ['at', 'replaceAll'],
  'Object': ['hasOwn', 'groupBy'],
  'Promise': ['any', 'withResolvers'],
  'this': ['BigInt', 'WeakRef', 'globalThis'],
}

/** The parts of `plus`. HarmonyOS has none for the app, and only an Android the last one. */
const PARTS = [
  'accelerometer', 'audio', 'barcode', 'bluetooth', 'camera', 'contacts', 'device', 'downloader', 'fingerprint', 'gallery', 'geolocation', 'globalEvent',
  'ibeacon', 'io', 'key', 'maps', 'messaging', 'nativeObj', 'nativeUI', 'navigator', 'networkinfo', 'oauth', 'orientation', 'os', 'payment', 'proximity',
  'push', 'runtime', 'screen', 'share', 'speech', 'sqlite', 'storage', 'stream', 'uploader', 'video', 'webview', 'zip', 'android',
]

/** Whatever the app needs no answer from. */
const nothing: unknown = new Proxy(() => {}, { get: (_, name) => (typeof name === 'symbol' || name === 'then' ? undefined : nothing) })
/**
 * A known member wins even if its value is undefined, because the test is whether the name exists.
 * The rest can be read to any depth and called, but such a call gives undefined, so a chain can't
 * go on behind it.
 */
export const withRest = (known: Pairs): Pairs => new Proxy(known, { get: (_, name) => (name in known ? known[String(name)] : nothing) })

export type Device = 'android' | 'ios' | 'harmony'
/**
 * Android and iOS share one build. The path is relative, so the tests have to start in the
 * project's root.
 */
export const buildFor = (device: Device) => `dist/build/${device === 'harmony' ? 'app-harmony' : 'app'}`

export interface ViewStyle { titleNView?: { type?: string, titleText?: string, autoBackButton?: boolean } }
/** What draws the pages, and what only somebody before the screen needs. */
export interface Screen {
  /**
   * startPhone keeps this very object and writes new sizes into it, so whoever holds it sees them
   * too.
   */
  size: { width: number, height: number }
  online: boolean
  errors: string[]
  /** What pages tell the app. */
  hear: (message: unknown) => void
  /**
   * Methods given beside show replace the silent ones that startPhone puts on a view.
   */
  openView: (id: string, style: ViewStyle) => { show: () => void }
  /**
   * A part named here replaces the default part of that name as a whole: the two are not merged.
   */
  services: Pairs
  disk: Pick<HarmonySystem, 'files' | 'packed'>
}

interface Surroundings {
  /** Answers what the app asks of its server. */
  fetch: (path: string, request: RequestInit) => Promise<Response>
  /**
   * Copied into a Map at the start, so what the app stores later doesn't show up in this object.
   */
  stored?: Record<string, string>
  /** Without one, pages are made but not drawn, and no time passes for them. */
  screen?: Screen
}

/** Starts the built app. */
export function startPhone(device: Device, { fetch, stored = {}, screen }: Surroundings) {
  // HarmonyOS counts as Android here; getSystemInfoSync is where it gets its own name.
  const os = device === 'ios' ? 'iOS' : 'Android'
  const size = screen?.size ?? { width: 390, height: 844 }
  const errors: string[] = screen?.errors ?? []
  const listeners: Record<string, Listener[]> = {}
  const events = { addEventListener: (name: string, listener: Listener) => void (listeners[name] ??= []).push(listener) }
  // An event without listeners is dropped silently. Listeners run at once and in the order they
  // were added, before fire returns.
  const fire = (name: string, event: unknown) => listeners[name]?.forEach(listener => listener(event))
  // The phone's delays are animations and waits for the web view.
  const soon = screen ? setTimeout : (run: () => void, delay = 0) => setTimeout(run, delay / 20)
  // From here on the messages of drawn pages take the same road as the readiness that openView
  // reports itself.
  if (screen) screen.hear = message => fire('plusMessage', { data: message })

  const views: Record<string, unknown> = {}
  // Without a drawn view nobody would send onWebviewReady, so it is sent from here, and later than
  // this call, when the view is already entered in views. The order of the spreads matters: silent
  // methods first, then those of the drawn view, then the ones that have to hold in both cases.
  const openView = (_path: string, id: string, style: ViewStyle = {}) => {
    const drawn = screen?.openView(id, style)
    if (!drawn) soon(() => fire('plusMessage', { data: { type: 'subscribeHandler', args: { type: 'onWebviewReady', data: {}, pageId: id } } }))
    const methods = ['evalJS', 'setStyle', 'hide', 'close', 'endPullToRefresh'].map(name => [name, () => {}])
    return views[id] = {
      ...Object.fromEntries(methods),
      // The name carries no view id, so page.resize reaches the listeners of every view that asked
      // for it, not just those of the page on top.
      addEventListener: (name: string, listener: Listener) => events.addEventListener(`page.${name}`, listener),
      ...drawn,
      id,
      children: () => [],
      getStyle: () => style,
      getSafeAreaInsets: () => ({ top: 47, bottom: 34 }),
      // Stands after the spread and so covers the drawn view's show, which it calls itself. The
      // callback comes through soon even if nothing is drawn, so it never runs before show has
      // returned.
      show(_animation?: string, _duration?: number, shown = () => {}) {
        drawn?.show()
        soon(shown)
      },
    }
  }
  // A reply such as 404 still arrives with its status and its body. Status -1 is for a fetch that
  // was rejected, as when the network is away.
  const answer = ({ url, method, headers, body }: Request, tell: (answer: unknown) => void) => {
    void fetch(url, { method, headers, body }).then(
      async reply => tell({ ok: reply.ok, status: reply.status, data: await reply.text(), headers: {} }),
      () => tell({ ok: false, status: -1 }),
    )
  }

  let running = true
  const storage = new Map(Object.entries(stored))
  // The proxy catches reading alone, so followLink can assign arguments and the app reads the new
  // value back. Quitting is merely noted: the script itself goes on.
  const runtime = withRest({ arguments: '', version: '1.0.0', quit: () => { running = false } })
  /** How HarmonyOS tells the link that has opened the app. */
  let entry: Pairs = {}
  const known: Pairs = {
    screen: { scale: 3, getCurrentSize: () => ({ resolutionWidth: size.width, resolutionHeight: size.height }) },
    os: { name: os, version: '13.3', language: 'zh-CN' },
    runtime,
    navigator: withRest({
      // It tells so once, however often it is asked.
      closeSplashscreen() {
        fire('splashclosed', {})
        delete listeners.splashclosed
      },
      getSafeAreaInsets: () => ({ top: 47, bottom: 34, deviceBottom: 34 }),
      getOrientation: () => 0,
      isImmersedStatusbar: () => true,
      getStatusbarHeight: () => 47,
      getStatusBarStyle: () => 'dark',
    }),
    storage: withRest({
      getItem: (key: string) => storage.get(key) ?? null,
      setItem: (key: string, value: string) => storage.set(key, value),
      setItemAsync(key: string, value: string, done: () => void) {
        storage.set(key, value)
        done()
      },
      removeItem: (key: string) => storage.delete(key),
    }),
    webview: withRest({ create: openView, getWebviewById: (id: string) => views[id], getLaunchWebview: () => views[1] }),
    globalEvent: events,
    key: withRest(events),
    io: withRest({ convertLocalFileSystemURL: (path: string) => path }),
    audio: { createPlayer: () => withRest({}) },
    networkinfo: { CONNECTION_UNKNOW: 0, CONNECTION_NONE: 1, CONNECTION_WIFI: 3, getCurrentType: () => (screen?.online === false ? 1 : 3) },
    ...screen?.services,
  }
  // Parts without an entry in known become silent ones, so the app can call into them without a
  // fault.
  const system: Pairs = Object.fromEntries(PARTS.map(part => [part, known[part] ?? withRest({})]))
  // A silent part would still pass a test for its presence, so it has to be removed altogether.
  if (device !== 'android') delete system.android
  // What requireModule hands out by name. getRedirectInfo reads entry when it is called, and so
  // finds a link that followLink sets later.
  const modules: Pairs = {
    'plus': { ...device === 'harmony' && { getRedirectInfo: () => entry }, getLanguage: () => 'zh-CN', getSystemInfoSync: () => ({ osName: device === 'harmony' ? 'harmonyos' : os.toLowerCase(), appVersion: '1.0.0', appVersionCode: '100' }) },
    'globalEvent': events,
    'stream': { fetch: answer },
    'uni-tabview': withRest({ append: (_view: unknown, done: (result: Pairs) => void) => done({ code: 0 }) }),
  }
  // Warnings land here as well as errors, so a test that expects an empty list fails on either.
  // Errors are told with their stack, other values as text: ('a', 1) becomes "a 1".
  const complain = (...told: unknown[]) => void errors.push(told.map(one => (one as Error | null)?.stack ?? String(one)).join(' '))

  const weex = { requireModule: (name: string) => modules[name] ?? nothing, config: { env: { platform: os, scale: 3, deviceWidth: size.width * 3 } } }
  // Apart from the language itself, the script sees just the globals listed here. The context has
  // its own Array, Object and Promise, so what is deleted from them below stays in place for the
  // tests. Without a screen a timeout of 1000 ms takes 50, while intervals keep their length.
  const context = createContext({
    system,
    ...device !== 'harmony' && { plus: system },
    harmonyCalls: (define: never, android: never) => harmonyCalls(define, android, { ...system, ...screen?.disk } as unknown as HarmonySystem),
    weex,
    service: { register: (_name: string, { create }: { create: (id: string, env: Pairs) => { instance: Pairs } }) => Object.assign(context, create('', { weex }).instance) },
    exports: { platform: os },
    console: { log() {}, debug() {}, warn: complain, error: complain },
    setTimeout: soon, clearTimeout, setInterval, clearInterval,
    vp2px: (length: number) => length * 3,
    // The width counts as 720 units at three pixels a point: on a screen of 390, 720 gives 1170
    // and 360 gives 585.
    lpx2px: (length: number) => length / 720 * size.width * 3,
  })
  const run = (code: string): unknown => runInContext(code, context)
  const file = (name: string) => readFileSync(`${buildFor(device)}/${name}`, 'utf8')

  // Has to come before any script of the app or the framework, so that a use of these fails here
  // too. The pieces are joined by commas into one expression.
  if (device !== 'harmony') for (const [holder, names] of Object.entries(LATER)) run(names.map(name => `delete ${holder}.${name}`).join())
  // getLaunchWebview answers with view 1, so it has to exist before the scripts run.
  openView('', '1').show()
  run(file('app-config-service.js'))
  run('global = this')
  run(frameworkHalf(device === 'harmony'))
  // The bundle leaves its exports in the global named base; app-service.js, which runs next, finds
  // them as globals of their own.
  run('var { Vue, uni, UniServiceJSBridge, getApp, getCurrentPages, __definePage } = base')
  run(file('app-service.js'))

  const textOf = ({ childNodes, _text }: ViewNode): string => (_text ?? '') + childNodes.map(textOf).join(' ')
  // The node itself comes first, then its children in depth, so the first hit is the first in the
  // order of the page.
  const controls = (name: string, node: ViewNode): ViewNode[] => [...(node.nodeName === name ? [node] : []), ...node.childNodes.flatMap(child => controls(name, child))]
  // Asked anew each time, as the page on top changes. The code runs inside the context, where
  // Array.prototype.at may have been deleted, hence the slice.
  const content = () => run('getCurrentPages().slice(-1)[0].__page_container__') as ViewNode
  return {
    errors,
    stored: (key: string) => storage.get(key),
    allStored: () => Object.fromEntries(storage),
    isRunning: () => running,
    /** Takes the network away, or gives it back. */
    setOnline(online: boolean) {
      // Needs a screen. The state changes before the event, so a listener that asks for the
      // network type at once gets the new one.
      screen!.online = online
      fire('netchange', {})
    },
    /** A foldable is opened, or the keyboard takes room from the page. */
    tellSize(now: { width: number, height: number }) {
      // Written into the same object that getCurrentSize reads, and before the listeners hear of
      // it.
      Object.assign(size, now)
      fire('page.resize', now)
    },
    /** A link somewhere else on the phone leads to the app. */
    followLink(link: string) {
      // The link is laid down in both places, runtime.arguments and entry, before the event that
      // makes the app look for it.
      runtime.arguments = link
      entry = { appScheme: link, userAction: true }
      fire(device === 'harmony' ? 'resume' : 'newintent', {})
    },
    /** The phone's own key. */
    goBack: () => fire('backbutton', {}),
    /** The web page on top calls the app, if the phone gives it the means. */
    callFromWeb(name: string, arg: Pairs) {
      const [frame] = controls('WEB-VIEW', content())
      if (!frame) throw new Error('no web page')
      // Records reach the view as text.
      const styles = JSON.parse(String(frame.attributes['webview-styles'] ?? '{}').replace('json://', '')) as Pairs
      // A page without styles counts as allowed; just plusrequire "none" shuts it out, and then
      // the call vanishes without an error.
      if (styles.plusrequire !== 'none') fire('plusMessage', { data: { type: 'WEB_INVOKE_APPSERVICE', args: { data: { name, arg }, webviewIds: [] } } })
    },
    // Written as a JSON string, so quotes and backslashes in the address can't end the literal
    // early.
    open: (url: string) => run(`uni.reLaunch({ url: ${JSON.stringify(url)} })`) as Promise<unknown>,
    /** All texts of the page on top. */
    text: () => textOf(content()).replace(/\s+/g, ' '),
  }
}
