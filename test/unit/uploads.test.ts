import { nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readMissing } from '@/hooks/pageReads'
import { useUploads } from '@/hooks/useUploads'
import { useMemberStore } from '@/stores/member'
import { isPicked, localPath, markPicked } from '@/utils/picked'
import { openPage } from './support/framework'

/** Files that arrive when the test says so, and what stands in the form: on the phone, or on the server. */
function open(...names: string[]) {
  const files = ref(names.map(markPicked))
  const sent: { name: string; answer: (path?: string) => void; stopped: boolean; move: () => void }[] = []
  const { page: uploads, close } = openPage(() => useUploads(
    'image',
    () => files.value,
    (name, started) => new Promise<string | undefined>((answer) => {
      const file = { name, answer, stopped: false, move: () => {} }
      sent.push(file)
      started({ follow: (run) => { file.move = run }, stop: () => { file.stopped = true } })
    }),
    (picked, path) => { files.value = files.value.map(file => (file === picked ? path : file)) },
  ))
  const answer = async (name: string, path?: string) => {
    sent.filter(file => file.name === name).at(-1)!.answer(path)
    await vi.advanceTimersByTimeAsync(0)
  }
  const shown = () => files.value.map(file => (isPicked(file) ? localPath(file) : file))
  const stuck = () => files.value.filter(uploads.isStuck).map(localPath)
  return { files, sent, answer, stuck, shown, close, retry: uploads.retry, asked: () => sent.map(({ name }) => name) }
}

beforeEach(async () => {
  await useMemberStore().setToken('member-1-test')
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

it('what fails keeps its place while the others go on, and arrives there on another try', async () => {
  const { answer, shown, stuck, retry, asked } = open('a', 'b', 'c', 'd')
  await answer('a', '/a')
  await answer('b')
  await answer('c')
  await answer('d', '/d')
  expect([shown(), stuck(), asked()]).toEqual([['/a', 'b', 'c', '/d'], ['b', 'c'], ['a', 'b', 'c', 'd']])
  retry()
  await answer('b', '/b')
  await answer('c')
  // What the app does once there is a network again.
  readMissing()
  await answer('c', '/c')
  expect([shown(), stuck()]).toEqual([['/a', '/b', '/c', '/d'], []])
})

it('one that hangs holds nobody up, and can be sent again; as long as it moves it is waited for', async () => {
  const { answer, sent, shown, stuck, retry, asked } = open('a', 'b')
  vi.advanceTimersByTime(9000)
  sent[0]!.move()
  vi.advanceTimersByTime(9000)
  expect([stuck(), asked()]).toEqual([[], ['a']])
  vi.advanceTimersByTime(2000)
  expect([stuck(), asked()]).toEqual([['a'], ['a', 'b']])
  await answer('b', '/b')
  retry()
  expect([sent[0]!.stopped, asked()]).toEqual([true, ['a', 'b', 'a']])
  sent[0]!.answer('/late')
  await answer('a', '/a')
  expect(shown()).toEqual(['/a', '/b'])
})

it('what is taken away stops, and the next one goes; all of it stops with the page', async () => {
  const { files, sent, asked, close } = open('a', 'b', 'c')
  files.value = files.value.slice(1)
  await nextTick()
  expect([sent[0]!.stopped, asked()]).toEqual([true, ['a', 'b']])
  close()
  sent[1]!.answer('/b')
  await nextTick()
  expect([sent[1]!.stopped, asked()]).toEqual([true, ['a', 'b']])
})

it('what one member has chosen never goes out under the next', async () => {
  const { answer, asked, retry } = open('a', 'b')
  void useMemberStore().setToken('member-2-test')
  await answer('a')
  retry()
  expect(asked()).toEqual(['a'])
})
