/*
 * Puts together the lint rules that keep the app's code running on old phones and its folders in
 * order. The lists at the top hold selectors, global names and import patterns, each with the
 * message that a developer sees. The export spreads them into blocks by file path. A later block
 * that matches the same file replaces a rule's options instead of adding to them, so blocks repeat
 * what must still hold, and their order counts.
 */
import { readdirSync } from 'node:fs'
import vue from 'eslint-plugin-vue'
import typescript from 'typescript-eslint'

const OLD_PHONE = 'Phones with iOS 13 or Android 8 lack it, and the build leaves it as it is.'
/**
 * The first selector goes by the method's name alone, so `at` on an object of the app's own is
 * reported too. The second finds lookbehind, `(?<=` and `(?<!`, in regex literals; a named group
 * such as `(?<year>` passes.
 */
const lateSyntax = [
  { selector: 'CallExpression[callee.property.name=/^(at|replaceAll|findLast|findLastIndex|toReversed|toSorted|toSpliced|hasOwn|groupBy|withResolvers)$/]', message: OLD_PHONE },
  { selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]', message: OLD_PHONE },
]
const PHONE_CLOCK = 'The phone\'s clock may be days off: use serverNow, shopDay or useCountDown.'
/**
 * Only `new Date()` without arguments reads the clock; `new Date(time)` passes.
 */
const phoneClock = [
  { selector: 'MemberExpression[object.name="Date"][property.name="now"]', message: PHONE_CLOCK },
  { selector: 'NewExpression[callee.name="Date"][arguments.length=0]', message: PHONE_CLOCK },
]
/** What pages and components don't write, in their scripts and in their templates. */
const scriptSyntax = [
  {
    selector: 'CallExpression[callee.name="onShow"] > :matches(Identifier.arguments, ArrowFunctionExpression[body.type="CallExpression"])',
    message: 'Use reloadOnShow: coming back from the camera or the album must not undo what was chosen.',
  },
  ...lateSyntax,
]
const templateSyntax = [...lateSyntax]
const lateGlobals = ['BigInt', 'WeakRef', 'structuredClone'].map(name => ({ name, message: OLD_PHONE }))
/** What only browsers have: a phone runs the app's code beside its web view. */
const browserGlobals = [
  'window', 'document', 'location', 'navigator', 'localStorage', 'sessionStorage', 'fetch', 'XMLHttpRequest', 'URL', 'URLSearchParams', 'TextEncoder', 'TextDecoder', 'Blob',
  'FormData', 'FileReader', 'Image', 'atob', 'btoa', 'crypto', 'performance', 'requestAnimationFrame', 'queueMicrotask', 'AbortController', 'globalThis', 'Intl',
].map(name => ({ name, message: 'A phone has no such thing: the browser\'s stand-ins in src/platform may use it.' }))

/** The rooms of `src`: imports point down this list. */
const rooms = ['app', 'addon', 'kits', 'diy', 'components', 'hooks', 'api', 'routing', 'stores', 'utils', 'platform', 'locale']
/**
 * The path is relative, so ESLint has to start in the project's root, or this throws. A new
 * feature folder counts without a change here.
 */
const features = readdirSync('src/addon')
/**
 * Matches `@`, `..` or `../..`, but not `./`, so imports from the same folder stay free.
 */
const UP = '(@|\\.\\.(/\\.\\.)*)'
/**
 * The slash after the name keeps longer names apart: `@/app/x` is refused for `app`, `@/apple/x`
 * is not.
 */
const upward = above => ({
  regex: `^${UP}/(${above.join('|')})/`,
  message: `Imports point down: ${rooms.join(', ')}. Give the piece its right room, or let it tell the app by appCallbacks.`,
})
/**
 * With a feature `shop`, `@/addon/shop/api` and `../shop/stores/cart` pass, while
 * `@/addon/shop/pages/x` is refused. The list holds the importing feature as well, so its own
 * files are best reached by relative paths without its name.
 */
const otherFeature = {
  regex: `^${UP}(/addon)?/(${features.join('|')})/(?!api$|stores/)`,
  message: 'Of another feature only its api.ts and its stores are open: what two features need belongs into a shared room.',
}
/**
 * `index` counts from the second room, so `slice(0, index + 1)` gives just the rooms above: for
 * `kits` it is 1, which yields `app` and `addon`. Both patterns for `addon` share one block, as a
 * second block would drop the first.
 */
const order = rooms.slice(1).map((room, index) => ({
  files: [`src/${room}/**`],
  rules: { 'no-restricted-imports': ['error', { patterns: [upward(rooms.slice(0, index + 1)), ...(room === 'addon' ? [otherFeature] : [])] }] },
}))

export default typescript.config(
  { ignores: ['dist/', 'node_modules/'] },
  typescript.configs.recommended,
  vue.configs['flat/essential'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: typescript.parser } },
    rules: {
      'vue/multi-word-component-names': 'off',
      // What the browser calls an element is the framework's own control here.
      'vue/no-reserved-component-names': 'off',
      'no-restricted-syntax': ['error', ...scriptSyntax],
      'vue/no-restricted-syntax': ['error', ...templateSyntax],
      'vue/no-v-html': 'error',
      'vue/no-restricted-html-elements': ['error',
        { element: ['web-view', 'iframe'], message: 'Use WebFrame: from a plain web view a page can command the phone and the app.' },
        { element: 'rich-text', message: 'Use RichText, which takes out what HTML must not do here.' },
      ],
    },
  },
  { files: ['src/components/**/{WebFrame,RichText}.vue'], rules: { 'vue/no-restricted-html-elements': 'off' } },
  {
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_', ignoreRestSiblings: true }],
      '@typescript-eslint/no-unused-expressions': ['error', { allowShortCircuit: true, allowTernary: true }],
      'eqeqeq': ['error', 'always', { null: 'ignore' }],
      'no-restricted-globals': ['error', 'event', 'name'],
      'prefer-const': 'error',
    },
  },
  { files: ['src/**/*.ts'], rules: { 'no-restricted-syntax': ['error', ...lateSyntax] } },
  { files: ['src/addon/**/*.ts'], rules: { 'no-restricted-syntax': ['error', ...lateSyntax, ...phoneClock] } },
  {
    files: ['src/addon/**/*.vue'],
    rules: {
      'no-restricted-syntax': ['error', ...scriptSyntax, ...phoneClock],
      'vue/no-restricted-syntax': ['error', ...templateSyntax, ...phoneClock],
    },
  },
  { files: ['src/**/*.{ts,vue}'], rules: { 'no-restricted-globals': ['error', 'event', 'name', ...lateGlobals, ...browserGlobals] } },
  { files: ['src/platform/**'], rules: { 'no-restricted-globals': ['error', 'event', 'name', ...lateGlobals] } },
  ...order,
)
