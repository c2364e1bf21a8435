import { fileURLToPath, URL } from 'node:url'
import uniModule from '@dcloudio/vite-plugin-uni'
import UnoCSS from 'unocss/vite'
import { defineConfig, type Plugin } from 'vite'
import { demoShop } from './demo/plugin'
import { frameworkPieces } from './scripts/frameworkPieces'
import { pageTexts } from './scripts/pageTexts'

// The package is CommonJS: in an ES module its function stands one level deeper.
const uni = (uniModule as unknown as { default?: typeof uniModule }).default ?? uniModule

/** A phone runs the app as one script, so its builds can't be split; the browser keeps its lazy pieces. */
const onePieceForPhones: Plugin = {
  name: 'one-piece-for-phones',
  enforce: 'post',
  outputOptions(options) {
    if (!['app', 'app-plus', 'app-harmony'].includes(process.env.UNI_PLATFORM ?? '')) return { ...options, experimentalMinChunkSize: 2_000 }
    const { manualChunks: _, ...rest } = options
    return { ...rest, inlineDynamicImports: true }
  },
}

/** What the home page is made of, fetched beside the app's own code instead of after it. */
const homeFirst: Plugin = {
  name: 'home-first',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle }) {
      const chunks = Object.values(bundle ?? {}).flatMap(file => (file.type === 'chunk' ? [file] : []))
      const widgets = ['carousel-search', 'graphic-nav', 'goods-list', 'shop-goods-recommend'].map(name => `/components/diy/${name}/index`)
      const holds = (ids: string[]) => ['app/pages/index/index', ...widgets].some(part => ids.some(id => id.includes(part)))
      const early = new Set(chunks.filter(({ moduleIds }) => holds(moduleIds)))
      for (const chunk of early) chunks.filter(({ fileName }) => chunk.imports.includes(fileName)).forEach(other => early.add(other))

      const links = [...early].filter(({ isEntry }) => !isEntry).flatMap(({ fileName, viteMetadata }) => [
        { rel: 'modulepreload', href: `/${fileName}` },
        ...[...viteMetadata?.importedCss ?? []].map(name => ({ rel: 'stylesheet', href: `/${name}` })),
      ])
      return links.map(link => ({ tag: 'link', attrs: { crossorigin: true, ...link }, injectTo: 'head' as const }))
    },
  },
}

export default defineConfig({
  plugins: [demoShop(), frameworkPieces(), uni(), pageTexts(), UnoCSS(), onePieceForPhones, homeFirst],
  resolve: {
    alias: { '@': fileURLToPath(new URL('src', import.meta.url)) },
  },
  css: {
    preprocessorOptions: {
      scss: { silenceDeprecations: ['legacy-js-api'] },
    },
  },
})
