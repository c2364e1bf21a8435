import { fileURLToPath, URL } from 'node:url'
import uniModule from '@dcloudio/vite-plugin-uni'
import UnoCSS from 'unocss/vite'
import { defineConfig } from 'vite'
import { demoShop } from './demo/plugin'
import { androidFiles } from './scripts/build/androidFiles'
import { contentPolicy } from './scripts/build/contentPolicy'
import { elementChanges } from './scripts/build/elements'
import { frameworkPieces } from './scripts/build/frameworkPieces'
import { onePieceForPhones } from './scripts/build/onePiece'
import { pageTexts } from './scripts/build/pageTexts'
import { phonePages } from './scripts/build/phonePages'
import { quickStart } from './scripts/build/quickStart'
import { startPage } from './scripts/build/startPage'
import { OLDEST } from './scripts/build/target'

// The package is CommonJS: in an ES module its function stands one level deeper.
const uni = (uniModule as unknown as { default?: typeof uniModule }).default ?? uniModule

/** As a web server has to send it: no page of others may show the app in a frame, with its own pictures over the buttons. */
const headers = { 'Content-Security-Policy': "frame-ancestors 'self'" }

export default defineConfig({
  server: { headers },
  preview: { headers },
  // Safari's engine keeps a module preload that failed, and gives the failure to every later page.
  build: { modulePreload: false, target: OLDEST },
  plugins: [
    demoShop(),
    frameworkPieces(),
    startPage(),
    uni({ vueOptions: { template: { compilerOptions: { nodeTransforms: elementChanges } } } }),
    pageTexts(),
    UnoCSS(),
    onePieceForPhones,
    quickStart,
    androidFiles(),
    phonePages(),
    contentPolicy,
  ],
  resolve: {
    alias: { '@': fileURLToPath(new URL('src', import.meta.url)) },
  },
  css: {
    preprocessorOptions: {
      scss: { silenceDeprecations: ['legacy-js-api'] },
    },
  },
})
