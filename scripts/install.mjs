import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const read = path => JSON.parse(readFileSync(`${root}/${path}`, 'utf8'))

/** Installs the packages unless those that the app names are there in the locked versions. */
export function installPackages() {
  const { packages } = read('package-lock.json')
  const named = Object.keys({ ...packages[''].dependencies, ...packages[''].devDependencies }).map(name => `node_modules/${name}`)
  const ready = named.every(path => existsSync(`${root}/${path}/package.json`) && read(`${path}/package.json`).version === packages[path].version)
  if (ready) return
  console.log('Installing packages …')
  execFileSync('npm', [existsSync(`${root}/node_modules`) ? 'install' : 'ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
}
