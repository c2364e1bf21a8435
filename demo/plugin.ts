import { randomUUID } from 'node:crypto'
import { createServer as createHttpServer } from 'node:http'
import { fileURLToPath } from 'node:url'
import { getRequestListener } from '@hono/node-server'
import { createServer, type Connect, type Plugin, type ViteDevServer } from 'vite'
import type * as DemoServer from './server'

/**
 * Puts the demo shop into the dev and the preview server, under the app's own address.
 * A server of its own loads it, so that a changed feature answers at the next request, and the app's builds never see it.
 */
export function demoShop(): Plugin {
  let loader: Promise<ViteDevServer> | undefined

  const load = async () => {
    loader ??= createServer({
      configFile: false,
      envFile: false,
      root: fileURLToPath(new URL('.', import.meta.url)),
      cacheDir: fileURLToPath(new URL('../node_modules/.vite-demo', import.meta.url)),
      appType: 'custom',
      logLevel: 'error',
      optimizeDeps: { noDiscovery: true },
      // Without a server that never listens it would take a port for its own web socket.
      server: { middlewareMode: true, hmr: { server: createHttpServer() } },
    })
    return await (await loader).ssrLoadModule('/server.ts') as typeof DemoServer
  }

  const answer: Connect.NextHandleFunction = (request, response, next) => {
    const path = (request.url ?? '/').split('?')[0]!
    if (!/^\/(api|demo|tianmap)\/|^\/(upload|static(?!\/(states|pets)\/)|addon)\/.*\.(svg|png|jpe?g|gif|webp|mp4|webm|mov|mp3|wav|m4a|aac|ogg)$/i.test(path)) {
      // The page brings the cookie along, so that its first requests already share one world.
      if (request.headers.accept?.includes('text/html') && !request.headers.cookie?.includes('demo-world=')) {
        response.setHeader('set-cookie', `demo-world=${randomUUID()}; path=/`)
      }
      return next()
    }
    load().then(({ demo, NO_ANSWER }) => getRequestListener(async (...call) => {
      const reply = await demo.fetch(...call)
      if (reply.headers.has(NO_ANSWER)) request.socket.destroy()
      return reply
    }, { overrideGlobalObjects: false })(request, response)).catch(next)
  }

  return {
    name: 'demo-shop',
    configureServer: server => void server.middlewares.use(answer),
    // It listens once the shop is open: on a busy machine that takes seconds, which the first page would wait for.
    async configurePreviewServer(server) {
      await load()
      server.middlewares.use(answer)
    },
    closeBundle: async () => void await loader?.then(server => server.close()),
  }
}
