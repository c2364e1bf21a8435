/*
 * Gathers the icon classes starting with i-ri- from the .vue and .ts sources and has UnoCSS
 * generate them under the app's own config; a name it can't match fails.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createGenerator } from 'unocss'
import { expect, test } from 'vitest'
import config from '../../uno.config'

test('each icon that the app names can be shown', async () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(name => /\.(vue|ts)$/.test(name))
  const names = new Set(files.flatMap(name => readFileSync(`src/${name}`, 'utf8').match(/\bi-ri-[\w-]+/g) ?? []))
  // Without this, a pattern that finds nothing would let the test pass.
  expect(names.size).toBeGreaterThan(0)
  const { matched } = await (await createGenerator(config)).generate(names)
  expect([...names].filter(name => !matched.has(name))).toEqual([])
})
