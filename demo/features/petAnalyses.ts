/*
 * Plays out AI analyses of a pet from fixed scripts, without a provider behind them. A start takes
 * the first stage of the script for its capability and keeps the rest in `ahead`; reading the task
 * or posting the operation that is due then moves it on. Status, progress text and report are
 * worked out from the current stage when asked for. Consent has to be granted before any posted
 * operation gets through, and tasks are reached only through a pet the member owns.
 */
import { findings, healthQuestions, soundResult } from '../data/petAnalyses'
import { body, fail, member, moment, ok, query, worldState, type Api, type Call } from '../kit'
import { aiCardOf, spendAiPoints } from '../memberCards'
import { findPet } from './pets'

interface Task {
  id: number
  pet_id: number
  capability: string
  request_key: string
  created_at: string
  /** The stages ahead: one with an operation before it waits for that, the others come with the next reading. */
  ahead: string[]
  stage: string
  /** What the provider was too busy for, until it is asked for again. */
  busy?: string
  answers: { question_id: number, option_id: number }[]
}

const POINTS_A_RUN = 10

const fromPhoto = ['START_DISPATCHED', 'START_COMPLETED', 'summary SUMMARY_COMPLETED', 'report REPORT_PROCESSING', 'RECORD_POLLING', 'REPORT_COMPLETED']
/**
 * A plain entry is reached by reading the task, while 'summary SUMMARY_COMPLETED' needs the
 * operation `summary`. Capabilities without an entry here follow `fromPhoto`.
 */
const ways: Record<string, string[]> = {
  sound_emotion: ['START_DISPATCHED', 'START_COMPLETED', 'analysis IMMEDIATE_RESULT_COMPLETED'],
  video: ['START_DISPATCHED', 'START_COMPLETED', 'REPORT_PROCESSING', 'REPORT_POLLING', 'REPORT_COMPLETED'],
  health_check: [
    'START_COMPLETED', 'questions QUESTIONS_COMPLETED', 'answer ANSWER_COMPLETED', 'report REPORT_PROCESSING', 'PROGRESS_POLLING', 'REPORT_COMPLETED',
  ],
  // Nobody finds out what became of it.
  vomit: ['START_DISPATCHED', 'RECONCILIATION_REQUIRED'],
  excrement: [...fromPhoto.slice(0, -1), 'FAILED'],
}
const codes = ['eye', 'ear', 'skin', 'oral', 'vomit', 'excrement', 'breed', 'image_emotion', 'sound_emotion', 'video', 'health_check']

/** An operation that came too early for a busy provider is done under this key. */
const OPERATION_KEY = 'c0ffee5e'.repeat(8)

/**
 * The seeds run from oldest to newest, with ids 501 to 504. New tasks are pushed at the end, and
 * the report list relies on that order.
 */
const tasks = worldState((): Task[] => [
  [1, 'breed', -40], [1, 'eye', -21], [1, 'skin', -20], [1, 'health_check', -6],
].map(([pet_id, capability, days], index) => ({
  id: 501 + index, pet_id: Number(pet_id), capability: String(capability), request_key: '', created_at: moment(Number(days)), ahead: [], stage: 'REPORT_COMPLETED', answers: [],
})))
const consents = worldState((): Record<number, boolean> => ({}))

/**
 * Only two stages count as success, so the pattern is anchored: START_COMPLETED or
 * ANSWER_COMPLETED also end in COMPLETED but still give RUNNING.
 */
function statusOf({ stage }: Task) {
  if (/^(REPORT|IMMEDIATE_RESULT)_COMPLETED$/.test(stage)) return 'SUCCEEDED'
  if (stage === 'FAILED') return 'FAILED'
  return /PROCESSING|POLLING/.test(stage) ? 'PROCESSING' : 'RUNNING'
}
/**
 * RECONCILIATION_REQUIRED still reads as RUNNING in `statusOf`, yet nothing follows it. Counting
 * it as over lets the member start that analysis again under a new request key.
 */
const isOver = (task: Task) => /SUCCEEDED|FAILED/.test(statusOf(task)) || task.stage === 'RECONCILIATION_REQUIRED'

const told: Record<string, string> = {
  START_DISPATCHED: '已经收到，正在排队…', START_COMPLETED: '正在准备分析…', SUMMARY_COMPLETED: '已经看完，正在整理重点…', QUESTIONS_COMPLETED: '请回答几个问题',
  ANSWER_COMPLETED: '正在对照你的回答…', REPORT_PROCESSING: '正在生成报告…', RECORD_POLLING: '报告就快好了…', REPORT_POLLING: '正在逐帧观察…', PROGRESS_POLLING: '报告就快好了…',
}

/**
 * Works on a JSON copy, so the shared texts keep their {pet} marks for the next pet.
 */
const named = <T>(call: Call, pet_id: number, texts: T): T => JSON.parse(JSON.stringify(texts).replaceAll('{pet}', findPet(call, pet_id).name)) as T

function dataOf(call: Call, { id, capability, stage, pet_id }: Task) {
  if (capability === 'health_check') {
    // The questions are sent only in the stages QUESTIONS_COMPLETED and ANSWER_COMPLETED;
    // spreading `false` otherwise adds nothing.
    return { session_id: `s${id}`, medical_record_id: `r${id}`, ...(/QUESTIONS|ANSWER/.test(stage) && { all_questions: healthQuestions }) }
  }
  if (stage === 'IMMEDIATE_RESULT_COMPLETED') return { session_id: `s${id}`, ...named(call, pet_id, soundResult) }
  return { session_id: `s${id}`, ...(capability === 'video' && { is_pet_exist: 1 }) }
}

function answer(call: Call, task: Task) {
  const { id, capability, pet_id, request_key, stage, busy, created_at } = task
  return {
    id, capability, pet_id, request_key, stage, created_at, status: statusOf(task), vendor_session_id: `s${id}`,
    progress_text: told[stage] ?? '', data: dataOf(call, task),
    ...(busy && { code: 'PROVIDER_BUSY', operation_retry: { kind: 'ORIGINAL_FREE_OPERATION', operation: busy, operation_key: OPERATION_KEY } }),
  }
}

function findTask(call: Call, id: unknown) {
  const task = tasks(call).find(task => task.id === Number(id))
  if (!task) throw fail('没有找到这次分析')
  // Called for its refusal: it throws when the task's pet isn't the member's own.
  findPet(call, task.pet_id)
  return task
}

function start(call: Call, capability: string, pet_id: number, request_key: string) {
  const card = aiCardOf(call)
  if (!card) return fail('PET_AI_MEMBER_REQUIRED')
  if (!card.ai_functions.includes(capability)) return fail('PET_AI_MEMBER_CAPABILITY_FORBIDDEN')
  // A repeated request key is held back even after its task has ended; with a new key, only a task
  // that isn't over stands in the way.
  const held = tasks(call).find(task => task.pet_id === pet_id && task.capability === capability && (task.request_key === request_key || !isOver(task)))
  if (held) {
    const { id, stage } = held
    return fail('这只宠物的同一项分析还在进行，没有重新开始。', 0, {
      code: 'CAPABILITY_REQUEST_NOT_ACCEPTED', request_accepted: false, operation: 'start', request_key: held.request_key, task_id: id, run_id: id,
      status: statusOf(held), task_status: statusOf(held), stage, task_stage: stage, pet_id, capability,
    })
  }
  // Points are taken after all the other refusals, so a start turned down above costs nothing.
  if (!spendAiPoints(call, POINTS_A_RUN, '健康测评')) return fail('PET_AI_POINT_NOT_ENOUGH')
  // The rest pattern makes a new array, so shifting `ahead` later doesn't eat into the shared
  // script.
  const [stage, ...ahead] = ways[capability] ?? fromPhoto
  // Tasks are never removed, so counting them gives a free id: with the four seeds the first new
  // one is 505.
  const task: Task = { id: 501 + tasks(call).length, pet_id, capability, request_key, created_at: moment(), stage: stage!, ahead, answers: [] }
  tasks(call).push(task)
  return ok(answer(call, task))
}

function proceed(call: Call, task: Task, operation: string, operation_key?: string) {
  const [next = ''] = task.ahead
  // An operation that isn't due leaves the task as it is and just reports it, so sending one twice
  // does no harm. With nothing ahead, `next` is empty and matches no operation.
  if (!next.startsWith(`${operation} `)) return ok(answer(call, task))
  // For `oral`, the summary is put off until it comes with the key. The stage stays put, and
  // `answer` hands out that key as long as `busy` is set.
  if (task.capability === 'oral' && operation === 'summary' && operation_key !== OPERATION_KEY) task.busy = operation
  else {
    delete task.busy
    task.ahead.shift()
    // Cuts off the operation and the space: 'report REPORT_PROCESSING' becomes REPORT_PROCESSING.
    task.stage = next.slice(operation.length + 1)
  }
  return ok(answer(call, task))
}

function reportOf(call: Call, task: Task) {
  const finding = findings[task.capability]
  // Null stands for an unfinished or failed task, or a capability without findings; the list of
  // reports filters these out.
  if (statusOf(task) !== 'SUCCEEDED' || !finding) return null
  const { id, capability, pet_id, created_at } = task
  const { findings: found, ...texts } = named(call, pet_id, finding)
  return { id: `r${id}`, task_id: id, capability, pet_id, created_at, ...texts, findings: found.map(([label, value]) => ({ label, value })) }
}

export default function petAnalyses(api: Api) {
  api.get('pet/ai/capabilities', () => ok([
    { provider_capability: 'qyg.smart_consultation', provider_status: 'unverified', available: false },
    ...codes.map(code => ({ provider_capability: code === 'health_check' ? 'health_assessment' : code, provider_status: 'ready', available: true })),
  ]))

  const consent = (call: Call) => ok({
    agreement_key: 'ai_analysis', agreement_version: '1.0', granted: !!consents(call)[member(call).member_id],
    scopes: ['pet_profile', 'consultation_text', 'health_answers', 'recognition_media'],
  })
  api.get('pet/ai/consent/status', consent)
  api.post('pet/ai/consent/grant', (call) => {
    consents(call)[member(call).member_id] = true
    return consent(call)
  })

  api.get('pet/ai/capability/task/:id', (call) => {
    const task = findTask(call, call.req.param('id'))
    // One reading moves the task by one stage at most. After `report` on a photo, the stage is
    // REPORT_PROCESSING, the next reading gives RECORD_POLLING and the one after it
    // REPORT_COMPLETED.
    if (task.ahead[0] && !task.ahead[0].includes(' ')) task.stage = task.ahead.shift()!
    return ok(answer(call, task))
  })

  api.get('pet/ai/capability/report/:id', call => ok(reportOf(call, findTask(call, call.req.param('id')))))

  api.get('pet/ai/capability/reports', (call) => {
    const { pet_id, capability } = query(call)
    const { id } = findPet(call, pet_id)
    const asked = tasks(call).filter(task => task.pet_id === id && (!capability || task.capability === capability))
    // `filter` has already made a new array, so reversing it for newest first leaves the stored
    // tasks in order.
    return ok(asked.map(task => reportOf(call, task)).filter(Boolean).reverse())
  })

  api.post('pet/ai/capability/:code', async (call) => {
    const sent = await body<{ pet_id: number, operation: string, request_key: string, task_id?: string, operation_key?: string, answers?: Task['answers'] }>(call)
    // Undoes the renaming in the list of capabilities, where `health_check` goes out as
    // `health_assessment`.
    const capability = call.req.param('code') === 'health_assessment' ? 'health_check' : call.req.param('code')
    const { id } = findPet(call, sent.pet_id)
    if (!codes.includes(capability)) return fail('暂时不支持这项分析')
    if (!consents(call)[member(call).member_id]) return fail('请先同意把资料用于 AI 分析')
    if (sent.operation === 'start') return start(call, capability, id, sent.request_key)
    const task = findTask(call, sent.task_id)
    // Missing answers fail here too, as `undefined` never equals the number of questions.
    if (sent.operation === 'answer' && sent.answers?.length !== healthQuestions.length) return fail('还有问题没有回答')
    // Operations that bring no answers keep those already given.
    task.answers = sent.answers ?? task.answers
    return proceed(call, task, sent.operation, sent.operation_key)
  })
}
