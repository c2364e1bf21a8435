import { computed, reactive, ref } from 'vue'
import { getPetAiDataSource } from '../../api'
import { analysisOf, cardCodeOf, type Analysis } from '../../utils/analyses'
import type { CapabilityCode, CapabilityTask } from '../../utils/capabilityRecords'
import { CapabilityRequestError, wasRefused, wasUnsent } from '../../utils/errors'
import { checkAiMemberGate, isPointShortage, parseMemberGateCode, type MemberGateMode } from '../../utils/memberGate'
import { readReport } from '../../utils/reports'
import { newRequestKey } from '../../utils/requestKey'
import { translate } from '@/locale'
import { createBusy, withDeadline } from '@/utils/async'
import { serverNow } from '@/utils/clock'
import { knownMember } from '@/utils/memberRecord'
import { openKeptRun } from './keptRun'
import type { Answer, Question } from './questionnaire'

/** What the member gives to an analysis: the path of a file, or words. */
export interface Given {
  file?: string
  description?: string
}

export type RunState =
  | 'empty'
  /** The file goes up, or "start" has no answer yet. */
  | 'starting'
  /** It may have begun, or is held by the server: nothing new may be sent before the member has looked. */
  | 'held'
  | 'underway'
  /** The questions wait for their answers. */
  | 'asking'
  /** The provider was busy and waits for the member's word. */
  | 'busy'
  /** It goes on when the member says so. */
  | 'still'
  /** Its result waits to be seen. */
  | 'done'

export interface AnalysisRun {
  readonly analysis: Analysis
  readonly petId: number
  readonly state: RunState
  /** Something is on its way. */
  readonly working: boolean
  /** Where it stands, or why it doesn't go on or wasn't begun; empty when there is nothing to tell. */
  readonly text: string
  /** Why nothing was started: the sheet that tells more. */
  refusal: MemberGateMode | 'points'
  /** Absent while the server hasn't told that it has begun. */
  readonly taskId?: string
  /** The task whose result waits to be seen. */
  readonly result: string
  readonly questions: Question[]
  readonly answers: Answer[]
  readonly answered: boolean
  /** The address of the uploaded file, if any. */
  readonly media?: string
  /** Begins a new one; the member has agreed to pass on what is given. True when it went out and wasn't refused. */
  start(given: Given): Promise<boolean | undefined>
  answer(question: Question, optionId: string | number): void
  /** Looks where it stands; the page does so again and again while it is under way. */
  look(): Promise<void>
  /** Goes on where it stands, on the member's word: also with what was sent before and has no answer. */
  proceed(): Promise<void>
  /** Back on its page: it goes on by itself where nobody has to decide. */
  resume(): Promise<void>
  giveUp(): void
  /** The member goes to see the result. */
  see(): void
}

const MOST_LOOKS = 20
/** So long a start waits to hear about the membership; after that the server decides. */
const PATIENCE_MS = 5000

export const runTexts = {
  starting: '正在提交…',
  held: '分析可能已经提交，结果还没有确认。请不要重复提交。',
  earlier: '这里是上一次的分析，刚才没有开始新的。',
  busy: '供应商排队繁忙，原任务未发出。请继续原任务。',
  failed: '这次分析没有完成，没有生成报告。',
  noPet: '视频里没有看到宠物，没有生成报告。',
  notUploaded: '文件没有上传成功，分析还没有开始。请重新尝试。',
  notStarted: '分析没有开始，请稍后再试。',
  unanswered: '回答可能没有送到，请再提交一次。',
  unsure: '现在还没有新的消息，可以稍后再看。',
  unread: '暂时读取不到进展，请稍后再试。',
  underway: '正在分析…',
}

function createRun(key: string, code: CapabilityCode, petId: number) {
  const analysis = analysisOf(code)
  const source = getPetAiDataSource()
  const { login, kept, task, offer, due, needsAnswers, questions, answered, keep, forget, mark, update, answer } = openKeptRun(key, analysis)
  const starting = ref(false)
  const stopped = ref(false)
  const message = ref('')
  const refusal = ref<AnalysisRun['refusal']>('')
  const result = ref(kept.value?.done ? kept.value.task!.id : '')
  const { busy: working, run: once } = createBusy()
  /** What was sent up already: a second attempt needn't send it again. */
  const uploads = new Map<string, string>()
  let looks = 0
  /** The operation that the server has answered. What went out before a reload or the end of a login may never have arrived. */
  let answeredOperation = ''

  const state = computed<RunState>(() => {
    if (starting.value) return 'starting'
    if (result.value) return 'done'
    if (!kept.value) return 'empty'
    if (!task.value || kept.value.held) return 'held'
    if (offer.value) return 'busy'
    if (questions.value.length && (due.value !== kept.value.asked || stopped.value)) return 'asking'
    return stopped.value ? 'still' : 'underway'
  })

  const text = computed(() => {
    if (state.value === 'held') return runTexts.held + message.value
    if (state.value === 'starting') return runTexts.starting
    if (message.value || !task.value || state.value === 'done') return message.value
    if (state.value === 'busy') return runTexts.busy
    if (state.value === 'asking') return due.value === kept.value!.asked ? runTexts.unanswered : ''
    return task.value?.progress_text || runTexts.underway
  })

  function take(news: CapabilityTask) {
    if (news.stage !== task.value?.stage) startOver()
    update(news)
  }

  function tell(failure: unknown) {
    const reason = failure instanceof CapabilityRequestError ? failure.backendMsg : wasUnsent(failure) ? translate('offline') : ''
    refusal.value = parseMemberGateCode(reason) || (isPointShortage(reason) ? 'points' : '')
    message.value = refusal.value ? '' : reason || runTexts.notStarted
  }

  function inputsOf(operation: string) {
    const { answers, description } = kept.value!
    const { data = {}, vendor_record_id } = task.value ?? {}
    if (operation === 'answer') return { medical_record_id: data.medical_record_id ?? data.record_id ?? vendor_record_id, answers }
    return code === 'consultation' ? { description, answers } : {}
  }

  function send(operation: string, operation_key?: string) {
    const { request_key, media_urls } = kept.value!
    const { id, vendor_session_id, data = {} } = task.value ?? {}
    return source.createCapabilityTask(petId, code, media_urls, {
      operation,
      request_key,
      ...(id && { task_id: id, session_id: vendor_session_id || data.session_id || data.vendor_session_id || data.sessionId }),
      ...inputsOf(operation),
      ...(operation_key && { operation_key }),
    })
  }

  const start = (given: Given) => once(async () => {
    if (!['empty', 'done'].includes(state.value)) return false
    starting.value = true
    startOver()
    try {
      const isOut = await begin(given)
      starting.value = false
      if (isOut && task.value && !kept.value!.held) await goOn()
      return isOut
    } finally {
      starting.value = false
    }
  })

  /** False when surely nothing has begun. */
  async function begin({ file, description }: Given): Promise<boolean> {
    const gate = await withDeadline(checkAiMemberGate(cardCodeOf(code)), PATIENCE_MS, '' as const)
    if (gate) refusal.value = gate
    if (gate !== '' || !login.holds()) return false
    try {
      if (file && !uploads.has(file)) uploads.set(file, await source.uploadCapabilityMedia!(file, mediaKinds[analysis.asks] ?? 'image'))
    } catch {
      message.value = runTexts.notUploaded
      return false
    }
    if (!login.holds()) return false

    const before = { record: kept.value, result: result.value }
    kept.value = undefined
    result.value = ''
    keep({ since: serverNow(), request_key: newRequestKey(), media_urls: file ? [uploads.get(file)!] : [], description, answers: [] })
    const isMine = mark()
    const failure = await sendStart()
    if (!wasRefused(failure)) return isMine()
    forget()
    if (before.record && login.holds()) keep(before.record)
    result.value = before.result
    tell(failure)
    return false
  }

  /** The server knows a start by its key: sent again it goes on with the first one, and is paid once. Gives the failure that was no word about it. */
  async function sendStart(): Promise<unknown> {
    const isMine = mark()
    try {
      const begun = await send('start')
      if (isMine()) take(begun)
    } catch (failure) {
      const conflict = failure instanceof CapabilityRequestError && failure.recoveryConflict
      if (!conflict) return failure
      if (!isMine()) return
      // What it looks at was sent before: this photo isn't the one.
      const isEarlier = conflict.request_key !== kept.value!.request_key
      keep({ ...conflict, held: true, ...(isEarlier && { media_urls: [] }) })
      if (isEarlier) message.value = runTexts.earlier
    }
  }

  /** Does what is due; `again` also what went out before. */
  async function goOn(again = false): Promise<void> {
    const { status, data, id } = task.value!
    const sawNoPet = code === 'video' && ['0', 'false'].includes(String(data?.is_pet_exist))
    if (status === 'FAILED' || (status === 'SUCCEEDED' && sawNoPet)) {
      forget()
      message.value = sawNoPet ? runTexts.noPet : runTexts.failed
      return
    }
    if (kept.value!.held || offer.value) return
    if (needsAnswers.value && !questions.value.length) {
      stopped.value = true
      return
    }
    if (due.value && (due.value !== kept.value!.asked || again)) {
      if (!needsAnswers.value || (again && answered.value)) await perform(due.value)
      return
    }
    if (due.value && due.value !== answeredOperation) stopped.value = true
    if (status !== 'SUCCEEDED') return
    const isMine = mark()
    const report = await readReport(source, id).catch(() => null)
    if (!report || !isMine()) return
    // A sound stands in no list of reports: here its result can be found again.
    if (analysis.asks === 'sound') keep({ done: true })
    else forget()
    result.value = id
  }

  async function perform(operation: string, operation_key?: string) {
    keep({ asked: operation })
    looks = 0
    const isMine = mark()
    try {
      const news = await send(operation, operation_key)
      if (!isMine()) return
      answeredOperation = operation
      take(news)
    } catch (failure) {
      if (!isMine()) return
      if (wasRefused(failure)) tell(failure)
      // It may have been done all the same.
      else if (await readTask() && due.value !== operation) return goOn()
      if (isMine()) stopped.value = true
      return
    }
    return goOn()
  }

  /** False when there is no news of it, or nobody waits for them any more. */
  async function readTask(): Promise<boolean> {
    const isMine = mark()
    const news = await source.getCapabilityTask(task.value!.id).catch(() => null)
    if (!news || !isMine()) return false
    take(news)
    return true
  }

  async function lookOnce() {
    if (!task.value) return
    looks++
    // A made-up task waits for its next operation, not for time.
    if ((!task.value.stage && due.value) || await readTask()) await goOn()
    if (looks >= MOST_LOOKS) stopped.value = true
  }

  function startOver() {
    looks = 0
    stopped.value = false
    message.value = ''
  }

  const proceed = () => once(async () => {
    if (!kept.value) return
    if (!task.value) {
      startOver()
      const failure = await sendStart()
      if (failure instanceof CapabilityRequestError) {
        forget()
        return tell(failure)
      }
      if (!task.value) message.value = runTexts.unread
      if (!task.value || !login.holds()) return
    }
    const { held, asked } = kept.value
    const isKnown = !held && !!due.value && due.value !== asked && (!needsAnswers.value || !!questions.value.length)
    startOver()
    if (offer.value && !held) return perform(offer.value.operation, offer.value.operation_key)
    if (isKnown || await readTask()) {
      if (kept.value!.held) message.value = runTexts.unsure
      return goOn(true)
    }
    if (!kept.value) return
    stopped.value = true
    message.value = runTexts.unread
  })

  const resume = () => once(async () => {
    if (!['underway', 'still'].includes(state.value)) return
    // What was refused or got lost waits for the member's word, unless the server has moved on.
    if (stopped.value && due.value) looks = 0
    else startOver()
    await lookOnce()
  })

  const run = reactive({
    analysis,
    petId,
    state,
    working,
    text,
    refusal,
    taskId: computed(() => task.value?.id),
    result,
    media: computed(() => kept.value?.media_urls[0]),
    questions,
    answers: computed(() => kept.value?.answers ?? []),
    answered,
    start,
    answer,
    look: () => once(lookOnce),
    proceed,
    resume,
    giveUp() {
      startOver()
      forget()
    },
    see() { if (!kept.value?.done) result.value = '' },
  })
  return { run: run as AnalysisRun, login }
}

const mediaKinds: { [asks in Analysis['asks']]?: 'image' | 'video' | 'audio' } = { photo: 'image', video: 'video', sound: 'audio' }

const runs = new Map<string, ReturnType<typeof createRun>>()

/** The run of an analysis for a pet, the same one for every page under this login; absent while the member isn't known. */
export function runOf(code: CapabilityCode, petId: number): AnalysisRun | undefined {
  const member = knownMember()
  if (!member) return undefined
  const key = `pet-ai-recovery-v2:${member}:${petId}:${code}`
  const known = runs.get(key)
  if (known?.login.holds()) return known.run
  const created = createRun(key, code, petId)
  runs.set(key, created)
  return created.run
}
