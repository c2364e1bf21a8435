import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath, URL } from 'node:url'
import uniModule from '@dcloudio/vite-plugin-uni'
import { ElementTypes, NodeTypes, type NodeTransform, type TemplateChildNode } from '@vue/compiler-core'
import UnoCSS from 'unocss/vite'
import { defineConfig, type Plugin } from 'vite'
import { demoShop } from './demo/plugin'
import { contentPolicy } from './scripts/contentPolicy'
import { frameworkPieces } from './scripts/frameworkPieces'
import { pageTexts } from './scripts/pageTexts'
import { phonePages } from './scripts/phonePages'
import { startPage } from './scripts/startPage'

// The package is CommonJS: in an ES module its function stands one level deeper.
const uni = (uniModule as unknown as { default?: typeof uniModule }).default ?? uniModule

const forPhones = () => ['app', 'app-plus', 'app-harmony'].includes(process.env.UNI_PLATFORM ?? '')

/** The oldest script engines that the app runs in, on phones and in browsers. What can't be compiled for them, the lint rules keep out. */
const OLDEST = ['ios13', 'chrome66']

/** A phone runs the app as one script, so its builds can't be split; the browser keeps its lazy pieces. */
const onePieceForPhones: Plugin = {
  name: 'one-piece-for-phones',
  enforce: 'post',
  // Letters beyond ASCII would make the engine keep, and read, the whole script at two bytes a letter.
  config: () => (forPhones() ? { build: { terserOptions: { format: { ascii_only: true } } } } : undefined),
  outputOptions(options) {
    // The first script names every file that may follow, so their names are short. What is below 1 kB joins another one.
    if (!forPhones()) return { ...options, experimentalMinChunkSize: 1000, chunkFileNames: 'assets/[hash].js', assetFileNames: 'assets/[hash][extname]' }
    const { manualChunks: _, ...rest } = options
    return { ...rest, inlineDynamicImports: true }
  },
  /** All pages call the framework through one record, by its long names. Taken out of it once, they become short ones: an eighth of the script. */
  renderChunk(code) {
    if (!forPhones()) return
    const names = new Set<string>()
    const short = code.replace(/\bvue\.([a-z]\w*)/gi, (_, name: string) => (names.add(name), `vue_${name}`))
    if (names.size) return { code: short.replace(/(['"])use strict\1;/, `$&\nconst { ${[...names].map(name => `${name}: vue_${name}`).join()} } = vue;`), map: null }
  },
}

/** Android asks for consent before the app runs, so its links to the agreements have to name the shop's site themselves. */
const agreementLinks = (): Plugin => {
  let site = ''
  return {
    name: 'agreement-links',
    apply: 'build',
    configResolved({ env }) {
      site = String(env.VITE_APP_BASE_URL).replace(/\/api\/?$/, '')
    },
    // The framework copies the file while it writes.
    writeBundle: {
      order: 'post',
      sequential: true,
      handler() {
        const file = `${process.env.UNI_OUTPUT_DIR}/androidPrivacy.json`
        if (existsSync(file)) writeFileSync(file, readFileSync(file, 'utf8').replaceAll('SITE', site))
      },
    },
  }
}

/**
 * The framework puts an <img> without a text into each <image>, and screen readers then spell its address.
 * So a picture is silent, unless it has a name or a role of its own.
 */
const silentImages: NodeTransform = (node) => {
  if (node.type !== NodeTypes.ELEMENT || node.tag !== 'image' || node.props.some(({ name }) => name === 'role')) return
  const { loc } = node
  const isNamed = node.props.some(prop => (prop.type === NodeTypes.ATTRIBUTE ? prop.name : prop.arg?.loc.source) === 'aria-label')
  const [name, content] = isNamed ? ['role', 'img'] : ['aria-hidden', 'true']
  node.props.push({ type: NodeTypes.ATTRIBUTE, name, nameLoc: loc, value: { type: NodeTypes.TEXT, content, loc }, loc })
}

/** Beside an icon a bare text has no margin of its own, which is all that keeps them apart in old engines: so it becomes an element. */
const textsInRows: NodeTransform = (node) => {
  if (process.env.UNI_PLATFORM === 'app-harmony' || node.type !== NodeTypes.ELEMENT) return
  const isRow = node.props.some(prop => prop.type === NodeTypes.ATTRIBUTE && prop.name === 'class' && /(^|\s)(row|gap-\S+)(\s|$)/.test(prop.value?.content ?? ''))
  if (!isRow || !node.children.some(({ type }) => type === NodeTypes.ELEMENT)) return
  const isWords = (child: TemplateChildNode) => child.type === NodeTypes.INTERPOLATION || (child.type === NodeTypes.TEXT && !!child.content.trim())
  const children: TemplateChildNode[] = []
  for (const child of node.children) {
    const last = children[children.length - 1]
    if (!isWords(child)) children.push(child)
    else if (last?.type === NodeTypes.ELEMENT && last.loc.source === '') last.children.push(child)
    else children.push({ type: NodeTypes.ELEMENT, ns: node.ns, tag: process.env.UNI_PLATFORM === 'h5' ? 'uni-text' : 'text', tagType: ElementTypes.ELEMENT, props: [], children: [child], loc: { ...child.loc, source: '' }, codegenNode: undefined })
  }
  node.children = children
}

/** In the browser each <view> is a component of the framework, for the sake of its hover settings. One without them needs only the element. */
const plainViews: NodeTransform = (node) => {
  if (process.env.UNI_PLATFORM !== 'h5' || node.type !== NodeTypes.ELEMENT || node.tag !== 'view') return
  const needsComponent = node.props.some((prop) => {
    if (prop.type === NodeTypes.ATTRIBUTE) return /^(hover-|ref$)/.test(prop.name)
    // A record of settings may hold anything; "change:" names a script that runs beside the elements.
    return prop.name === 'bind' && /^$|^(hover-|ref$|change:)/.test(prop.arg?.loc.source ?? '')
  })
  if (needsComponent) return
  node.tag = 'uni-view'
  node.tagType = ElementTypes.ELEMENT
}

/** How the first script and the browser's start page are put, so that engines get through them sooner. */
const quickStart: Plugin = {
  name: 'quick-start',
  apply: 'build',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_, files) {
      for (const file of Object.values(files)) {
        // The first picture waits for the styles, but not for icons: in the browser their fonts, the app's and the video player's, are files of their own.
        if (file.type === 'asset' && file.fileName.endsWith('.css') && !forPhones()) {
          file.source = String(file.source).replace(/"?data:font\/ttf;(?:charset=utf-8;)?base64,([^")]+)"?/, (_, data: string) => {
            const font = this.emitFile({ type: 'asset', name: 'font.ttf', source: Buffer.from(data, 'base64') })
            return this.getFileName(font).replace(/.*\//, '')
          })
        }
        if (file.type !== 'chunk' || !file.isEntry) continue
        // A phone's script is one function. Marked as called at once, it isn't read twice.
        if (forPhones()) file.code = file.code.replace(/,(?=function\(\w+\)\{"use strict")/, ',!')
        // The first script is needed whole: the browser may compile it while it loads, not function by function.
        else file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      }
    },
  },
  // The start picture shows without the app's styles; the app's code still waits for them.
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const links: string[] = []
      const rest = html.replace(/ *<link rel="stylesheet".*>\n/g, link => (links.push(link), ''))
      return rest.replace('  </body>', `${links.join('')}  </body>`)
    },
  },
}

/** As a web server has to send it: no page of others may show the app in a frame, with its own pictures over the buttons. */
const headers = { 'Content-Security-Policy': "frame-ancestors 'self'" }

export default defineConfig({
  server: { headers },
  preview: { headers },
  // Safari's engine keeps a module preload that failed, and gives the failure to every later page.
  build: { modulePreload: false, target: OLDEST },
  plugins: [demoShop(), frameworkPieces(), startPage(OLDEST), uni({ vueOptions: { template: { compilerOptions: { nodeTransforms: [silentImages, textsInRows, plainViews] } } } }), pageTexts(), UnoCSS(), onePieceForPhones, quickStart, agreementLinks(), phonePages(OLDEST), contentPolicy],
  resolve: {
    alias: { '@': fileURLToPath(new URL('src', import.meta.url)) },
  },
  css: {
    preprocessorOptions: {
      scss: { silenceDeprecations: ['legacy-js-api'] },
    },
  },
})
