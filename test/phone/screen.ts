/*
 * Shows the phone in a browser page that Playwright controls, while the app's script runs in Node
 * through startPhone. openPhone keeps the list of views and sends it whole to drawViews after each
 * change; every view becomes a section with a title bar and a frame. Inside a frame playServices
 * supplies the phone's objects before the page's own scripts run, and its messages return through
 * tellApp to screen.hear. Scripts for a page go the other way through evalJS, once its frame has
 * reported. Routes, binding and init script have to be in place before the browser page is opened,
 * and that page before the app starts.
 */
import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { Frame, Page } from '@playwright/test'
import { buildFor, startPhone, withRest, type Device, type Screen, type ViewStyle } from './phone'

/**
 * style is the object that startPhone's getStyle returns as well, so it has to be changed in place
 * and never replaced.
 */
interface View { id: string, style: ViewStyle, shown: boolean }

/** The phone's own part of the picture: clock, title bars, home line, messages and questions. */
const LOOK = `<meta charset="utf-8"><meta name="viewport" content="width=device-width">
<style>
  body { margin: 0; color: #26323f }
  section { position: fixed; inset: 0; display: flex; flex-direction: column; background: #f6f6f6 }
  h1 { margin: 0; padding-top: 47px; font: 600 16px/44px sans-serif; text-align: center }
  .back::before { content: "‹"; position: absolute; left: 16px; font-size: 32px }
  iframe { flex: 1; border: 0 }
  output { position: fixed; inset: 45% 0 auto; margin: auto; width: fit-content; padding: 12px; border-radius: 8px; color: #fff; background: #26323f }
  button { display: block; width: 240px; height: 44px; margin-top: 12px }
  body::before { content: "9:41"; position: fixed; z-index: 1; left: 32px; font: 600 16px/47px sans-serif }
  body::after { content: ""; position: fixed; z-index: 1; bottom: 8px; left: calc(50% - 67px); width: 134px; height: 5px; border-radius: 3px; background: #000 }
</style>`

/** Runs in the browser, as what follows. */
function drawViews(views: View[]) {
  // This function is sent to the browser as text, so it can use nothing from this module but its
  // argument. Sections of views that are no longer listed go first.
  for (const old of document.querySelectorAll('section')) if (!views.some(({ id }) => id === old.id)) old.remove()
  for (const { id, style, shown } of views) {
    let view = document.getElementById(id)
    // A section that exists is kept, because making it again would load its frame anew and lose
    // the page's state.
    if (!view) {
      view = Object.assign(document.createElement('section'), { id })
      // The name carries id and style into the frame, where playServices reads them. Later changes
      // of style don't reach it.
      view.append(document.createElement('h1'), Object.assign(document.createElement('iframe'), { name: JSON.stringify({ id, style }), src: '__uniappview.html' }))
      document.body.append(view)
    }
    // A view without titleNView has no type, and so its title bar is hidden.
    const { type, titleText = '', autoBackButton } = style.titleNView ?? {}
    Object.assign(view.querySelector('h1')!, { textContent: titleText, hidden: type !== 'default', className: autoBackButton ? 'back' : '' })
    // Hidden by visibility and not by display, so a page in the background keeps its layout and
    // size.
    view.style.visibility = shown ? 'visible' : 'hidden'
  }
}

/** The place of the button that is tapped. */
const drawQuestion = ([text, buttons]: [string, string[]]) => new Promise<number>((resolve) => {
  // The text goes in before the buttons, since setting textContent later would wipe them out.
  const question = Object.assign(document.createElement('dialog'), { textContent: text })
  question.append(...buttons.map((name, index) => Object.assign(document.createElement('button'), {
    textContent: name,
    onclick() {
      question.remove()
      resolve(index)
    },
  })))
  document.body.append(question)
  question.showModal()
})

function drawToast(text: string) {
  const toast = Object.assign(document.createElement('output'), { textContent: text })
  document.body.append(toast)
  setTimeout(() => toast.remove(), 2000)
}

/** What a page of the app finds of the phone. */
function playServices(device: Device) {
  // Init scripts run in the outer page too, which has no view's name to parse.
  if (window === top) return
  const { id, style } = JSON.parse(window.name)
  // Called, it returns itself, so chains may go on behind a call, unlike the one in phone.ts. It
  // is written out again because this function runs in the browser.
  const nothing: unknown = new Proxy(() => nothing, { get: (_, key) => (typeof key === 'symbol' || key === 'then' ? undefined : nothing) })
  const withRest = (known: object) => new Proxy(known, { get: (_, key) => (key in known ? known[key as never] : nothing) })
  // One set for both kinds of phone: HarmonyOS calls them by name through invokeSync with JSON
  // text, the others find them on plus.io and plus.webview.
  const calls = {
    postMessageToUniNView: (message: unknown) => void (window as unknown as { tellApp: (id: string, message: unknown) => void }).tellApp(id, message),
    currentWebview: () => ({ id }),
    getStyle: () => style,
    // _www stands for the folder of the frame's own page: at /build/app/__uniappview.html,
    // _www/a.png becomes /build/app/a.png.
    convertLocalFileSystemURL: (path: string) => path.replace(/^_www/, new URL('.', location.href).pathname.slice(0, -1)),
  }
  const view = withRest({ id, getStyle: calls.getStyle })
  Object.assign(window, device === 'harmony'
    ? { harmonyChannel: { invokeSync: (name: keyof typeof calls, given: string[] = []) => calls[name]?.(JSON.parse(given[0] ?? 'null')) } }
    : { plus: withRest({ os: { name: device === 'ios' ? 'iOS' : 'Android' }, io: calls, webview: withRest({ ...calls, currentWebview: () => view }) }) })
}

/** The one picture in the phone's album, as long as nobody takes others. */
const PHOTO = '_www/__uniappsuccess.png'
const tellOfPhoto = ({ success }: { success: (facts: object) => void }) => success({ size: 2021, width: 100, height: 100 })

/** Starts the built app on a phone whose screen is a page of the browser: each page of the app is drawn in a frame of its own. */
export async function openPhone(page: Page, device: Device, shop: string, stored?: Record<string, string>, hasAgreed = true) {
  const folder = pathToFileURL(resolve(buildFor(device))).href
  // The first cookie the browser has for the shop. The app's requests leave from Node, where the
  // browser's cookies don't go along by themselves, so fetchFromShop adds this one by hand.
  const [world] = await page.context().cookies(shop)
  const fetchFromShop = async (path: string, request: RequestInit = {}) => {
    // Becomes status -1 for the app's requests, 0 for an upload and an aborted load for a picture.
    if (!screen.online) throw new Error('no network')
    return fetch(new URL(path, shop), { ...request, headers: { ...request.headers as Record<string, string>, ...world && { cookie: `${world.name}=${world.value}` } } })
  }
  const photo = readFileSync(PHOTO.replace('_www', buildFor(device)))
  const files = new Map<string, Buffer>([[PHOTO, photo]])
  let album = [PHOTO]
  const dialled: string[] = []
  const views: View[] = []
  // By view id, what settles the promise that evalJS waits for. A frame reports many times, but
  // only the first call has an effect.
  const arrivals: Record<string, (frame: Frame) => void> = {}
  const errors: string[] = []
  const complain = (error: Error) => void errors.push(error.stack ?? error.message)
  // An empty text shows nothing.
  const tell = (text: string) => void (text && page.evaluate(drawToast, text).catch(complain))
  // Nobody waits for the drawing, so a failure has to be caught here to reach the list of errors.
  const draw = () => void page.evaluate(drawViews, views).catch(complain)
  const ask = (text: string, buttons: string[], answered: (answer: { index: number }) => void) => (
    void page.evaluate(drawQuestion, [text, buttons] as [string, string[]]).then(index => answered({ index })).catch(complain)
  )

  const screen: Screen = {
    size: page.viewportSize()!,
    online: true,
    errors,
    // startPhone puts its own function here; messages before that are dropped.
    hear: () => {},
    openView(id, style) {
      const view = { id, style, shown: false }
      // The frame is known once its page sends its first message. Scripts that come earlier wait
      // for that and then run in the order they were given.
      const arrived = new Promise<Frame>((resolve) => { arrivals[id] = resolve })
      const show = (shown: boolean) => {
        view.shown = shown
        draw()
      }
      // Drawn at once though still hidden, so the page can load before it is shown.
      views.push(view)
      draw()
      return {
        // What comes for a page that was left is lost.
        evalJS: (code: string) => void arrived.then(frame => frame.evaluate(code)).catch(error => views.includes(view) && complain(error)),
        setStyle({ titleNView, ...changed }: ViewStyle) {
          // The title bar is merged one level deep: a new titleText alone leaves type and
          // autoBackButton as they were.
          Object.assign(style, changed, { titleNView: { ...style.titleNView, ...titleNView } })
          draw()
        },
        show: () => show(true),
        hide: () => show(false),
        close() {
          // Once the view is off the list, evalJS also keeps quiet about scripts that fail because
          // the frame is gone.
          views.splice(views.indexOf(view), 1)
          draw()
        },
      }
    },
    services: {
      nativeUI: withRest({
        toast: tell,
        showWaiting(text: string) {
          tell(text)
          return { close() {} }
        },
        confirm: (text: string, answered: () => void, title: string, buttons: string[]) => ask(`${title} ${text}`, buttons, answered),
        // The cancel button comes first, so index 0 means cancel and 1 the first choice.
        actionSheet: ({ title, cancel, buttons }: { title: string, cancel: string, buttons: { title: string }[] }, chosen: () => void) => (
          ask(title, [cancel, ...buttons.map(({ title }) => title)], chosen)
        ),
      }),
      gallery: withRest({ pick: (chosen: (album: object) => void) => chosen({ files: album }) }),
      device: withRest({ dial: (number: string) => void dialled.push(number) }),
      io: withRest({
        convertLocalFileSystemURL: (path: string) => path,
        getFileInfo: tellOfPhoto,
        getImageInfo: tellOfPhoto,
        resolveLocalFileSystemURL: (path: string, found: (file: object) => void) => path === PHOTO && found({ getMetadata: (success: () => void) => tellOfPhoto({ success }) }),
      }),
      uploader: {
        // Fields and headers are gathered until start sends them; setRequestHeader may therefore
        // come after addFile.
        createUpload(path: string, _options: object, done: (reply: object, status: number) => void) {
          const body = new FormData()
          const headers: Record<string, string> = {}
          return withRest({
            setRequestHeader: (name: string, value: string) => void (headers[name] = value),
            addFile: (file: string, { key }: { key: string }) => body.append(key, new Blob([Uint8Array.from(files.get(file) ?? files.get(file.replace('file://', ''))!)]), file.split('/').pop()),
            start: () => void fetchFromShop(path, { method: 'POST', headers, body }).then(async reply => done({ responseText: await reply.text() }, reply.status), () => done({}, 0)),
          })
        },
      },
      payment: withRest({
        getChannels: (found: (ways: object[]) => void) => found([{ id: 'wxpay' }, { id: 'alipay' }]),
        // The shop learns of it, too.
        request: (_way: object, { notify_url }: { notify_url: string }, paid: (result: object) => void) => void fetchFromShop(notify_url, { method: 'POST' }).then(() => paid({})),
      }),
    },
    disk: { files, packed: photo },
  }

  page.on('pageerror', complain)
  // A script in an attribute is a fault, even where the page's policy stops it: the oldest phones know none.
  page.on('console', message => message.text().includes('Content Security Policy') && errors.push(message.text()))
  await page.route(`${folder}/**`, async (route) => {
    // Three cases in this order: the folder itself gives the picture's frame, a file of the build
    // comes from the disk, and whatever is missing there is asked of the shop, with the folder cut
    // off the address.
    const url = route.request().url()
    if (url === `${folder}/`) return route.fulfill({ contentType: 'text/html', body: LOOK })
    if (existsSync(fileURLToPath(url))) return route.continue()
    // The shop's pictures.
    const picture = await fetchFromShop(url.replace(folder, '')).catch(() => undefined)
    if (!picture) return route.abort()
    await route.fulfill({ status: picture.status, headers: Object.fromEntries(picture.headers), body: Buffer.from(await picture.arrayBuffer()) })
  })
  // The binding tells which frame has called, and that ties a view's id to its frame. The frame is
  // handed over before the app hears the message, as the app may answer it with a script.
  await page.exposeBinding('tellApp', ({ frame }, id: string, message: unknown) => {
    arrivals[id]?.(frame)
    screen.hear(message)
  })
  await page.addInitScript(playServices, device)
  const browser = await page.context().newCDPSession(page)
  // The same insets that startPhone tells the app, so styles and script agree.
  await browser.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 47, bottom: 34 } })
  // Comes before startPhone, which opens its first view at once: a navigation afterwards would
  // wipe out what was drawn.
  await page.goto(`${folder}/`)
  // The agreement is spread last and wins over an entry of that name in stored.
  const phone = startPhone(device, { fetch: fetchFromShop, stored: { ...stored, ...hasAgreed && { privacy_agreed: '1' } }, screen })
  return {
    ...phone,
    /** Another room for the pages: a foldable is opened, or the keyboard comes. */
    async resize(size: { width: number, height: number }) {
      // The browser changes first, so pages already have the new room when the app hears of it.
      await page.setViewportSize(size)
      phone.tellSize(size)
    },
    /** The numbers that were called. */
    dialled,
    /** From now on the album has these, by their paths. */
    fillAlbum(taken: Record<string, Buffer>) {
      // Replaces the choice, but the bytes of earlier pictures stay in files and can still be
      // read.
      album = Object.keys(taken)
      for (const path of album) files.set(path, taken[path]!)
    },
    /** The page that a person sees. */
    top: page.locator('section:visible').last().frameLocator('iframe'),
  }
}
