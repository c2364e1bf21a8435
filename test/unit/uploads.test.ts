/*
 * Follows picked pictures through the upload queue: one goes at a time, and the path from the
 * server takes the picture's place in the form. An answer of undefined leaves it stuck for another
 * try, while false means that no try can help. open() holds back each send until the test answers
 * it, so the order of sends and answers is in the test's hands. Removing the picture, closing the
 * page or a change of member keeps the queue from going on with it.
 */
import { nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readMissing } from '@/hooks/pageReads'
import { useUploads } from '@/hooks/useUploads'
import { useMemberStore } from '@/stores/member'
import { isPicked, localPath, markPicked } from '@/utils/picked'
import { uploadImage } from '@/utils/image'
import { arrivalOf } from '@/utils/upload'
import type { Trouble } from '../../demo/world'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

/** Files that arrive when the test says so, and what stands in the form: on the phone, or on the server. */
function open(...names: string[]) {
  const files = ref(names.map(markPicked))
  const sent: { name: string; answer: (path?: string | false) => void; stopped: boolean; move: () => void }[] = []
  const { page: uploads, close } = openPage(() => useUploads(
    'image',
    () => files.value,
    (name, started) => new Promise<string | undefined | false>((answer) => {
      const file = { name, answer, stopped: false, move: () => {} }
      sent.push(file)
      started({ follow: (run) => { file.move = run }, stop: () => { file.stopped = true } })
    }),
    (picked, path) => { files.value = files.value.map(file => (file === picked ? path : file)) },
  ))
  const answer = async (name: string, path?: string | false) => {
    // The newest send of that name is answered, since a retry sends the same name once more.
    sent.filter(file => file.name === name).at(-1)!.answer(path)
    // Lets the promises run under the fake timers, so that the next send has started.
    await vi.advanceTimersByTimeAsync(0)
  }
  const shown = () => files.value.map(file => (isPicked(file) ? localPath(file) : file))
  const stuck = () => files.value.filter(uploads.isStuck).map(localPath)
  const refused = () => files.value.filter(uploads.isRefused).map(localPath)
  return { refused, files, sent, answer, stuck, shown, close, retry: uploads.retry, asked: () => sent.map(({ name }) => name) }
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
  // b and c line up again; c goes once b is through.
  retry()
  await answer('b', '/b')
  await answer('c')
  // What the app does once there is a network again.
  readMissing()
  await answer('c', '/c')
  expect([shown(), stuck()]).toEqual([['/a', '/b', '/c', '/d'], []])
})

it('what can never arrive says so, and isn\'t sent again', async () => {
  const { answer, stuck, refused, retry, asked } = open('a', 'b')
  await answer('a', false)
  await answer('b')
  readMissing()
  await answer('b')
  // A refused file counts as stuck too, but retry() passes it by: a was sent once, b three times.
  retry()
  expect([stuck(), refused(), asked()]).toEqual([['a'], ['a'], ['a', 'b', 'b', 'b']])
})

// The first and the last row meet the same silence; that the phone can't find the file any more is
// what turns undefined into false.
it.each<[string, Trouble, unknown, string | undefined | false]>([
  ['no network', { path: 'file/image', noAnswer: true }, { size: 900 }, undefined],
  ['a server in trouble', { path: 'file/image', text: '', status: 502 }, { size: 900 }, undefined],
  ['the end of the login', { path: 'file/image', code: 401 }, { size: 900 }, undefined],
  ['a refusal', { path: 'file/image', code: 0, msg: '图片不合规' }, { size: 900 }, false],
  ['a limit of the server', { path: 'file/image', text: '', status: 413 }, { size: 900 }, false],
  ['a phone that no longer has it', { path: 'file/image', noAnswer: true }, new Error('no such file'), false],
])('whether another try may help a picture that met %s', async (_, trouble, info, outcome) => {
  // Nothing in this test would move the faked timers on.
  vi.useRealTimers()
  shop.trouble(trouble)
  phone.answers.getFileInfo = info
  expect(await arrivalOf('cat.jpg', uploadImage({ filePath: 'cat.jpg' }))).toBe(outcome)
})

it('one that hangs holds nobody up, and can be sent again; as long as it moves it is waited for', async () => {
  const { answer, sent, shown, stuck, retry, asked } = open('a', 'b')
  vi.advanceTimersByTime(9000)
  // The movement starts the wait anew: after 18 seconds a has been still for 9 and may go on,
  // after 20 it has been still for 11 and is given up.
  sent[0]!.move()
  vi.advanceTimersByTime(9000)
  expect([stuck(), asked()]).toEqual([[], ['a']])
  vi.advanceTimersByTime(2000)
  expect([stuck(), asked()]).toEqual([['a'], ['a', 'b']])
  await answer('b', '/b')
  retry()
  expect([sent[0]!.stopped, asked()]).toEqual([true, ['a', 'b', 'a']])
  // This answer belongs to the send that was replaced, so its path must not land in the form.
  sent[0]!.answer('/late')
  await answer('a', '/a')
  expect(shown()).toEqual(['/a', '/b'])
})

it('what is taken away stops, and the next one goes; all of it stops with the page', async () => {
  const { files, sent, asked, close } = open('a', 'b', 'c')
  files.value = files.value.slice(1)
  // The removal is noticed with the next tick, when Vue runs its watchers.
  await nextTick()
  expect([sent[0]!.stopped, asked()]).toEqual([true, ['a', 'b']])
  close()
  // On an open page this answer would let c go.
  sent[1]!.answer('/b')
  await nextTick()
  expect([sent[1]!.stopped, asked()]).toEqual([true, ['a', 'b']])
})

it('what one member has chosen never goes out under the next', async () => {
  const { answer, asked, retry } = open('a', 'b')
  // The token changes while a is on its way; neither its failure nor retry() may send anything
  // after that.
  void useMemberStore().setToken('member-2-test')
  await answer('a')
  retry()
  expect(asked()).toEqual(['a'])
})
