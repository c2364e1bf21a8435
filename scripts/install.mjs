import { execFileSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const read = path => JSON.parse(readFileSync(`${root}/${path}`, 'utf8'))

/** What a folder's patches say; an install leaves a copy of those that it applied. */
const patches = folder => existsSync(`${root}/${folder}`) && readdirSync(`${root}/${folder}`).map(name => readFileSync(`${root}/${folder}/${name}`, 'utf8')).join()

/** Installs the packages unless those that the app names are there in the locked versions, patched as `patches` has it. */
export function installPackages() {
  const { packages } = read('package-lock.json')
  const named = Object.keys({ ...packages[''].dependencies, ...packages[''].devDependencies }).map(name => `node_modules/${name}`)
  const ready = named.every(path => existsSync(`${root}/${path}/package.json`) && read(`${path}/package.json`).version === packages[path].version)
  if (ready && patches('patches') === patches('node_modules/.patches')) return
  console.log('Installing packages …')
  // Anew, as what was patched once can't be patched in another way.
  execFileSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
}
