import { beforeEach, expect, it } from 'vitest'
import { useUploads } from '@/hooks/useUploads'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'

/** Files that arrive when the test says so. */
function open() {
  const arrived: string[] = []
  const answers: ((sent?: string) => void)[] = []
  const { underway, add } = openPage(() => useUploads(
    (_file: string) => new Promise<string | undefined>((resolve) => { answers.push(resolve) }),
    sent => arrived.push(sent),
  )).page
  const answer = async (...sent: (string | undefined)[]) => {
    for (const text of sent) {
      answers.shift()!(text)
      await new Promise(resolve => setTimeout(resolve))
    }
  }
  return { arrived, underway, add, answer }
}

beforeEach(() => useMemberStore().setToken('member-1-test'))

it('files of two choosers arrive in their order, without the one that failed', async () => {
  const { arrived, underway, add, answer } = open()
  void add(async () => ['1', '2'])
  void add(async () => ['3'])
  await answer()
  await answer('one', undefined)
  expect([arrived, underway.value]).toEqual([['one'], ['3']])
  await answer('three')
  expect([arrived, underway.value]).toEqual([['one', 'three'], []])
})

it('what was chosen under another login goes nowhere', async () => {
  const { arrived, underway, add, answer } = open()
  void add(async () => ['1', '2'])
  await new Promise(resolve => setTimeout(resolve))
  useMemberStore().logout()
  await answer('one')
  expect([arrived, underway.value]).toEqual([[], []])

  await add(async () => {
    await useMemberStore().setToken('member-2-test')
    return ['3']
  })
  expect(underway.value).toEqual([])
})
