import { fileURLToPath, URL } from 'node:url'
import uniModule from '@dcloudio/vite-plugin-uni'
import UnoCSS from 'unocss/vite'
import { defineConfig, type Plugin } from 'vite'
import { demoShop } from './demo/plugin'
import { frameworkPieces } from './scripts/frameworkPieces'
import { pageTexts } from './scripts/pageTexts'

// The package is CommonJS: in an ES module its function stands one level deeper.
const uni = (uniModule as unknown as { default?: typeof uniModule }).default ?? uniModule

const forPhones = () => ['app', 'app-plus', 'app-harmony'].includes(process.env.UNI_PLATFORM ?? '')

/** The oldest script engines that the app runs in. What can't be compiled for them, the lint rules keep out. */
const OLDEST_PHONES = ['ios13', 'chrome66']

/** A phone runs the app as one script, so its builds can't be split; the browser keeps its lazy pieces. */
const onePieceForPhones: Plugin = {
  name: 'one-piece-for-phones',
  enforce: 'post',
  config: () => (forPhones() ? { build: { target: OLDEST_PHONES } } : undefined),
  outputOptions(options) {
    if (!forPhones()) return { ...options, experimentalMinChunkSize: 2_000 }
    const { manualChunks: _, ...rest } = options
    return { ...rest, inlineDynamicImports: true }
  },
}

interface TemplateNode { type: number, tag?: string, props?: { name?: string, arg?: { content?: string } }[], loc: object }
const [ELEMENT, TEXT, ATTRIBUTE] = [1, 2, 6]

/**
 * The framework puts an <img> without a text into each <image>, and screen readers then spell its address.
 * So a picture is silent unless it has a name of its own.
 */
function silentImages({ type, tag, props = [], loc }: TemplateNode) {
  if (type !== ELEMENT || tag !== 'image' || props.some(({ name, arg }) => (arg?.content ?? name) === 'aria-label')) return
  const silent = { type: ATTRIBUTE, name: 'aria-hidden', value: { type: TEXT, content: 'true', loc }, loc }
  props.push(silent)
}

export default defineConfig({
  plugins: [demoShop(), frameworkPieces(), uni({ vueOptions: { template: { compilerOptions: { nodeTransforms: [silentImages] } } } }), pageTexts(), UnoCSS(), onePieceForPhones],
  resolve: {
    alias: { '@': fileURLToPath(new URL('src', import.meta.url)) },
  },
  css: {
    preprocessorOptions: {
      scss: { silenceDeprecations: ['legacy-js-api'] },
    },
  },
})
