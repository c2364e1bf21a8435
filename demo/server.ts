import { Hono } from 'hono'
import { getCookie } from 'hono/cookie'
import { fail, ok, readQuery, type Api, type DemoEnv } from './kit'
import { mapPage } from './map'
import { pictures } from './pictures'
import { plainData } from './plain'
import { endWorld, troubleFor, worldOf, type Trouble } from './world'

/** The cookie, and in tests the header, that names the world of a request. */
export const WORLD = 'demo-world'
/** The header of who wants an answer as the shop has it: a test that looks what became of something. */
const WHOLE = 'demo-whole'
/** Marks an answer that must not arrive: whoever carries the answers breaks the connection instead. */
export const NO_ANSWER = 'demo-no-answer'

/** The header that every answer carries. By it the browser version knows that it may play WeChat and other services of a phone. */
const SIGN = 'demo-shop'

const features = import.meta.glob<{ default?: (api: Api) => void }>('./features/*.ts')

const slowness = Number(process.env.DEMO_SLOW)
const isPlain = process.env.DEMO_PLAIN === '1'
const sleep = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

/** What is answered in place of the right answer, if anything. */
function wrongAnswer({ noAnswer, code, msg = '', text, status, data }: Trouble) {
  if (noAnswer) return new Response(null, { headers: { [NO_ANSWER]: '1' } })
  if (text !== undefined) return new Response(text, { status, headers: { 'content-type': 'text/html; charset=utf-8' } })
  if (code !== undefined) return Response.json({ code, msg, data }, { status })
  if (data !== undefined) return ok(data)
  if (status) return new Response('', { status })
}

/** The demo shop: the API under /api, the pictures, and under /demo what tests steer it with. */
export const demo = new Hono<DemoEnv>()

demo.use(async (call, next) => {
  call.set('world', worldOf(call.req.header(WORLD) ?? getCookie(call, WORLD) ?? 'shared'))
  await next()
  call.header(SIGN, '1')
})

demo.onError((error) => {
  console.error(error)
  return new Response(`<h1>500</h1><pre>${error.message}</pre>`, { status: 500, headers: { 'content-type': 'text/html' } })
})

demo.use('/api/*', async (call, next) => {
  const { method } = call.req
  const url = new URL(call.req.url)
  const path = url.pathname.slice('/api/'.length)
  const world = call.get('world')
  world.log.push({
    method,
    path,
    query: readQuery(url.search),
    body: call.req.header('content-type')?.includes('json') ? await call.req.json().catch(() => null) : null,
    headers: call.req.header(),
  })

  const trouble = troubleFor(world, method, path)
  if (slowness) await sleep(slowness * Math.random())
  // What is over by now harms nothing that is still on its way.
  if (!trouble || !world.troubles.includes(trouble)) return next()
  const { done, late, uploadLimitKB } = trouble
  if (done) await next()
  if (late) await sleep(late)
  const tooLarge = uploadLimitKB && (await call.req.arrayBuffer()).byteLength > uploadLimitKB * 1024
  const answer = tooLarge ? new Response('', { status: 413 }) : wrongAnswer(trouble)
  if (!answer) return done ? undefined : next()
  // Emptied first, or the headers of the right answer would stay.
  call.res = undefined
  call.res = answer
})

demo.use(async (_call, next) => {
  try {
    await next()
  }
  catch (thrown) {
    if (thrown instanceof Response) return thrown
    throw thrown
  }
})

if (isPlain) {
  demo.use('/api/*', async (call, next) => {
    await next()
    if (call.req.header(WHOLE) || !call.res.headers.get('content-type')?.includes('json')) return
    const { status } = call.res
    const { data, ...envelope } = await call.res.json() as { data: unknown }
    const { method, url } = call.req
    call.res = undefined
    call.res = Response.json({ ...envelope, data: plainData(method, new URL(url).pathname.slice('/api/'.length), data) }, { status })
  })
}

const api = demo.basePath('/api')
await Promise.all(Object.entries(features).map(async ([path, load]) => {
  try {
    (await load()).default?.(api)
  }
  catch (error) {
    // The rest of the shop stays open while somebody writes on this one.
    console.error(`demo/${path.slice(2)}:`, error)
  }
}))
api.all('*', call => fail(`接口不存在: ${call.req.method} ${call.req.path}`, 404))

demo.get('/demo/log', call => call.json(call.get('world').log))
demo.delete('/demo/log', (call) => {
  call.get('world').log.length = 0
  return call.body(null, 204)
})
/** The switches for trouble, all at once: a list of them takes the place of the one before. */
demo.put('/demo/troubles', async (call) => {
  call.get('world').troubles = await call.req.json<Trouble[]>()
  return call.body(null, 204)
})
demo.delete('/demo/world', (call) => {
  endWorld(call.get('world').id)
  return call.body(null, 204)
})

pictures(demo)
mapPage(demo)
