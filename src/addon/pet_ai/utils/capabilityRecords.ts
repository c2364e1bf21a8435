/*
 * Turns loosely shaped server records about pet analyses into typed tasks, reports, availability
 * and consents, and tells at which stages a task may still go on. Tables with one reader per field
 * feed `readRecord`, and the capability goes through one lookup that refuses unknown codes. The
 * stage lists decide whether a refused start really points to a task already under way. Offers to
 * repeat an operation are checked twice: when a task is read from the server, and again when a
 * kept task is to go on.
 */
import { petAiError } from './errors'
import { namedSources, petAiDisclaimer } from './records'
import { list, number, readRecord, text, texts, textOr, truth, type RecordTable, type ServerRecord } from './serverRecord'

/**
 * The type and the lookup both derive from this list. A code added here without an entry in
 * `stages` is treated like an analysis of a picture.
 */
export const petAiCapabilityCodes = [
  'consultation', 'breed', 'image_emotion', 'sound_emotion', 'video', 'health_assessment',
  'eye', 'ear', 'skin', 'oral', 'vomit', 'excrement',
] as const
export type CapabilityCode = (typeof petAiCapabilityCodes)[number]

/** The server's other name for an analysis that we know, or undefined. */
const findCapability = (value: unknown) =>
  petAiCapabilityCodes.find(code => code === (value === 'health_check' ? 'health_assessment' : String(value)))

/**
 * True for 'health_check' too, which isn't a `CapabilityCode` itself: take the code to work with
 * from `parseCapability`.
 */
export const isCapabilityCode = (value: unknown) => findCapability(value) !== undefined

/**
 * Gives the app's own code, so 'health_check' comes back as 'health_assessment'. An unknown value
 * throws instead of getting a default.
 */
export function parseCapability(value: unknown): CapabilityCode {
  const code = findCapability(value)
  if (!code) throw petAiError('CAPABILITY_API_INVALID_RESPONSE')
  return code
}

/**
 * Every analysis passes through these three first, so each pending list begins with them.
 */
const start = ['START_REQUESTED', 'START_DISPATCHED', 'START_COMPLETED']
const fromPicture = {
  pending: [...start, 'SUMMARY_REQUESTED', 'SUMMARY_COMPLETED', 'REPORT_REQUESTED', 'RECORD_POLLING'],
  processing: ['REPORT_PROCESSING', 'RECORD_POLLING'],
}
/** Where the other analyses stand on their way; those of a picture are alike. */
const stages: { [Code in CapabilityCode]?: typeof fromPicture } = {
  health_assessment: {
    pending: [
      ...start, 'QUESTIONS_REQUESTED', 'QUESTIONS_COMPLETED', 'ANSWER_REQUESTED', 'ANSWER_COMPLETED',
      'REPORT_REQUESTED', 'PROGRESS_POLLING', 'RECORD_POLLING',
    ],
    processing: ['REPORT_PROCESSING', 'PROGRESS_POLLING', 'RECORD_POLLING'],
  },
  sound_emotion: { pending: [...start, 'ANALYSIS_REQUESTED'], processing: [] },
  video: { pending: [...start, 'REPORT_POLLING'], processing: ['REPORT_PROCESSING', 'REPORT_POLLING'] },
  consultation: {
    pending: [
      ...start,
      ...['KEYWORDS', 'QUESTION', 'REASON_INFO', 'ANALYSIS', 'RELATED_QUESTION', 'SUMMARY'].flatMap(step => [`${step}_REQUESTED`, `${step}_COMPLETED`]),
      'REPORT_REQUESTED', 'REPORT_TASK_REQUESTED',
    ],
    processing: ['REPORT_PROCESSING', 'REPORT_TASK_PROCESSING'],
  },
}
/**
 * Analyses without an entry of their own, such as 'breed' or 'eye', get the lists of a picture.
 * The arrays are shared, so callers must not change them.
 */
export const pendingStagesFor = (capability: CapabilityCode) => (stages[capability] ?? fromPicture).pending
/**
 * Empty for 'sound_emotion': no stage counts as processing there.
 */
export const processingStagesFor = (capability: CapabilityCode) => (stages[capability] ?? fromPicture).processing

/** An operation that a busy provider didn't carry out, to be asked for again under its key. */
export interface RetryOriginalOperation {
  operation: 'summary' | 'report' | 'questions' | 'answer'
  operation_key: string
}

/** One analysis on the server. */
export interface CapabilityTask {
  id: string
  capability: CapabilityCode
  pet_id: number
  /**
   * PENDING is also what remains when nothing else fits, so a server status of RUNNING ends up
   * here.
   */
  status: 'PENDING' | 'PROCESSING' | 'SUCCEEDED' | 'FAILED' | 'RECONCILIATION_REQUIRED'
  /** In capitals. */
  stage: string
  code: string
  request_key?: string
  vendor_session_id: string
  vendor_record_id: string
  progress_text: string
  created_at: string
  /** What the last operation brought, as it came. */
  data?: ServerRecord
  retryOriginalOperation?: RetryOriginalOperation
}

const upper = (name: string) => (record: ServerRecord) => text(name)(record).toUpperCase()
const errorCode = text(['code', 'error_code'])
const stageOf = upper('stage')
/**
 * `typeof` gives 'object' for null and for arrays as well, so both are ruled out by hand.
 */
const isRecord = (value: unknown): value is ServerRecord => typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Either sign is enough, the stage or the error code.
 */
const needsReconciliation = (record: ServerRecord) =>
  stageOf(record) === 'RECONCILIATION_REQUIRED' || errorCode(record) === 'CAPABILITY_RECONCILIATION_REQUIRED'

/** A status alone doesn't end a task: what failed in between may go on. */
const hasFailed = (record: ServerRecord) =>
  stageOf(record) === 'FAILED'
  && (upper('status')(record) === 'FAILED'
    || (record.terminal_failure === true && upper('task_status')(record) === 'FAILED' && upper('task_stage')(record) === 'FAILED'))

/**
 * Reconciliation is tested first and so wins over a status of SUCCEEDED. A FAILED status at a
 * stage like REPORT_REQUESTED gives PENDING, because `hasFailed` wants the stage to have failed
 * too.
 */
function statusOf(record: ServerRecord): CapabilityTask['status'] {
  const status = upper('status')(record)
  if (needsReconciliation(record)) return 'RECONCILIATION_REQUIRED'
  if (status === 'PROCESSING' || status === 'SUCCEEDED') return status
  return hasFailed(record) ? 'FAILED' : 'PENDING'
}

/**
 * Exactly 64 hexadecimal digits in lower case; capitals are refused.
 */
const isOperationKey = (value: unknown): value is string => typeof value === 'string' && /^[\da-f]{64}$/.test(value)

/** Which operation may be due at which stage. */
const offers = [
  'summary START_COMPLETED', 'report SUMMARY_COMPLETED', 'report ANSWER_COMPLETED',
  'questions START_COMPLETED', 'answer QUESTIONS_COMPLETED', 'answer ANSWER_COMPLETED',
]

/**
 * Gives an offer only when a busy provider is the cause, the key is well formed, the task hasn't
 * ended and the operation fits the stage. Anything else yields undefined, and the task is read
 * without an offer.
 */
function retryOffer(record: ServerRecord): RetryOriginalOperation | undefined {
  const offer = record.operation_retry
  if (errorCode(record) !== 'PROVIDER_BUSY' || record.capability === 'sound_emotion') return undefined
  if (!isRecord(offer) || offer.kind !== 'ORIGINAL_FREE_OPERATION' || !isOperationKey(offer.operation_key)) return undefined
  if (hasFailed(record) || needsReconciliation(record)) return undefined
  // Operation and stage count as a pair: at START_COMPLETED 'summary' passes, 'report' doesn't.
  // The match also bears out the cast below, since the list names just the four operations of the
  // type. Which analysis it is doesn't matter here; `isValidRetryOriginalOperation` looks at that.
  if (!offers.includes(`${String(offer.operation)} ${stageOf(record)}`)) return undefined
  return { operation: offer.operation as RetryOriginalOperation['operation'], operation_key: offer.operation_key }
}

const taskTable: RecordTable<CapabilityTask> = {
  id: text(['id', 'run_id']),
  // Throws on an unknown analysis, so a task never carries a code that the stage lists can't
  // place.
  capability: ({ capability }) => parseCapability(capability),
  pet_id: number(['pet_id', 'petId']),
  status: statusOf,
  stage: stageOf,
  code: errorCode,
  // An empty key becomes undefined, so that a missing key has one form only.
  request_key: record => text(['request_key', 'requestKey'])(record) || undefined,
  vendor_session_id: text(['vendor_session_id', 'vendorSessionId']),
  vendor_record_id: text(['vendor_record_id', 'vendorRecordId']),
  progress_text: text(['progress_text', 'progressText']),
  created_at: text(['created_at', 'create_time']),
  data: ({ data }) => (typeof data === 'object' && data ? data as ServerRecord : undefined),
  retryOriginalOperation: retryOffer,
}

export const mapCapabilityTask = (record: unknown): CapabilityTask => readRecord(taskTable, record)

/** Whether a task kept on the phone may go on with the offer that stands in it. */
export function isValidRetryOriginalOperation({ capability, stage, retryOriginalOperation: offer }: CapabilityTask): boolean {
  // A task without an offer has nothing to contradict it.
  if (offer === undefined) return true
  // What was kept may not have the shape that its type promises, so the offer is checked afresh.
  if (!isRecord(offer) || !isOperationKey(offer.operation_key)) return false
  if (['sound_emotion', 'video', 'consultation'].includes(capability)) return false
  // A health assessment goes by questions and answers, a picture by a summary, so each has its own
  // pairs. 'summary START_COMPLETED' is valid for 'skin' but not for 'health_assessment'.
  const due = capability === 'health_assessment'
    ? ['questions START_COMPLETED', 'answer QUESTIONS_COMPLETED', 'answer ANSWER_COMPLETED', 'report ANSWER_COMPLETED']
    : ['summary START_COMPLETED', 'report SUMMARY_COMPLETED']
  // The stage is compared as it stands; `mapCapabilityTask` has put it in capitals.
  return due.includes(`${String(offer.operation)} ${stage}`)
}

/** The server holds an accepted task already: that one goes on, and no other is started. */
export interface RecoveryConflict {
  request_key: string
  task: CapabilityTask
}

/** Reads it from the refusal of a start; null for every other refusal. */
export function parseRecoveryConflict(
  failure: unknown, petId: number, capability: CapabilityCode, operation: unknown,
): RecoveryConflict | null {
  // Only a failure with code 0 carries details that count here; otherwise null falls through to
  // the return below.
  const data = isRecord(failure) && failure.code === 0 ? failure.data : null
  if (operation !== 'start' || !isRecord(data)) return null
  const { status, stage } = data
  const trimmed = (name: string) => text(name)(data).trim()
  const [id, requestKey] = [trimmed('task_id'), trimmed('request_key')]

  const isHeld = data.code === 'CAPABILITY_REQUEST_NOT_ACCEPTED' && data.request_accepted === false && trimmed('operation') === 'start'
  // The refusal names the task twice. Both ids, both statuses and both stages must agree, or it
  // isn't clear which task is meant.
  const isOne = !!id && id === trimmed('run_id') && !!requestKey && status === data.task_status && stage === data.task_stage
  // `Number` turns null and an empty text into 0, so a pet id of 0 must not match.
  const isAsked = petId > 0 && Number(data.pet_id) === petId && findCapability(data.capability) === capability
  // Status and stage must fit together. For 'breed', RUNNING with SUMMARY_REQUESTED is under way,
  // while PROCESSING with SUMMARY_REQUESTED is not.
  const isUnderway = typeof stage === 'string' && (
    (status === 'RUNNING' && ['RECONCILIATION_REQUIRED', ...pendingStagesFor(capability)].includes(stage))
    || (status === 'PROCESSING' && processingStagesFor(capability).includes(stage)))
  // The trimmed task id is put in as `id`, ahead of whatever the refusal has under that name.
  // `isAsked` has matched the capability by now, so reading it can't throw.
  return isHeld && isOne && isAsked && isUnderway ? { request_key: requestKey, task: mapCapabilityTask({ ...data, id }) } : null
}

/** What an analysis has found. */
export interface CapabilityReport {
  id: string
  task_id: string
  capability: CapabilityCode
  pet_id: number
  title: string
  summary: string
  findings: { label: string; value: string }[]
  suggestions: string[]
  needs_offline_vet: boolean
  disclaimer: string
  sources: { title: string; url?: string }[]
  created_at: string
  verdict?: 'healthy' | 'warning' | 'abnormal'
  guidance?: { title: string; body: string }
}

const finding = (item: unknown) =>
  readRecord<CapabilityReport['findings'][number]>({ label: text(['label', 'name']), value: text(['value', 'content']) }, item)

const verdicts = ['healthy', 'warning', 'abnormal'] as const

const reportTable: RecordTable<CapabilityReport> = {
  id: text(['id', 'report_id', 'record_id']),
  task_id: text(['task_id', 'taskId', 'run_id']),
  capability: ({ capability }) => parseCapability(capability),
  pet_id: number(['pet_id', 'petId']),
  title: text('title', 'AI 分析报告'),
  summary: text(['summary', 'detail']),
  // A finding with a label or a value alone stays; one with neither would be an empty row.
  findings: record => list('findings', finding)(record).filter(({ label, value }) => label || value),
  suggestions: texts('suggestions'),
  needs_offline_vet: truth(['needs_offline_vet', 'needsOfflineVet']),
  disclaimer: text('disclaimer', petAiDisclaimer),
  sources: namedSources,
  created_at: text(['created_at', 'create_time']),
  // Matched exactly, capitals included; any other verdict is left out rather than guessed.
  verdict: ({ verdict }) => verdicts.find(known => known === verdict),
  guidance: ({ guidance }) => (isRecord(guidance) ? readRecord({ title: text('title'), body: text('body') }, guidance) : undefined),
}

export const mapCapabilityReport = (record: unknown): CapabilityReport => readRecord(reportTable, record)

/** Whether the server offers an analysis now, under the provider's name for it. */
export interface CapabilityAvailability {
  provider_capability: string
  provider_status: string
  available: boolean
}

export const readAvailability = (record: unknown): CapabilityAvailability => readRecord<CapabilityAvailability>({
  provider_capability: text('provider_capability'),
  provider_status: textOr('hidden', 'provider_status'),
  available: truth('available'),
}, record)

/** Whether the member lets the provider see what an analysis needs. */
export interface ProviderConsent {
  agreement_key: string
  agreement_version: string
  granted: boolean
  scopes: string[]
}

const consentScopes = ['pet_profile', 'consultation_text', 'health_answers', 'recognition_media']

export const mapProviderConsent = (record: unknown): ProviderConsent => readRecord<ProviderConsent>({
  agreement_key: text('agreement_key'),
  agreement_version: text('agreement_version'),
  granted: truth('granted'),
  // Scopes that the app doesn't know are dropped, so the result holds names from `consentScopes`
  // only.
  scopes: record => texts('scopes')(record).filter(scope => consentScopes.includes(scope)),
}, record)
