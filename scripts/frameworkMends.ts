import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { transformWithEsbuild, type Plugin } from 'vite'

interface Mend { file: RegExp, was: string, is: string }

const RUNTIME = /uni-h5-vue\/dist\/vue\.runtime\.esm\.js$/
const ROUTER = /vue-router\/dist\/vue-router\.mjs$/
const TEXT_FILTER = /(xss|cssfilter)\/lib\/default\.js$/
const COMPONENTS = /uni-h5\/dist\/uni-h5\.es\.js$/

/** Each has to pay for the care that it takes at every update of the framework: what saved a few milliseconds is no longer here. */
const MENDS: Mend[] = [
  // Memory: pages that were left are let go. Without these two a browser keeps every page of the visit.
  // A replaced page is forgotten by a mark on its node; of a page that was covered and shown again a copy got the mark.
  { file: RUNTIME, was: 'resetShapeFlag(current);', is: 'resetShapeFlag(current); resetShapeFlag(getInnerChild(instance.subTree));' },
  // Of several swipers, each took away the listeners of the last one only.
  { file: COMPONENTS, was: 'let __mouseMoveEventListener;\nlet __mouseUpEventListener;\nfunction useTouchtrack(element, method, useCancel) {', is: 'function useTouchtrack(element, method, useCancel) {\nlet __mouseMoveEventListener, __mouseUpEventListener;' },
  // Sheets that close: what stands in a slot is updated in part or as a whole, and changing from one to the other lost its elements. How it was drawn first decides now.
  { file: RUNTIME, was: 'instance.slots = toRaw(children);\n      def(children, "_", type);', is: 'def(children, "_", type);\n      instance.slots = optimized ? toRaw(children) : extend({}, children);' },
  { file: RUNTIME, was: 'const initSlots = (instance, children) => {', is: 'const initSlots = (instance, children, optimized) => {' },
  { file: RUNTIME, was: 'initSlots(instance, children);', is: 'initSlots(instance, children, optimized);' },
  { file: RUNTIME, was: 'function setupComponent(instance, isSSR = false) {', is: 'function setupComponent(instance, isSSR = false, optimized = false) {' },
  { file: RUNTIME, was: '      setupComponent(instance);', is: '      setupComponent(instance, false, optimized);' },
  { file: RUNTIME, was: 'extend(slots, children);\n        if (!optimized && type === 1) {\n          delete slots._;\n        }', is: 'const { _: _flag, ...filled } = children;\n        extend(slots, optimized ? children : filled);' },
  // Safety: a web page in the app's web view could open any page of the app by a message, whoever's it was.
  { file: COMPONENTS, was: 'evt.data.type === WEB_INVOKE_APPSERVICE', is: 'evt.data.type === WEB_INVOKE_APPSERVICE && evt.origin === location.origin' },
  // A way home: a page that takes the place of the only one had no arrow: who comes by a link and logs in was shut in there. The arrow leads home.
  { file: COMPONENTS, was: 'pageMeta.isEntry = true;\n      pageMeta.isQuit = true;', is: 'pageMeta.isEntry = true;' },
  // Read aloud: the arrow back was a drawing without a name.
  { file: COMPONENTS, was: '"class": "uni-page-head-btn",\n', is: '"class": "uni-page-head-btn", role: "button", "aria-label": getLocale() === "en" ? "Back" : "返回",\n' },
  // Speed: a picture is drawn as soon as the browser has it. Without this the page is told first, and draws it in another turn.
  { file: COMPONENTS, was: 'img.src = src;\n  };\n  const resetImage', is: 'state2.imgSrc ||= src;\n    img.src = src;\n  };\n  const resetImage' },
  // Speed: where an event came from is looked up when somebody asks. Without this every event lays the page out once more: 22 of 48 times at the start.
  { file: COMPONENTS, was: 'let target;\n  target = normalizeTarget(el);', is: 'let known;\n  const place = () => known ??= normalizeTarget(el);' },
  { file: COMPONENTS, was: 'target,\n    currentTarget: target,\n    detail\n  };\n}\nconst hoverProps', is: 'get target() { return place(); },\n    get currentTarget() { return place(); },\n    detail\n  };\n}\nconst hoverProps' },
  // Speed: a goods page whose code came ahead (`goodsAhead.ts`) is drawn with the tap. Without this an empty page that says it is loading comes first.
  { file: RUNTIME, was: 'const load = () => {\n    let thisRequest;', is: 'const load = loader.keep = () => {\n    let thisRequest;' },
  // Speed: questions about a place on the page can also answer with a canvas, map, video or editor. Nobody asks them for it, and without this all four come with the first script.
  { file: COMPONENTS, was: 'canvas: CanvasContext,\n  map: MapContext,\n  video: VideoContext,\n  editor: EditorContext', is: '' },
  // Speed: a stand-in for what every browser that runs the app can do: tell when something comes into sight.
  { file: COMPONENTS, was: 'initIntersectionObserverPolyfill();\n  const root', is: 'const root' },
  // Speed: what wasn't stored, and what was stored as plain text, threw an error at every read, hundreds at a start.
  { file: COMPONENTS, was: 'return getStorageOrigin(key);\n    } catch', is: 'return localStorage.getItem(key) === null ? "" : getStorageOrigin(key);\n    } catch' },
  { file: COMPONENTS, was: 'let data = value;\n  try {\n    const object = JSON.parse(value);', is: 'let data = value;\n  if (value[0] !== "{") return data;\n  try {\n    const object = JSON.parse(value);' },
  // Speed: each text and picture watched for animations made by script, which long lists feel. Here only styles move things.
  { file: COMPONENTS, was: '(mixins || (options.mixins = [])).push(animation);', is: '' },
  // Speed: every start made the text filter's own lists of tags and styles. The app has shorter ones.
  { file: TEXT_FILTER, was: 'exports.whiteList = getDefaultWhiteList();\nexports.getDefaultWhiteList = getDefaultWhiteList;', is: '' },
  // Speed: the router made a pattern of each of the 235 addresses at the start, 50 ms of work on a slow phone. A page is added when somebody goes there; an address that is written in another way still finds its page among all.
  { file: ROUTER, was: 'routes.forEach(route => addRoute(route));', is: 'const waiting = new Set(routes);\nconst add = fits => waiting.forEach(route => fits(route) && waiting.delete(route) && addRoute(route));' },
  { file: ROUTER, was: 'matcher = matchers.find(m => m.re.test(path));', is: 'const find = () => matchers.find(m => m.re.test(path));\nadd(route => route.path === path || route.alias === path);\nmatcher = find() || (add(() => true), find());' },
]

/** The code of a framework file without what is mended here; an update that words it in another way has to be looked at. */
export function mend(id: string, code: string): string {
  for (const { file, was, is } of MENDS) {
    if (!file.test(id)) continue
    if (!code.includes(was)) throw new Error(`The framework no longer has what is mended here: ${was}`)
    code = code.replace(was, is)
  }
  return code
}

export const frameworkMends = (): Plugin => ({
  name: 'framework-mends',
  apply: 'build',
  enforce: 'pre',
  transform: (code, id) => ([RUNTIME, ROUTER, TEXT_FILTER].some(file => file.test(id)) ? { code: mend(id, code), map: null } : undefined),
  /** What draws the pages differs by phone, but the framework packs that of Android and iOS everywhere. On HarmonyOS it waits for services that never come, and no page opens. */
  async generateBundle() {
    if (process.env.UNI_PLATFORM !== 'app-harmony') return
    const file = createRequire(import.meta.url).resolve('@dcloudio/uni-app-harmony/dist/uni-app-view.umd.js')
    const { code } = await transformWithEsbuild(readFileSync(file, 'utf8'), file, { minify: true })
    this.emitFile({ type: 'asset', fileName: 'uni-app-view.umd.js', source: code })
  },
})
