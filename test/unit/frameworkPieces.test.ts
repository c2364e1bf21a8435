/*
 * Splits a small sample module with takeApart, bundles an entry against the pieces with rollup and
 * runs the outcome. This shows that shared state, prototype methods and start-up effects survive
 * the split, and that unused exports stay out of the bundle.
 */
import { rollup } from 'rollup'
import { expect, it } from 'vitest'
import { takeApart } from '../../scripts/build/frameworkPieces'

const module = `
import { base } from 'base'
let count = 0
function countUp() { count++ }
const shared = () => { countUp(); return base + count }
function Clock() {}
Clock.prototype.tell = function () { return 'tick' + shared() }
const clock = () => new Clock().tell()
const map = () => 'map of ' + uni.clock()
const player = () => 'player'
globalThis.started = true
export { clock, map, player as video, countUp }
`

/** Bundles only what is asked for from the pieces, as the build does, and runs it. */
async function use(entry: string) {
  const files = takeApart(module)
  const bundle = await rollup({
    input: 'entry',
    treeshake: { moduleSideEffects: id => ['entry', 'all', 'piece-start.js'].includes(id) },
    plugins: [{
      name: 'pieces',
      // Pieces import each other with a leading './', which the keys of the map don't have.
      resolveId: source => source.replace('./', ''),
      load: id => id === 'entry' ? entry : id === 'base' ? 'export const base = 40' : id === 'all' ? files.get('') : files.get(id),
    }],
  })
  const { output: [{ code }] } = await bundle.generate({ format: 'es' })
  return { code, result: (await import(/* @vite-ignore */ `data:text/javascript,${encodeURIComponent(code)}`)).default }
}

it('works as before when taken apart, and brings only what is used', async () => {
  const map = await use('import { map } from "all"; export default [map(), map(), globalThis.started]')
  // Base 40 plus a count of 1 gives 41, then 42, so both calls share one counter. The sample's
  // uni.clock() has to reach the module's own clock.
  expect(map.result).toEqual(['map of tick41', 'map of tick42', true])
  expect(map.code).not.toContain('player')

  const video = await use('import { video, countUp } from "all"; countUp(); export default video()')
  expect(video.result).toBe('player')
  expect(video.code).not.toContain('tick')
})
