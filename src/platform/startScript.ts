import { goodsPicture, linkedPages } from './linkedPages'
import './oldBrowsers'

/*
 * Stands in the browser's start page and runs before the app's code is there.
 * What a linked page needs sets out beside that code: the page's own scripts and, for a guest, its first request.
 */

/** The files of each linked page; the build fills them in. */
declare const PAGE_FILES: Record<string, string[] | undefined>
/** When the line hangs, the app asks again. */
const HANGING_MS = 10_000

// An iPhone would else zoom into each field; two fingers zoom there all the same.
if (/iPhone|iPad|Mac/.test(navigator.userAgent)) document.querySelector<HTMLMetaElement>('[name=viewport]')!.content += ', maximum-scale=1'

// Without the app's code nobody else could say that it didn't come.
addEventListener('error', ({ target }) => {
  const again = document.querySelector('.start a')
  if (again && target instanceof HTMLScriptElement) again.textContent = '加载失败，重新加载'
}, true)

// By its own names only: "constructor" isn't among them.
const path = Object.keys(linkedPages).find(page => page === (location.pathname.slice(1) || 'app/pages/index/index')) ?? ''

// Safari's engine would keep a preload that failed, and give the failure to every later page.
if (/Chrome\//.test(navigator.userAgent)) {
  for (const file of PAGE_FILES[path] ?? []) {
    const kind = file.endsWith('css') ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload', crossOrigin: '', fetchPriority: 'low' }
    document.head.append(Object.assign(document.createElement('link'), kind, { href: `/${file}` }))
  }
}

const query = new URLSearchParams(location.search)
const ids: string[] = []
const ask = linkedPages[path]?.((...names) => {
  const id = names.map(name => query.get(name)).find(Boolean) ?? ''
  ids.push(id)
  return id
})
// What stands in a link can be anybody's words: only ids and whole words are asked for, and only where the page would. The app writes out short ones itself ("nd", the newcomers' price).
const isSound = ids.every(id => /^(\d*|[\w-]{3,})$/.test(id)) && (!ids.length || ids.some(Boolean))
// A path with nothing between two slashes lacks its id.
if (ask && isSound && !/\/[/?]/.test(ask) && isGuest()) sendEarly(ask)

function isGuest() {
  try {
    return !localStorage.getItem('wapToken')
  } catch {
    // With all cookies blocked nobody is logged in at the start.
    return true
  }
}

function sendEarly(ask: string) {
  const { VITE_APP_BASE_HOST: host = '', VITE_APP_BASE_URL: api, VITE_IMG_DOMAIN: pictures } = import.meta.env
  const hanging = new AbortController()
  setTimeout(() => hanging.abort(), HANGING_MS)
  const answer = fetch(`${host}${api}/${ask}`, { headers: { channel: 'app' }, signal: hanging.signal }).then(answer => answer.json())
  Object.assign(globalThis, { early: { ask, answer } })
  answer.then(({ data }) => {
    const goods = goodsPicture(data)
    // The first one of a designed page stands near its top.
    const picture = goods ?? /"imgUrl":"([^"]+)/.exec(data.value)?.[1]
    if (!picture) return
    const image = Object.assign(new Image(), { fetchPriority: 'high', src: `${pictures}/${picture}`, alt: '' })
    // It lies where the page will draw it, until the start picture goes.
    if (goods) document.querySelector('.start')?.append(image)
  }).catch(() => {})
}
