// The whole gate: npm test. A step's output is shown when it fails; the last line counts all tests.
import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { prepareChromium } from './chromium.mjs'
import { installPackages, root } from './install.mjs'

const reports = `${root}/dist/reports`
const start = Date.now()
const seconds = since => `${((Date.now() - since) / 1000).toFixed(0)} s`

/** Runs a program of the packages; settles with whether it went well. */
function step(name, [program, ...args], env = {}) {
  const since = Date.now()
  return new Promise((resolve) => {
    const child = spawn('npx', ['--no-install', program, ...args], {
      cwd: root,
      env: { ...process.env, FORCE_COLOR: '0', ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
      shell: process.platform === 'win32',
    })
    let output = ''
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding('utf8')
      stream.on('data', text => (output += text))
    }
    child.on('close', (code) => {
      console.log(`${code ? '✗' : '✓'} ${name} (${seconds(since)})${code ? `\n${output.trim()}\n` : ''}`)
      resolve(code === 0)
    })
  })
}

const readReport = (name) => {
  try {
    return JSON.parse(readFileSync(`${reports}/${name}.json`, 'utf8'))
  }
  catch {
    return {}
  }
}

installPackages()
const advice = prepareChromium()
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })

const steps = await Promise.all([
  step('types', ['vue-tsc', '--noEmit']),
  step('lint', ['eslint']),
  step('unit tests', ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${reports}/unit.json`]),
  step('browser build', ['uni', 'build']),
  step('phone build for Android and iOS', ['uni', 'build', '-p', 'app']).then(built => built
    && step('the app as a phone runs it', ['vitest', 'run', '--config', 'test/phone/vitest.config.ts', '--reporter=default', '--reporter=json', `--outputFile.json=${reports}/phone.json`])),
  step('phone build for HarmonyOS', ['uni', 'build', '-p', 'app-harmony']),
])

if (advice) console.log(`✗ journeys in the browser: ${advice}`)
// On their own, so that nothing slows the browser down.
const [, , , hasBrowserBuild] = steps
steps.push(!advice && hasBrowserBuild && await step('journeys in the browser', ['playwright', 'test', '--reporter=list,json'], {
  PLAYWRIGHT_JSON_OUTPUT_NAME: `${reports}/browser.json`,
}))

const units = [readReport('unit'), readReport('phone')]
const count = key => units.reduce((sum, report) => sum + (report[key] ?? 0), 0)
const { stats: browser = {}, suites = [] } = readReport('browser')
const passed = count('numPassedTests') + (browser.expected ?? 0) + (browser.flaky ?? 0)
const failedTests = count('numFailedTests') + (browser.unexpected ?? 0)
/** The titles of journeys that passed on their second try: a busy machine, or the first sign of a fault. */
const secondTries = ({ suites = [], specs = [] }) => [
  ...specs.filter(({ tests }) => tests.some(({ status }) => status === 'flaky')).map(({ file, title }) => `  ${file}: ${title}`),
  ...suites.flatMap(secondTries),
]
const repeated = suites.flatMap(secondTries)
if (repeated.length) console.log(`\nPassed on a second try:\n${repeated.join('\n')}`)
const failedSteps = steps.filter(good => !good).length
console.log(`\n${failedSteps ? `${failedSteps} of ${steps.length} steps failed` : 'All steps passed'} in ${seconds(start)}`)
console.log(`${passed} passed, ${failedTests || failedSteps} failed`)
process.exit(failedSteps || !passed ? 1 : 0)
