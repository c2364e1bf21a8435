/*
 * Translates between the server's records and the objects that the pet AI pages work with. Reading
 * goes through tables that hold one reader per field, which readRecord applies to a raw record;
 * pets, conversations, stored messages, request states and timeline events all take that path.
 * Fresh chat replies are built by hand instead, because they can be rejected and their safety
 * level is partly worked out here. Writing goes the other way, for pets only: toPetPayload turns
 * field names and words back into the server's. Ages and made-up message ids rest on the server's
 * clock.
 */
import { serverNow } from '@/utils/clock'
import { parseDateText } from '@/utils/time'
import { petAiError } from './errors'
import { absoluteMediaUrl } from './media'
import {
  list, number, numberOrNull, oneOf, optionalText, readRecord, text, textOr, truth,
  type RecordTable, type ServerRecord,
} from './serverRecord'

export type Species = 'cat' | 'dog'
export type Gender = 'male' | 'female' | 'unknown'
export type NeuteredStatus = 'neutered' | 'intact' | 'unknown'

export interface PetProfile {
  id: number
  name: string
  species: Species
  breedCode: string
  breedDisplayName: string
  breedId: number | null
  /** KNOWN, OTHER, or what the breed dictionary says. */
  breedStatus: string
  birthDate: string | null
  birthDatePrecision: string
  /**
   * Null when there is no estimate; the reader turns a 0 into null too.
   */
  ageEstimateValue: number | null
  ageEstimateUnit: string | null
  ageSource: string
  /** "3岁", "5个月", "2岁左右" or "年龄未知". */
  ageText: string
  gender: Gender
  neuteredStatus: NeuteredStatus
  avatarUrl: string
  /** 0 when nobody has told it. */
  weightKg: number
  isDefault: boolean
  createdAt: string
  updatedAt: string
}

/** What a page writes; fields that it leaves out stay as they are. */
export interface PetProfileInput {
  name?: string
  species?: Species
  breedCode?: string
  breedDisplayName?: string
  breedId?: number | null
  breedStatus?: string
  birthDate?: string
  birthDatePrecision?: string
  ageEstimateValue?: number | null
  ageEstimateUnit?: string | null
  ageSource?: string
  gender?: Gender
  neuteredStatus?: NeuteredStatus
  avatarUrl?: string
  weightKg?: number | null
  isDefault?: boolean
}

export interface ChatConversation {
  id: string
  petId: number
  title?: string
  lastActiveAt: string
  messageCount: number
}

export type MessageState = 'complete' | 'failed' | 'streaming' | 'sending' | 'interrupted'
export type SafetyLevel = 'NORMAL' | 'NOTICE' | 'URGENT'

export interface ChatMessage {
  id: string
  role: 'user' | 'assistant'
  content: string
  state: MessageState
  safetyLevel: SafetyLevel
  needsOfflineVet: boolean
  disclaimer: string
  sources: { title: string; url?: string }[]
  /** What the member thinks of the answer; stays on the phone. */
  feedback?: 'LIKE' | 'DISLIKE' | null
  /** Why the app answered by itself. */
  blockedReason?: string
  /** Of a question: the id under which the server knows it, so that asking again isn't asking twice. */
  requestId?: string
}

export interface ChatRequestStatus {
  requestId: string
  /** SUCCEEDED, UNKNOWN, FAILED, or one of a request under way. */
  status: string
  answer: string
  errorCode: string
}

export interface TimelineEvent {
  id: number
  petId: number
  eventType: string
  title: string
  description: string
  eventDate: string
  /** OBSERVING, ONGOING and WORSENED want a follow-up. */
  status: string
  sourceType: string
}

export const petAiDisclaimer = 'AI 结果仅供养宠观察参考，不能替代专业兽医的诊断和治疗。'

const petTable: RecordTable<PetProfile> = {
  id: number('id'),
  name: text('name'),
  species: oneOf('species', 'dog', 'cat'),
  breedCode: text('breed_code'),
  breedDisplayName: text('breed_display_name'),
  breedId: numberOrNull('breed_id'),
  breedStatus: textOr('KNOWN', 'breed_status'),
  // No date has one form here, null; petFormOf turns it back into empty text for the form.
  birthDate: record => textOr('', 'birth_date')(record) || null,
  birthDatePrecision: textOr('exact', 'birth_date_precision'),
  ageEstimateValue: record => number('age_estimate_value')(record) || null,
  ageEstimateUnit: record => textOr('', 'age_estimate_unit')(record) || null,
  ageSource: textOr('birth_date', 'age_source'),
  ageText: formatPetAgeText,
  // Case doesn't matter: "MALE" gives 'male'. A missing value becomes the word "undefined", which
  // the lookup doesn't hold, and ends as 'unknown'. The lookup may stand below this table because
  // it is read only when a record is.
  gender: ({ gender }) => genders[String(gender).toLowerCase()] ?? 'unknown',
  // Must understand what toPetPayload sends: YES comes back as 'neutered', NO as 'intact', and
  // UNKNOWN falls through to 'unknown'.
  neuteredStatus: ({ neutered_status: status }) => neuteredWords[String(status).toLowerCase()] ?? 'unknown',
  avatarUrl: record => absoluteMediaUrl(text('avatar_url')(record)),
  weightKg: number('weight_kg'),
  isDefault: truth('is_default'),
  createdAt: text('create_time'),
  updatedAt: text('update_time'),
}

const genders: Record<string, Gender | undefined> = { male: 'male', female: 'female' }
const neuteredWords: Record<string, NeuteredStatus | undefined> = {
  yes: 'neutered', neutered: 'neutered', no: 'intact', intact: 'intact',
}

export const mapPetRecord = (record: unknown): PetProfile => readRecord(petTable, record)

/**
 * Tries three sources in order: the server's own wording, then the estimate, then the birth date.
 * An estimate of 2 reads "2岁左右", with the unit "month" "2个月左右"; any other unit counts as years.
 */
export function formatPetAgeText(record: ServerRecord): string {
  const told = textOr('', 'age_text')(record)
  if (told) return told
  const estimate = number('age_estimate_value')(record)
  if (estimate) return `${estimate}${record.age_estimate_unit === 'month' ? '个月' : '岁'}左右`
  const birthDate = textOr('', 'birth_date')(record)
  // The first day of Unix time is taken as no date at all, so such a pet reads "年龄未知" and not as
  // decades old.
  const seconds = birthDate === '1970-01-01' ? null : parseDateText(birthDate)
  if (seconds === null) return '年龄未知'
  // A birth date after the server's today would count below zero; it is held at 0 and reads "0个月".
  const months = Math.max(0, fullMonths(new Date(seconds * 1000), new Date(serverNow())))
  return months < 12 ? `${months}个月` : `${Math.floor(months / 12)}岁`
}

/**
 * A month counts once its day is reached. From 2023-05-20 to 2024-03-10: 12 + 2 - 4 = 10, less 1
 * because the 10th is before the 20th, so 9. Both dates are read in the phone's time zone.
 */
const fullMonths = (from: Date, to: Date) =>
  (to.getFullYear() - from.getFullYear()) * 12 + to.getMonth() - from.getMonth() - (to.getDate() < from.getDate() ? 1 : 0)

/** The body of a pet write: the server's names, and its words for gender and neutering. */
export function toPetPayload({ gender, neuteredStatus, ...input }: PetProfileInput): ServerRecord {
  const payload: ServerRecord = {}
  for (const [field, value] of Object.entries(input)) {
    // breedDisplayName goes out as breed_display_name. Only undefined is left out: null is sent,
    // so a page can write an empty breedId or weightKg on purpose.
    if (value !== undefined) payload[field.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`)] = value
  }
  // Gender and neutering were taken out of the input above, so the loop can't write them in the
  // app's words. 'unknown' is a value like the others and is sent as UNKNOWN.
  if (gender) payload.gender = gender.toUpperCase()
  if (neuteredStatus) payload.neutered_status = { neutered: 'YES', intact: 'NO', unknown: 'UNKNOWN' }[neuteredStatus]
  return payload
}

const conversationTable: RecordTable<ChatConversation> = {
  id: text(['conversation_id', 'id']),
  petId: number('pet_id'),
  title: optionalText('title'),
  lastActiveAt: text(['last_active_at', 'update_time']),
  messageCount: number('message_count'),
}

export const mapConversation = (record: unknown): ChatConversation => readRecord(conversationTable, record)

/**
 * An entry that is null is read as one without fields, and an empty address becomes undefined, so
 * a source either has a link or lacks the value.
 */
const sources = list('sources', (source) => {
  const { title, url } = (source ?? {}) as ServerRecord
  return { title: String(title ?? ''), url: String(url ?? '') || undefined }
})
/**
 * A source without a title is dropped, even when it has an address. Stored messages and fresh
 * replies share this rule.
 */
export const namedSources = (record: ServerRecord) => sources(record).filter(({ title }) => title)

const safetyLevel = oneOf('safety_level', 'URGENT', 'NOTICE', 'NORMAL')

/**
 * The three fields left out of the type aren't read from the server, so a stored message comes
 * back without them; whoever needs them must add them afterwards.
 */
const storedMessageTable: RecordTable<Omit<ChatMessage, 'feedback' | 'blockedReason' | 'requestId'>> = {
  id: text('id'),
  role: oneOf('role', 'assistant', 'user'),
  content: text('content'),
  state: oneOf('state', 'failed', 'streaming', 'sending', 'interrupted', 'complete'),
  safetyLevel,
  needsOfflineVet: truth('needs_offline_vet'),
  disclaimer: text('disclaimer', petAiDisclaimer),
  sources: namedSources,
}

/** A message as the conversation keeps it. */
export const mapStoredMessage = (record: unknown): ChatMessage => readRecord(storedMessageTable, record)

/** The answer to a question just sent. One without a text is no answer, unless the server calls it an error. */
export function mapChatReply(data: unknown): ChatMessage {
  const record = (data ?? {}) as ServerRecord
  const { reply } = record
  const error = truth('error')(record)
  // A reply that isn't a string throws even when the server reports an error. A blank one passes
  // only with that error, and then becomes a message in state 'failed'.
  if (typeof reply !== 'string' || (!reply.trim() && !error)) throw petAiError('AI_CHAT_RESPONSE_INVALID')
  // The server's word wins whenever it gives one. Only when the field is null or absent is the
  // reply searched: "建议尽快就医" holds "就医" and so asks for a vet.
  const needsOfflineVet = record.needs_offline_vet == null
    ? /线下|就医|宠物医院|兽医/.test(reply)
    : truth('needs_offline_vet')(record)
  const told = safetyLevel(record)
  // Can only raise a NORMAL level. NORMAL with a vet needed becomes URGENT, and a health
  // observation without one NOTICE; a told NOTICE stays as it is even when a vet is needed.
  const inferred = needsOfflineVet ? 'URGENT' : record.scene === 'HEALTH_OBSERVATION' ? 'NOTICE' : 'NORMAL'
  return {
    id: text(['id', 'message_id'], `assistant-${serverNow()}`)(record),
    role: 'assistant',
    content: reply,
    state: error ? 'failed' : 'complete',
    safetyLevel: told === 'NORMAL' ? inferred : told,
    needsOfflineVet,
    disclaimer: text('disclaimer', petAiDisclaimer)(record),
    sources: namedSources(record),
  }
}

/** How an earlier question stands, for one whose answer never came. */
export const mapRequestStatus = (record: unknown, requestId: string): ChatRequestStatus =>
  readRecord<ChatRequestStatus>({
    requestId: text('request_id', requestId),
    status: text('status'),
    // Anything but a string counts as no answer, so a number or an object isn't shown as text.
    answer: ({ answer }) => (typeof answer === 'string' ? answer : ''),
    errorCode: text('error_code'),
  }, record)

export const mapTimelineEvent = (record: unknown, petId: number): TimelineEvent =>
  readRecord<TimelineEvent>({
    id: number('id'),
    // Comes from the caller; a pet id in the record itself is ignored.
    petId: () => petId,
    eventType: textOr('CUSTOM', 'event_type'),
    title: text(['title', 'description']),
    description: text(['description', 'detail']),
    eventDate: text(['event_date', 'event_at', 'create_time']),
    status: textOr('CLOSED', 'status'),
    sourceType: textOr('USER', 'source_type'),
  }, record)
