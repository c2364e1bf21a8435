import type { Plugin } from 'vite'

interface Mend { file: RegExp, was: string, is: string }

const RUNTIME = /uni-h5-vue\/dist\/vue\.runtime\.esm\.js$/
const ROUTER = /vue-router\/dist\/vue-router\.mjs$/
const TEXT_FILTER = /(xss|cssfilter)\/lib\/default\.js$/
const COMPONENTS = /uni-h5\/dist\/uni-h5\.es\.js$/

const MENDS: Mend[] = [
  // First, what it leaves in memory for good when a page is gone.
  // A replaced page is forgotten by a mark on its node; of a page that was covered and shown again a copy got the mark.
  { file: RUNTIME, was: 'resetShapeFlag(current);', is: 'resetShapeFlag(current); resetShapeFlag(getInnerChild(instance.subTree));' },
  // Of several swipers, each took away the listeners of the last one only.
  { file: COMPONENTS, was: 'let __mouseMoveEventListener;\nlet __mouseUpEventListener;\nfunction useTouchtrack(element, method, useCancel) {', is: 'function useTouchtrack(element, method, useCancel) {\nlet __mouseMoveEventListener, __mouseUpEventListener;' },
  // A web page in the app's web view could open any page of the app by a message, whoever's it was.
  { file: COMPONENTS, was: 'evt.data.type === WEB_INVOKE_APPSERVICE', is: 'evt.data.type === WEB_INVOKE_APPSERVICE && evt.origin === location.origin' },
  // Then, what makes the browser lay the page out once more: the size of a picture that has not come yet, and the place of whatever sends an event.
  { file: COMPONENTS, was: 'state2.origWidth = rootEl.clientWidth || 0;\n    state2.origHeight = rootEl.clientHeight || 0;', is: '' },
  { file: COMPONENTS, was: 'let target;\n  target = normalizeTarget(el);', is: 'let known;\n  const place = () => known ??= normalizeTarget(el);' },
  { file: COMPONENTS, was: 'target,\n    currentTarget: target,\n    detail\n  };\n}\nconst hoverProps', is: 'get target() { return place(); },\n    get currentTarget() { return place(); },\n    detail\n  };\n}\nconst hoverProps' },
  // The width that all lengths hang on is known when the script starts, and a change of it is told.
  { file: COMPONENTS, was: 'document.addEventListener("DOMContentLoaded", updateRem);\n  window.addEventListener("load", updateRem);', is: '' },
  // A picture is drawn as soon as the browser has it, not after the page was told and drawn again.
  { file: COMPONENTS, was: 'img.src = src;\n  };\n  const resetImage', is: 'state2.imgSrc ||= src;\n    img.src = src;\n  };\n  const resetImage' },
  // The same for swipers, whose items are as wide as they are, and for lists that start at their beginning.
  { file: COMPONENTS, was: 'if (state2.displayMultipleItems === 1 && items.length) {', is: 'if (false) {' },
  { file: COMPONENTS, was: '_scrollTopChanged(scrollTopNumber.value);\n      _scrollLeftChanged(scrollLeftNumber.value);', is: 'scrollTopNumber.value && _scrollTopChanged(scrollTopNumber.value);\n      scrollLeftNumber.value && _scrollLeftChanged(scrollLeftNumber.value);' },
  // A page whose code came ahead is drawn at once, without the frame that says it is loading.
  { file: RUNTIME, was: 'const load = () => {\n    let thisRequest;', is: 'const load = loader.keep = () => {\n    let thisRequest;' },
  // Each text and picture watched for animations made by script. Here only styles move things.
  { file: COMPONENTS, was: '(mixins || (options.mixins = [])).push(animation);', is: '' },
  // A page that takes the place of the only one had no arrow: who comes by a link and logs in was shut in there. The arrow leads home.
  { file: COMPONENTS, was: 'pageMeta.isEntry = true;\n      pageMeta.isQuit = true;', is: 'pageMeta.isEntry = true;' },
  // Last, errors that nobody sees: what wasn't stored, and what was stored as plain text, threw one at every read.
  { file: COMPONENTS, was: 'return getStorageOrigin(key);\n    } catch', is: 'return localStorage.getItem(key) === null ? "" : getStorageOrigin(key);\n    } catch' },
  { file: COMPONENTS, was: 'let data = value;\n  try {\n    const object = JSON.parse(value);', is: 'let data = value;\n  if (value[0] !== "{") return data;\n  try {\n    const object = JSON.parse(value);' },
  // The router makes a pattern of each page's address and tries them in turn. A page is added when somebody goes there; an address that is written in another way still finds its page among all.
  { file: ROUTER, was: 'routes.forEach(route => addRoute(route));', is: 'const waiting = new Set(routes);\nconst add = fits => waiting.forEach(route => fits(route) && waiting.delete(route) && addRoute(route));' },
  { file: ROUTER, was: 'matcher = matchers.find(m => m.re.test(path));', is: 'const find = () => matchers.find(m => m.re.test(path));\nadd(route => route.path === path || route.alias === path);\nmatcher = find() || (add(() => true), find());' },
  // Questions about a place on the page can also answer with a canvas, map, video or editor; nobody asks them for it, and all four came with the start.
  { file: COMPONENTS, was: 'canvas: CanvasContext,\n  map: MapContext,\n  video: VideoContext,\n  editor: EditorContext', is: '' },
  // Every start made the text filter's own lists of tags and styles. The app has shorter ones.
  { file: TEXT_FILTER, was: 'exports.whiteList = getDefaultWhiteList();\nexports.getDefaultWhiteList = getDefaultWhiteList;', is: '' },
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
})
