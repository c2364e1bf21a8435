/*
 * Checks the life of a single analysis, from the tap to its report, against a simulated shop. A
 * run moves between states such as "empty", "underway", "asking", "held", "busy", "still" and
 * "done": `start` sends the first operation, `look` asks where the task stands and sends the next
 * one, and `proceed` goes on where the member has to decide. While a run is open, the phone keeps
 * a record of it so that a later login can pick it up. The request key ties its operations
 * together, and the tests count operations and keys to show that nothing is started or paid twice.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getPetAiDataSource } from '@/addon/pet_ai/api'
import { runOf, runTexts } from '@/addon/pet_ai/components/run/analysisRun'
import type { CapabilityCode } from '@/addon/pet_ai/utils/capabilityRecords'
import { useMemberStore } from '@/stores/member'
import { apiClient, path } from '@/utils/request'
import type { Trouble } from '../../demo/world'
import { phone, shop } from './support/phone'

let logins = 0
/** Every login finds what the phone keeps, as after a restart of the app. */
const login = (id = 1) => useMemberStore().setToken(`member-${id}-test${++logins}`)
/**
 * Looks the run up anew on each call, because a login in between replaces it.
 */
const run = (code: CapabilityCode, pet = 1) => runOf(code, pet)!
const photo = { file: 'wound.png' }

/**
 * `request_key` shows whether two operations belong to the same run. `task_id` is optional because
 * a start may be sent before any task is known.
 */
interface Sent { operation: string, request_key: string, task_id?: string }
const sent = (code: string) => shop.log(`pet/ai/capability/${code}`).map(({ body }) => body as Sent)
const operations = (code: string) => sent(code).map(({ operation }) => operation)
/**
 * Finds the records of unfinished runs; an empty list means that nothing is left to pick up after
 * a restart.
 */
const kept = () => [...phone.storage.keys()].filter(key => key.startsWith('pet-ai-recovery-v2:'))

/**
 * Looks until the run leaves "underway" or the looks are used up, so a returned "underway" means
 * that no end was reached. Six looks are enough for the usual steps.
 */
async function look(code: CapabilityCode, times = 6) {
  for (let count = 0; count < times && run(code).state === 'underway'; count++) await run(code).look()
  return run(code).state
}

beforeEach(async () => {
  await login()
  await getPetAiDataSource().grantProviderConsent!()
  shop.clearLog()
})

it('goes through the steps of a photo under one key, and ends with its report', async () => {
  await run('skin').start(photo)
  expect(run('skin').state).toBe('underway')
  expect(kept()).toEqual(['pet-ai-recovery-v2:1:1:skin'])
  expect(await look('skin')).toBe('done')
  expect(operations('skin')).toEqual(['start', 'summary', 'report'])
  const [first, ...others] = sent('skin')
  // The later steps carry the key of the start and the id of its task, which is also the id of the
  // result.
  expect(others.every(({ request_key, task_id }) => request_key === first!.request_key && task_id === run('skin').result)).toBe(true)
  expect(kept()).toEqual([])
  run('skin').see()
  expect(run('skin').state).toBe('empty')
})

it('belongs to one pet', async () => {
  await run('skin').start(photo)
  expect(run('skin', 2).state).toBe('empty')
})

it('starts once, however often it is tapped', async () => {
  // Two taps at the same moment and one while the run is under way: a single start may be sent.
  await Promise.all([run('eye').start(photo), run('eye').start(photo)])
  await run('eye').start(photo)
  expect(operations('eye').filter(operation => operation === 'start')).toHaveLength(1)
})

describe('a start that the server refuses', () => {
  // Known codes become a `refusal` without being shown as text. Another message is shown as it is,
  // and an empty one is replaced by a general text.
  it.each<[string, Partial<Trouble>, Partial<ReturnType<typeof run>>]>([
    ['without a card', { code: 0, msg: 'PET_AI_MEMBER_REQUIRED' }, { refusal: 'required' }],
    ['with too small a card', { code: 0, msg: 'PET_AI_MEMBER_CAPABILITY_FORBIDDEN' }, { refusal: 'forbidden' }],
    ['without points', { code: 0, msg: 'PET_AI_POINT_NOT_ENOUGH' }, { refusal: 'points' }],
    ['with its reason', { code: 0, msg: '照片太暗了' }, { refusal: '', text: '照片太暗了' }],
    ['without a word', { code: 0, msg: '' }, { refusal: '', text: runTexts.notStarted }],
  ])('%s leaves nothing behind', async (_name, trouble, told) => {
    // A clear refusal means that nothing was started, so the run is empty and no record stays. The
    // second try must reuse the uploaded photo.
    shop.trouble({ path: 'pet/ai/capability/eye', ...trouble })
    await run('eye').start(photo)
    expect(run('eye')).toMatchObject({ state: 'empty', ...told })
    expect(kept()).toEqual([])
    shop.trouble()
    await run('eye').start(photo)
    // The photo was there already.
    expect(shop.log('file/image')).toHaveLength(1)
    expect(run('eye').state).toBe('underway')
  })

  it('or that a phone without a network never sends can be sent again at once', async () => {
    // No answer would normally leave open whether the start arrived. With the phone known to be
    // offline it can't have been sent, so the run is empty again instead of held.
    vi.stubGlobal('navigator', { onLine: false })
    shop.trouble({ path: 'pet/ai/capability/health_assessment', noAnswer: true })
    await run('health_assessment').start({})
    expect(run('health_assessment')).toMatchObject({ state: 'empty', text: '网络已断开，还没有提交，请联网后再试' })
    vi.unstubAllGlobals()
    shop.trouble()
    await run('health_assessment').start({})
    expect(run('health_assessment').taskId).toBeTruthy()
  })

  it('because the login has ended can be tried again after the next one', async () => {
    shop.trouble({ path: 'pet/ai/capability/eye', code: 401, msg: '请先登录' })
    await run('eye').start(photo)
    // A 401 counts as a refusal: there is no record that could bring this start back as held after
    // the next login.
    expect(kept()).toEqual([])
    await login()
    expect(run('eye').state).toBe('empty')
  })
})

it('sends nothing without a card, and nothing for whoever logs in meanwhile', async () => {
  // Member 3 has no card, so the start ends before any request. The empty list at the end covers
  // this try as well as the next.
  await login(3)
  await run('eye').start(photo)
  expect(run('eye').refusal).toBe('required')
  await login()
  shop.trouble({ path: 'file/image', late: 50 })
  const started = run('eye').start(photo)
  // After 20 ms the upload, which takes 50, is still running, so the member changes between the
  // photo and the start. The start must not go out under the new login.
  await new Promise(resolve => setTimeout(resolve, 20))
  await login(2)
  await started
  expect([sent('eye'), kept()]).toEqual([[], []])
})

it('leaves nothing on the phone of whoever logs out, also when its answer comes later', async () => {
  shop.trouble({ path: 'pet/ai/capability/eye', done: true, late: 100 })
  const started = run('eye').start(photo)
  // The record is there before the answer is, so a start can be found again even if the app ends
  // in between.
  await vi.waitFor(() => expect(kept()).toHaveLength(1))
  useMemberStore().logout(true)
  expect(kept()).toEqual([])
  // The answer arrives after the logout and must not write the record again.
  await started
  expect(kept()).toEqual([])
})

// From the phone both cases look alike, a 502 without content; `done` tells whether the server has
// carried the start out. The phone can't know, so the same rules have to suit both.
describe.each([['that never arrived', false], ['whose answer got lost', true]])('a start %s', (_name, done) => {
  beforeEach(async () => {
    shop.trouble({ path: 'pet/ai/capability/ear', done, text: '', status: 502 })
    await run('ear').start(photo)
    shop.trouble()
  })

  it('is held, also after a restart, and never sent again by itself', async () => {
    for (const again of [false, true]) {
      if (again) await login()
      expect(run('ear')).toMatchObject({ state: 'held', text: runTexts.held, taskId: undefined })
      // None of the three calls may send anything: a second start could be paid a second time. The
      // second round repeats this after a new login.
      await run('ear').start(photo)
      await run('ear').look()
      await run('ear').resume()
      expect(operations('ear')).toEqual(['start'])
    }
  })

  it('goes on as the same one when the member looks where it stands, and is paid once', async () => {
    // A failed `proceed` leaves the run held and adds that the state couldn't be read, instead of
    // taking it for a failure.
    shop.trouble({ path: 'pet/ai/capability/ear', text: '', status: 502 })
    await run('ear').proceed()
    expect(run('ear')).toMatchObject({ state: 'held', text: runTexts.held + runTexts.unread })
    shop.trouble()
    await login()
    await run('ear').proceed()
    expect(await look('ear')).toBe('done')
    expect(new Set(sent('ear').map(({ request_key }) => request_key)).size).toBe(1)
    // The balance comes out the same whether the server had carried out the first start or not, so
    // sending it again under its key costs nothing more.
    expect((await apiClient.get<{ total: number }>(path`ai_member_card/point/balance`)).data!.total).toEqual(250)
  })

  it('can be given up: the next one is new, or finds what the server holds', async () => {
    run('ear').giveUp()
    expect([run('ear').state, kept()]).toEqual(['empty', []])
    await run('ear').start(photo)
    const [first, second] = sent('ear')
    expect(second!.request_key).not.toBe(first!.request_key)
    // If the server holds the first task, the new start meets that one and the run is held again;
    // otherwise the second start simply goes ahead.
    expect(run('ear').state).toBe(done ? 'held' : 'underway')
    // The photo of the second one isn't what the first one looks at.
    expect(!run('ear').media).toBe(done)
    await run('ear').proceed()
    expect(await look('ear')).toBe('done')
    // `proceed` takes up the task that really exists: under the first key if the server held it,
    // otherwise under the second.
    expect(sent('ear').at(-1)!.request_key).toBe((done ? first : second)!.request_key)
    expect(operations('ear')).toEqual(['start', 'start', 'summary', 'report'])
  })
})

// A busy provider ends the automatic looks. The state survives a login, and `proceed` repeats the
// summary under the old key, so "summary" appears twice but the start once.
it('waits for the member where the provider was busy, and goes on under the same key', async () => {
  await run('oral').start(photo)
  expect(await look('oral')).toBe('busy')
  await login()
  expect(run('oral')).toMatchObject({ state: 'busy', text: runTexts.busy })
  await run('oral').proceed()
  expect(await look('oral')).toBe('done')
  expect(operations('oral')).toEqual(['start', 'summary', 'summary', 'report'])
  expect(new Set(sent('oral').map(({ request_key }) => request_key)).size).toBe(1)
})

it('never shows as a result what nobody is sure of, what failed or what says nothing', async () => {
  await run('vomit').start(photo)
  expect(await look('vomit')).toBe('held')
  await run('vomit').proceed()
  // Asking again doesn't settle an unsure outcome: the run stays held and only its text says more.
  expect(run('vomit')).toMatchObject({ state: 'held', text: runTexts.held + runTexts.unsure })

  await run('excrement').start(photo)
  expect(await look('excrement')).toBe('empty')
  expect(run('excrement').text).toBe(runTexts.failed)

  await run('video').start({ file: 'run.mp4' })
  // The task has succeeded, yet its data says there is no pet in the video, so the run ends empty
  // with that text and not with a result.
  shop.trouble({ path: 'pet/ai/capability/task/*', data: { id: 9, capability: 'video', status: 'SUCCEEDED', stage: 'REPORT_COMPLETED', data: { is_pet_exist: 0 } } })
  await run('video').look()
  expect(run('video')).toMatchObject({ state: 'empty', text: runTexts.noPet })

  shop.trouble({ path: 'pet/ai/capability/report/*', data: { id: 1, capability: 'breed', verdict: 'healthy' } })
  await run('breed').start(photo)
  // A report without usable content isn't taken as the end. Twelve looks here and up to six below
  // stay under the twenty after which a run stands still.
  expect(await look('breed', 12)).toBe('underway')
  shop.trouble()
  expect(await look('breed')).toBe('done')
})

describe('a later step', () => {
  const start = async () => {
    await run('eye').start(photo)
    expect(run('eye').state).toBe('underway')
  }

  it('whose answer got lost goes on where the server stands', async () => {
    await start()
    // The server has done the summary although its answer is lost. The next look reads the task as
    // it stands, so "summary" isn't sent again.
    shop.trouble({ path: 'pet/ai/capability/eye', done: true, text: '', status: 502 })
    expect(await look('eye')).toBe('done')
    expect(operations('eye')).toEqual(['start', 'summary', 'report'])
  })

  it.each<[string, Partial<Trouble>, string]>([
    ['that never arrived', { text: '', status: 502 }, '正在准备分析…'],
    ['that is refused', { code: 0, msg: '请稍后继续' }, '请稍后继续'],
  ])('%s stands still until the member goes on', async (_name, trouble, told) => {
    await start()
    shop.trouble({ path: 'pet/ai/capability/eye', ...trouble })
    expect(await look('eye')).toBe('still')
    expect(run('eye').text).toBe(told)
    shop.trouble()
    // `resume` must not repeat the step by itself; it takes `proceed`, which sends the second
    // "summary" seen at the end. Until then the text stays as it was.
    await run('eye').resume()
    expect([operations('eye'), run('eye').state, run('eye').text]).toEqual([['start', 'summary'], 'still', told])
    await run('eye').proceed()
    expect(await look('eye')).toBe('done')
    expect(operations('eye')).toEqual(['start', 'summary', 'summary', 'report'])
  })
})

it.each<[string, string, Partial<Trouble>, string]>([
  ['eye', 'summary', { code: 401, msg: '请先登录' }, 'still'],
  ['eye', 'summary', { late: 1000 }, 'still'],
  ['health_assessment', 'answer', { code: 401, msg: '请先登录' }, 'asking'],
])('%s: after a login that ended, or a reload, at "%s" the member goes on from the first look', async (name, operation, trouble, state) => {
  const code = name as CapabilityCode
  await run(code).start(code === 'eye' ? photo : {})
  // Only the assessment has questions here; for "eye" the loop does nothing and `answered` is true
  // from the start.
  for (const question of run(code).questions) run(code).answer(question, question.options[1]!.id)
  shop.trouble({ path: `pet/ai/capability/${code}`, ...trouble })
  // Holds the run of the present login on purpose, since `run(code)` would return another one
  // after the login below.
  const now = run(code)
  // Not awaited: the login has to change while the operation is still on its way or has just been
  // refused.
  void (now.state === 'asking' ? now.proceed() : now.look())
  await vi.waitFor(() => expect(operations(code).at(-1)).toBe(operation))
  shop.trouble()
  await login()
  await run(code).resume()
  expect(run(code)).toMatchObject({ state, answered: true })
  await run(code).proceed()
  expect(await look(code)).toBe('done')
})

it('stands still after twenty looks without an end', async () => {
  await run('eye').start(photo)
  shop.trouble({ path: 'pet/ai/capability/task/*', noAnswer: true })
  // Looks without an answer count too: after 19 the run is still under way, and the twentieth
  // stops it. Unlike after a step that didn't get through, `resume` alone sets it looking again.
  expect(await look('eye', 19)).toBe('underway')
  expect(await look('eye', 1)).toBe('still')
  shop.trouble()
  await run('eye').resume()
  expect(await look('eye')).toBe('done')
})

it('keeps the answers of an assessment, and sends them all at once', async () => {
  await run('health_assessment').start({})
  expect(run('health_assessment').state).toBe('asking')
  // Picks the second option of each question in the range; the end isn't included.
  const answer = (from: number, to: number) => {
    for (const question of run('health_assessment').questions.slice(from, to)) run('health_assessment').answer(question, question.options[1]!.id)
  }
  answer(0, 3)
  // With three of six answers this sends nothing, as the single "answer" among the operations
  // below shows. The three are still there after the login.
  await run('health_assessment').proceed()
  await login()
  expect(run('health_assessment')).toMatchObject({ state: 'asking', answered: false })
  expect(run('health_assessment').answers).toHaveLength(3)
  // Answers the third question a second time, which must replace its answer and not add a seventh.
  answer(2, 6)
  await run('health_assessment').proceed()
  expect(await look('health_assessment')).toBe('done')
  expect(operations('health_assessment')).toEqual(['start', 'questions', 'answer', 'report'])
  // Question 1 goes out with option 12 and question 6 with option 62, together in one operation.
  expect(sent('health_assessment')[2]).toMatchObject({ medical_record_id: 'r505', answers: [1, 2, 3, 4, 5, 6].map(id => ({ question_id: id, option_id: id * 10 + 2 })) })
})

it('reads questions that were not there at first', async () => {
  // The stage says that the questions are ready, but the answer brings none. The run stands still
  // instead of asking an empty list.
  shop.trouble({ path: 'pet/ai/capability/health_assessment', times: 1, data: { id: 505, capability: 'health_check', status: 'RUNNING', stage: 'QUESTIONS_COMPLETED' } })
  await run('health_assessment').start({})
  expect(run('health_assessment').state).toBe('still')
  // Grouped by category and with ids that are text; the run turns this into one flat list in the
  // order of the categories.
  const questions = { 饮食: [{ id: 'a', title: '吃得好吗？', options: [{ option_id: 'y', text: '好' }] }], 睡眠: [{ id: 'b', title: '睡得好吗？', options: [{ option_id: 'n', text: '不好' }] }] }
  shop.trouble({ path: 'pet/ai/capability/task/505', data: { id: 505, capability: 'health_check', status: 'RUNNING', stage: 'QUESTIONS_COMPLETED', data: { questions_by_category: questions } } })
  await run('health_assessment').proceed()
  expect(run('health_assessment')).toMatchObject({ state: 'asking', answered: false, text: '' })
  expect(run('health_assessment').questions.map(({ text }) => text)).toEqual(['吃得好吗？', '睡得好吗？'])
})

it('shows the last result of a sound again, also when the next one can\'t start', async () => {
  const sound = { file: 'bark.mp3' }
  await run('sound_emotion').start(sound)
  expect(await look('sound_emotion')).toBe('done')
  const { result } = run('sound_emotion')
  run('sound_emotion').see()
  await login()
  // Having been seen empties a photo's run, but a sound keeps its last result, even over a login.
  expect(run('sound_emotion')).toMatchObject({ state: 'done', result })
  shop.trouble({ path: 'pet/ai/capability/sound_emotion', code: 0, msg: 'PET_AI_POINT_NOT_ENOUGH' })
  await run('sound_emotion').start(sound)
  // A refused start puts the reason beside the old result and doesn't replace it; the start that
  // succeeds below does.
  expect(run('sound_emotion')).toMatchObject({ state: 'done', result, refusal: 'points' })
  shop.trouble()
  await run('sound_emotion').start(sound)
  expect(run('sound_emotion').state).toBe('underway')
})
