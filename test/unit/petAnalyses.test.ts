/*
 * Checks how the server's records of analyses become tasks, reports and recovery conflicts, and
 * what PetAiApiSource does with good, refused and lost answers. The mapping functions get plain
 * objects directly. The source is tested through requests whose answers shop.trouble prepares.
 * Both ways share the rule that doubtful data must not look like a certain result: a failure, a
 * retry or a held task counts only when its fields agree.
 */
import { describe, expect, it } from 'vitest'
import { PetAiApiSource } from '@/addon/pet_ai/api'
import {
  isValidRetryOriginalOperation,
  mapCapabilityReport,
  mapCapabilityTask,
  parseRecoveryConflict,
  type CapabilityTask,
} from '@/addon/pet_ai/utils/capabilityRecords'
import { petAiDisclaimer } from '@/addon/pet_ai/utils/records'
import { useMemberStore } from '@/stores/member'
import { phone, shop } from './support/phone'

const source = new PetAiApiSource()

describe('the status of an analysis', () => {
  // The status alone doesn't decide. FAILED with the stage REPORT_PROCESSING is still PENDING, and
  // a need for reconciliation wins whether it stands in the code or in the stage. The last two
  // rows differ in status only: with terminal_failure and the other fields FAILED, PENDING becomes
  // FAILED but PROCESSING stays. Lower case is accepted.
  it.each([
    [{ status: 'failed', stage: 'failed' }, 'FAILED'],
    [{ status: 'FAILED', stage: 'REPORT_PROCESSING' }, 'PENDING'],
    [{ status: 'RUNNING' }, 'PENDING'],
    [{ status: 'SUCCEEDED', code: 'CAPABILITY_RECONCILIATION_REQUIRED' }, 'RECONCILIATION_REQUIRED'],
    [{ status: 'PROCESSING', stage: 'reconciliation_required' }, 'RECONCILIATION_REQUIRED'],
    [{ status: 'PENDING', terminal_failure: true, task_status: 'FAILED', task_stage: 'FAILED', stage: 'FAILED' }, 'FAILED'],
    [{ status: 'PROCESSING', terminal_failure: true, task_status: 'FAILED', task_stage: 'FAILED', stage: 'FAILED' }, 'PROCESSING'],
  ])('%j: %s', (record, status) => {
    expect(mapCapabilityTask({ capability: 'eye', ...record }).status).toBe(status)
  })
})

it('an analysis goes by both names of the assessment, and by no unknown one', () => {
  // Without an id the run_id takes its place, as a string: 5 becomes '5'. The server's
  // health_check is turned into the name used in the app.
  expect(mapCapabilityTask({ run_id: 5, capability: 'health_check' })).toMatchObject({ id: '5', capability: 'health_assessment' })
  expect(() => mapCapabilityTask({ id: 5, capability: '' })).toThrow('CAPABILITY_API_INVALID_RESPONSE')
})

describe('what a busy provider didn\'t carry out', () => {
  // Gives 64 characters of lower-case hexadecimal. The same key in capitals is refused below, so
  // the case counts.
  const key = 'a1'.repeat(32)
  // The fields in retry come last and replace the valid ones, so a case can spoil just one of
  // them.
  const busy = (capability: string, operation: string, stage: string, retry = {}) => mapCapabilityTask({
    capability, stage, code: 'PROVIDER_BUSY', operation_retry: { kind: 'ORIGINAL_FREE_OPERATION', operation, operation_key: key, ...retry },
  })

  // Two separate checks: offered tells whether the mapping keeps the retry, valid whether the
  // finished task passes isValidRetryOriginalOperation. A task without a retry is valid, as there
  // is nothing to object to, so offered false goes with valid true. A summary needs the stage
  // START_COMPLETED and a report ANSWER_COMPLETED; for eye and video the retry is kept by the
  // mapping but fails the second check.
  it.each<[string, CapabilityTask, offered: boolean, valid: boolean]>([
    ['a summary', busy('breed', 'summary', 'START_COMPLETED'), true, true],
    ['a report after the answers', busy('health_assessment', 'report', 'ANSWER_COMPLETED'), true, true],
    ['the same for a picture', busy('eye', 'report', 'ANSWER_COMPLETED'), true, false],
    ['a video', busy('video', 'summary', 'START_COMPLETED'), true, false],
    ['a sound', busy('sound_emotion', 'summary', 'START_COMPLETED'), false, true],
    ['an operation before its time', busy('breed', 'report', 'START_COMPLETED'), false, true],
    ['a key in capitals', busy('breed', 'summary', 'START_COMPLETED', { operation_key: key.toUpperCase() }), false, true],
    ['another kind', busy('breed', 'summary', 'START_COMPLETED', { kind: '' }), false, true],
    ['a task that nobody is sure of', busy('breed', 'summary', 'RECONCILIATION_REQUIRED'), false, true],
  ])('%s', (_name, task, offered, valid) => {
    expect(task.retryOriginalOperation?.operation_key).toBe(offered ? key : undefined)
    expect(isValidRetryOriginalOperation(task)).toBe(valid)
  })
})

describe('a start that the server refuses', () => {
  // A complete refusal that names the task already held. task_id is a number and run_id a string,
  // and they still count as the same; the spaces around the key are trimmed.
  const held = {
    code: 'CAPABILITY_REQUEST_NOT_ACCEPTED', request_accepted: false, operation: 'start', request_key: ' k1 ', task_id: 8, run_id: '8',
    status: 'RUNNING', task_status: 'RUNNING', stage: 'START_DISPATCHED', task_stage: 'START_DISPATCHED', pet_id: 1, capability: 'eye',
  }
  // The pet, the capability and the operation that were asked for are passed beside the answer, so
  // that an answer about another pet or capability can be told apart.
  const read = (data: object, operation = 'start') => parseRecoveryConflict({ code: 0, msg: '', data: { ...held, ...data } }, 1, 'eye', operation)

  it('because it holds one already tells that one', () => {
    expect(read({})).toMatchObject({ request_key: 'k1', task: { id: '8', status: 'PENDING', pet_id: 1, capability: 'eye' } })
    // Both status fields still say RUNNING here; the stage is what makes the task one to be
    // reconciled.
    expect(read({ stage: 'RECONCILIATION_REQUIRED', task_stage: 'RECONCILIATION_REQUIRED' })?.task.status).toBe('RECONCILIATION_REQUIRED')
  })

  // Each row breaks one condition, and one is enough for null. Unlike in mapCapabilityTask, a
  // status in lower case isn't accepted here, and a key of spaces counts as empty.
  it.each([
    { status: 'running', task_status: 'running' }, { run_id: '9' }, { pet_id: 2 }, { pet_id: 0 }, { request_key: ' ' }, { capability: 'ear' },
    { stage: 'QUESTIONS_COMPLETED', task_stage: 'QUESTIONS_COMPLETED' }, { request_accepted: true },
  ])('is none of those with %j', (data) => {
    expect(read(data)).toBeNull()
  })

  it('is none of those when it wasn\'t a start', () => expect(read({}, 'summary')).toBeNull())

  it('tells the member\'s page why, and whether a run goes on', async () => {
    await useMemberStore().setToken('member-1-test')
    const startEye = () => source.createCapabilityTask(1, 'eye', [], { operation: 'start' })
    // A plain refusal: the trimmed message is passed on for the page to read, and recoveryConflict
    // is null because the answer holds no task.
    shop.trouble({ path: 'pet/ai/capability/eye', code: 0, msg: ' PET_AI_POINT_NOT_ENOUGH ' })
    await expect(startEye()).rejects.toMatchObject({ backendMsg: 'PET_AI_POINT_NOT_ENOUGH', recoveryConflict: null })
    shop.trouble({ path: 'pet/ai/capability/eye', code: 0, msg: '已受理', data: held })
    await expect(startEye()).rejects.toMatchObject({ recoveryConflict: { request_key: 'k1' } })
    // Nobody knows whether that one began.
    for (const trouble of [{ code: 502, msg: 'Bad gateway' }, { text: '', status: 502 }, { noAnswer: true }]) {
      // An error code in the body, an HTTP error without text and no answer at all end in the same
      // error, which makes no claim about the start.
      shop.trouble({ path: 'pet/ai/capability/eye', ...trouble })
      await expect(startEye()).rejects.toThrow('CAPABILITY_API_UNAVAILABLE')
    }
    // Not one of the five failed starts may show a toast; telling the member is left to the
    // caller.
    expect(phone.toasts()).toEqual([])
  })
})

describe('a report', () => {
  it('leaves out what is missing in its lists', () => {
    // Holds a null in each list, a verdict that is mere text and a guidance without a body. The
    // nulls are dropped, the verdict becomes undefined, the body an empty string, and the missing
    // title gets the default one.
    const record = {
      capability: 'eye', findings: [null, { name: '红肿', content: '轻微' }], suggestions: [null, '观察'], sources: [null, { title: '护理' }],
      verdict: 'fine', guidance: { title: '清洁' },
    }
    expect(mapCapabilityReport(record)).toMatchObject({
      title: 'AI 分析报告', findings: [{ label: '红肿', value: '轻微' }], suggestions: ['观察'], sources: [{ title: '护理' }],
      disclaimer: petAiDisclaimer, verdict: undefined, guidance: { title: '清洁', body: '' },
    })
  })

  it('of a sound or of an analysis that we don\'t know stays out of the list', async () => {
    await useMemberStore().setToken('member-1-test')
    // The index serves as the id: health_check is 0, sound_emotion 1, paw 2 and eye 3. So '0' and
    // '3' remain. The eye report stays although another capability was asked for, as the rows
    // aren't filtered by the request.
    const rows = ['health_check', 'sound_emotion', 'paw', 'eye'].map((capability, id) => ({ id, capability }))
    shop.trouble({ path: 'pet/ai/capability/reports', data: [null, ...rows] })
    expect((await source.listCapabilityReports(1, 'health_assessment')).map(({ id }) => id)).toEqual(['0', '3'])
    // The request must carry the server's name, health_check, and not the app's health_assessment.
    expect(shop.log().at(-1)?.query).toEqual({ pet_id: '1', capability: 'health_check' })
    shop.trouble({ path: 'pet/ai/capability/reports', noAnswer: true })
    await expect(source.listCapabilityReports(1)).rejects.toThrow('CAPABILITY_API_UNAVAILABLE')
  })
})

it('nothing made up is sent to be analysed', async () => {
  // The leading space and the capital letter must not hide the scheme. The empty log below shows
  // that the error comes before a request is sent.
  await expect(source.createCapabilityTask(1, 'eye', [], { steps: [{ img_url: ' Fixture://eye.jpg' }] })).rejects.toThrow('FIXTURE_MEDIA_DISABLED')
  await expect(source.createCapabilityTask(1, 'consultation')).rejects.toThrow('CONSULTATION_PROTOCOL_UNVERIFIED')
  expect(shop.log('pet/ai/capability/eye')).toEqual([])
})
