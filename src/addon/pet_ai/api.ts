/*
 * Stands between the pet AI pages and the server: one interface names the operations, and the API
 * class turns them into requests and passes the answers through the mappers of `utils`, so that
 * callers get typed records instead of server rows. The calls around analysis tasks and reports
 * turn a failed request into a pet AI error, while an ordinary read lets the client's failure
 * through. `createPetAiDataSource` chooses between server and fixture, and `getPetAiDataSource`
 * keeps the first choice for the rest of the app run. The breed list stands apart and goes to the
 * server whichever source was chosen.
 */
import { apiClient, path, isRefusal, type ApiResponse, type RequestOptions } from '@/utils/request'
import { PetAiFixtureSource } from './fixture/source'
import {
  isCapabilityCode,
  mapCapabilityReport,
  mapCapabilityTask,
  mapProviderConsent,
  parseRecoveryConflict,
  readAvailability,
  type CapabilityAvailability,
  type CapabilityCode,
  type CapabilityReport,
  type CapabilityTask,
  type ProviderConsent,
} from './utils/capabilityRecords'
import { readMemoryCandidate, readReminder, readTrustedMemory, type MemoryCandidate, type Reminder, type TrustedMemory } from './utils/careRecords'
import { CapabilityRequestError, petAiError } from './utils/errors'
import { mapMedicalRecord, readAssessment, readHealthArchive, type BodyCondition, type HealthArchive, type MedicalRecord } from './utils/healthRecords'
import { absoluteMediaUrl, uploadPetAiImage } from './utils/media'
import {
  mapChatReply,
  mapConversation,
  mapPetRecord,
  mapRequestStatus,
  mapStoredMessage,
  mapTimelineEvent,
  toPetPayload,
  type ChatConversation,
  type ChatMessage,
  type ChatRequestStatus,
  type PetProfile,
  type PetProfileInput,
  type Species,
  type TimelineEvent,
} from './utils/records'
import { readRows, type ServerRecord } from './utils/serverRecord'

export type {
  BodyCondition, CapabilityAvailability, CapabilityReport, CapabilityTask, ChatConversation, ChatMessage, ChatRequestStatus,
  HealthArchive, MedicalRecord, MemoryCandidate, PetProfile, PetProfileInput, ProviderConsent, Reminder, TimelineEvent, TrustedMemory,
}

/** A part of a list and where to read on; the empty cursor ends it. */
export interface CursorPage<Item> {
  items: Item[]
  /**
   * To be handed back unchanged for the next part. The API source puts a number in it, a page or
   * the place of a question set, unless the server sends a cursor of its own.
   */
  nextCursor: string
}

/** All that the pet AI pages read and write. Operations marked "?" may be missing from a source. */
export interface PetAiDataSource {
  readonly sourceMode: 'api' | 'fixture'
  listPets(options?: RequestOptions): Promise<PetProfile[]>
  addPet(input: PetProfileInput): Promise<PetProfile | null>
  getPetById(id: number): Promise<PetProfile | null>
  updatePet(id: number, patch: PetProfileInput): Promise<PetProfile | null>
  deletePet(id: number): Promise<void>
  setDefaultPet(id: number): Promise<void>
  getSuggestedQuestions(petId: number, cursor: string): Promise<CursorPage<string>>
  createChatConversation(petId: number): Promise<string>
  listChatConversations(petId: number): Promise<ChatConversation[]>
  deleteChatConversation?(conversationId: string): Promise<void>
  sendChatMessage(conversationId: string, content: string, mediaUrl?: string, requestId?: string): Promise<ChatMessage>
  getChatRequestStatus?(requestId: string): Promise<ChatRequestStatus>
  getChatMessages(conversationId: string, cursor: string): Promise<CursorPage<ChatMessage>>
  getMemoryCandidates(petId: number, options?: RequestOptions): Promise<MemoryCandidate[]>
  /** What the member has made of it; the empty text leaves it as it was proposed. */
  confirmMemoryCandidate(id: number, content?: string): Promise<void>
  rejectMemoryCandidate(id: number): Promise<void>
  getTrustedMemories(petId: number, options?: RequestOptions): Promise<TrustedMemory[]>
  deleteTrustedMemory(id: number): Promise<void>
  listTimelineEvents(petId: number, options?: RequestOptions): Promise<TimelineEvent[]>
  listReminders(petId: number, options?: RequestOptions): Promise<Reminder[]>
  completeReminder(id: number): Promise<void>
  /** One step of an analysis: `options` names the operation and brings what it needs. A refusal is a `CapabilityRequestError`. */
  createCapabilityTask(petId: number, capability: CapabilityCode, mediaUrls?: string[], options?: Record<string, unknown>): Promise<CapabilityTask>
  /**
   * Comes before `createCapabilityTask`, which takes the addresses given here as `mediaUrls`.
   */
  uploadCapabilityMedia?(localPath: string, kind: 'image' | 'video' | 'audio'): Promise<string>
  getCapabilityTask(taskId: string): Promise<CapabilityTask | null>
  getCapabilityReport(taskId: string): Promise<CapabilityReport | null>
  /**
   * Without a capability the reports of all analyses are asked for.
   */
  listCapabilityReports(petId: number, capability?: CapabilityCode): Promise<CapabilityReport[]>
  getCapabilityAvailability?(): Promise<CapabilityAvailability[]>
  getProviderConsent?(): Promise<ProviderConsent>
  grantProviderConsent?(): Promise<ProviderConsent>
  getHealthArchive?(petId: number, options?: RequestOptions): Promise<HealthArchive>
  /** Newest first. */
  listMedicalRecords?(petId: number, options?: RequestOptions): Promise<MedicalRecord[]>
  /** Gives the address under which a medical record names the photo; the empty text when the server tells none. */
  uploadMedicalImage?(localPath: string): Promise<string>
  /** The addresses are those of uploaded photos. */
  saveMedicalRecordDraft?(petId: number, imagePaths: string[]): Promise<MedicalRecord>
  deleteMedicalRecord?(id: string): Promise<void>
  /** From 1, much too thin, to 9. */
  saveBodyConditionAssessment?(petId: number, score: number): Promise<BodyCondition>
}

const suggestedQuestionSets = [
  ['怎样观察宠物今天的精神、食欲和排便变化？', '换粮或添加零食时，怎样循序过渡？', '哪些情况应尽快联系线下宠物医院？'],
  [
    '想咨询宠物日常护理时，可以先说明哪些情况？',
    '如何记录宠物近期的饮水、活动和睡眠变化？',
    '宠物突然不舒服时，先记录哪些变化便于进一步咨询？',
  ],
]

/**
 * Both the size asked for and the sign that more may follow: `getChatMessages` expects a further
 * page once this many messages were read.
 */
export const MESSAGES_A_PAGE = 30

/** Whether made-up media stand anywhere in what would be sent. */
const containsFixtureUrl = (sent: unknown) => /"\s*fixture:\/\//i.test(JSON.stringify(sent))

/** The analyses don't tell why something can't be read. */
const unlessUnavailable = <Value>(read: () => Promise<Value>) =>
  read().catch((failure: unknown) => { throw petAiError('CAPABILITY_API_UNAVAILABLE', failure) })

/**
 * The chat and the analyses tell refusals themselves. A lost answer leaves nothing to check: asked again, a question and
 * an analysis keep their id, and the server answers each once.
 */
const quiet = { showErrorMessage: false, write: false }
/** The same where the page itself says that no answer came. */
const toldThere = { ...quiet, failureText: '' }

/**
 * Holds nothing between calls: ids and cursors come in with each call, so one instance can serve
 * every page and calls may overlap.
 */
export class PetAiApiSource implements PetAiDataSource {
  readonly sourceMode = 'api'

  async listPets(options?: RequestOptions) {
    return readRows((await apiClient.get(path`pet/pet/list`, {}, options)).data, mapPetRecord)
  }

  async addPet(input: PetProfileInput) {
    // The new id may come inside an object or bare: `{ id: '12' }`, `'12'` and `12` all give 12.
    // `typeof null` is 'object' too, hence the `?.`; an empty answer ends as 0, for which
    // `readBack` asks nothing.
    const { data } = await apiClient.post<{ id?: number | string } | number | string | null>(path`pet/pet`, toPetPayload(input))
    return this.readBack(Number((typeof data === 'object' ? data?.id : data) ?? 0), input)
  }

  async getPetById(id: number) {
    const { data } = await apiClient.get(path`pet/pet/${id}`)
    return data ? mapPetRecord(data) : null
  }

  async updatePet(id: number, patch: PetProfileInput) {
    // A refused or failed write rejects here, so `readBack` only runs for a change that the server
    // has accepted.
    await apiClient.put(path`pet/pet/${id}`, toPetPayload(patch))
    return this.readBack(id, patch)
  }

  /** What was written counts as written, even when it can't be read: else the member would write it again. */
  private async readBack(id: number, written: PetProfileInput) {
    // Without a usable id (0 or NaN) no request goes out. A failed read is turned into "no data"
    // here, because a rejection would look to the caller like a failed write.
    const { data } = id ? await apiClient.get(path`pet/pet/${id}`, {}, { silentFailure: true }).catch(() => ({ data: null })) : { data: null }
    // The fallback has the shape of a server row, so one mapper reads both. `id` stands last to
    // win over whatever the payload holds: if pet 12 can't be read, the result is made of the
    // fields just sent, with id 12.
    return mapPetRecord(data || { ...toPetPayload(written), id })
  }

  async deletePet(id: number) {
    await apiClient.delete(path`pet/pet/${id}`)
  }

  async setDefaultPet(id: number) {
    await apiClient.put(path`pet/pet/default`, { pet_id: id }, { silentFailure: true })
  }

  async getSuggestedQuestions(_petId: number, cursor: string) {
    // The sets go round without end. The cursor '' isn't a number and gives set 0 with the next
    // cursor '1'; '1' gives set 1 and '2'; '2' gives 2 % 2 = 0, the first set again, and '1'. A
    // negative cursor counts as 0, since a negative index would find no set.
    const index = Math.max(0, parseInt(cursor, 10) || 0) % suggestedQuestionSets.length
    // A copy, so that a caller who changes its list doesn't change the shared set. The cursor is
    // never empty here, so this list doesn't end as other pages do.
    return { items: [...suggestedQuestionSets[index]], nextCursor: String(index + 1) }
  }

  async createChatConversation(petId: number) {
    const { data } = await apiClient.post<ServerRecord | null>(path`pet/ai/conversation`, { pet_id: petId }, toldThere)
    // The id is taken under either name; the empty text means that the server told none.
    return String(data?.id ?? data?.conversation_id ?? '')
  }

  async listChatConversations(petId: number) {
    // No pet is chosen yet, so there is nothing to ask the server for.
    if (!petId) return []
    return readRows((await apiClient.get(path`pet/ai/conversation/list`, { pet_id: petId })).data, mapConversation)
  }

  async deleteChatConversation(conversationId: string) {
    await apiClient.delete(path`pet/ai/conversation/${conversationId}`)
  }

  async sendChatMessage(conversationId: string, content: string, mediaUrl?: string, requestId = '') {
    // To ask again after a lost answer, the caller has to pass the same `requestId`; with a new
    // one the server takes it for another question.
    const question = { content, media_url: mediaUrl, request_id: requestId }
    return mapChatReply((await apiClient.post(path`pet/ai/conversation/${conversationId}/message`, question, toldThere)).data)
  }

  async getChatRequestStatus(requestId: string) {
    // Takes the id that went out as `request_id` with the question, not that of the conversation.
    return mapRequestStatus((await apiClient.get(path`pet/ai/request/${requestId}`)).data, requestId)
  }

  async getChatMessages(conversationId: string, cursor: string) {
    // Pages count from 1: '', '0' and '-3' all give page 1, and '2' gives page 2.
    const page = Math.max(1, parseInt(cursor, 10) || 1)
    const { data } = await apiClient.get<ServerRecord>(
      path`pet/ai/conversation/${conversationId}/messages`,
      { page, page_size: MESSAGES_A_PAGE },
    )
    // The rows may stand under `list`, under `data` or be the answer itself. Anything that is no
    // array in the end counts as an empty page.
    const rows = data?.list ?? data?.data ?? data
    const items = Array.isArray(rows) ? readRows(rows, mapStoredMessage) : []
    // The server's own cursor goes first, and an empty one ends the list, as `??` passes over null
    // and undefined only. Without one the count decides: 30 messages on page 1 give '2', 12 give
    // ''. With exactly 60 messages a third, empty page is asked for, and that one ends the list.
    const next = data?.next_cursor ?? data?.cursor ?? (items.length >= MESSAGES_A_PAGE ? page + 1 : '')
    return { items, nextCursor: String(next) }
  }

  async getMemoryCandidates(petId: number, options?: RequestOptions) {
    const { data } = await apiClient.get(path`pet/memory/candidate/list`, { pet_id: petId }, options)
    return readRows(data, record => readMemoryCandidate(record, petId))
  }

  async confirmMemoryCandidate(id: number, content = '') {
    await apiClient.post(path`pet/memory/candidate/${id}/confirm`, { content })
  }

  async rejectMemoryCandidate(id: number) {
    await apiClient.post(path`pet/memory/candidate/${id}/reject`)
  }

  async getTrustedMemories(petId: number, options?: RequestOptions) {
    const { data } = await apiClient.get(path`pet/memory/trusted/list`, { pet_id: petId }, options)
    return readRows(data, record => readTrustedMemory(record, petId))
  }

  async deleteTrustedMemory(id: number) {
    await apiClient.delete(path`pet/memory/trusted/${id}`)
  }

  async listTimelineEvents(petId: number, options?: RequestOptions) {
    const { data } = await apiClient.get(path`pet/timeline/list`, { pet_id: petId }, options)
    return readRows(data, record => mapTimelineEvent(record, petId))
  }

  async listReminders(petId: number, options?: RequestOptions) {
    const { data } = await apiClient.get(path`pet/reminder/list`, { pet_id: petId }, options)
    return readRows(data, record => readReminder(record, petId))
  }

  async completeReminder(id: number) {
    await apiClient.put(path`pet/reminder/${id}/complete`)
  }

  async createCapabilityTask(petId: number, capability: CapabilityCode, mediaUrls: string[] = [], options: Record<string, unknown> = {}) {
    // Looks through the options as well, however deep a text lies in them. Both checks stand
    // before the `try`, so their codes reach the caller instead of becoming "unavailable".
    if (containsFixtureUrl([mediaUrls, options])) throw petAiError('FIXTURE_MEDIA_DISABLED')
    if (capability === 'consultation') throw petAiError('CONSULTATION_PROTOCOL_UNVERIFIED')
    try {
      const { data } = await apiClient.post<ServerRecord | null>(
        path`pet/ai/capability/${capability}`,
        { pet_id: petId, media_urls: mediaUrls, ...options },
        toldThere,
      )
      // What the server says about the pet wins over the id put in here. An empty answer spreads
      // to nothing and leaves only `pet_id`, which the next line catches.
      const task = mapCapabilityTask({ pet_id: petId, ...data })
      // Without an id nobody could look for the task or its report later, so this is no success.
      // It passes through the `catch` below like a failed request.
      if (!task.id) throw petAiError('CAPABILITY_API_INVALID_RESPONSE')
      return task
    } catch (failure) {
      // Only a refusal in words counts as one; a blank message is treated like no answer.
      const reason = isRefusal(failure) ? String((failure as ApiResponse).msg ?? '').trim() : ''
      // The difference matters to the analysis run: on a `CapabilityRequestError` its `proceed`
      // forgets the kept start, which would be wrong for one that may have reached the server.
      if (!reason) throw petAiError('CAPABILITY_API_UNAVAILABLE', failure)
      // The conflict, if there is one, describes a task that the server already holds. The
      // analysis run keeps it and goes on from there instead of telling a refusal.
      throw new CapabilityRequestError(reason, parseRecoveryConflict(failure, petId, capability, options.operation))
    }
  }

  async getCapabilityTask(taskId: string) {
    return unlessUnavailable(async () => {
      const { data } = await apiClient.get(path`pet/ai/capability/task/${taskId}`, {}, quiet)
      // Null means that the server answered but told of no task; a request that failed rejects
      // instead.
      return data ? mapCapabilityTask(data) : null
    })
  }

  async getCapabilityReport(taskId: string) {
    return unlessUnavailable(async () => {
      const { data } = await apiClient.get(path`pet/ai/capability/report/${taskId}`, {}, quiet)
      return data ? mapCapabilityReport(data) : null
    })
  }

  /** Those of an analysis that this version doesn't know are left out, and so are sounds: they have a result, but no report. */
  async listCapabilityReports(petId: number, capability?: CapabilityCode) {
    return unlessUnavailable(async () => {
      // The server's list knows 'health_assessment' as 'health_check'. Other codes go out as they
      // are.
      const asked = { pet_id: petId, capability: capability === 'health_assessment' ? 'health_check' : capability }
      const { data } = await apiClient.get<ServerRecord[]>(path`pet/ai/capability/reports`, asked, quiet)
      // Runs before the mapping, so that `mapCapabilityReport` meets known codes only; an empty
      // row is dropped here too.
      const isShown = (report: ServerRecord | null) => isCapabilityCode(report?.capability) && report?.capability !== 'sound_emotion'
      return Array.isArray(data) ? data.filter(isShown).map(mapCapabilityReport) : []
    })
  }

  async getCapabilityAvailability() {
    const { data } = await apiClient.get(path`pet/ai/capabilities`, {}, quiet)
    // An entry that names no provider capability can't be matched to an analysis, so it is left
    // out.
    return readRows(data, readAvailability).filter(({ provider_capability: name }) => name)
  }

  async getProviderConsent() {
    return mapProviderConsent((await apiClient.get(path`pet/ai/consent/status`, {}, quiet)).data)
  }

  async grantProviderConsent() {
    return mapProviderConsent((await apiClient.post(path`pet/ai/consent/grant`, {}, { write: false })).data)
  }

  /**
   * Options from the caller replace `quiet` as a whole and aren't merged with it: whoever passes
   * some has to switch off the error message there too. The same holds for `listMedicalRecords`.
   */
  async getHealthArchive(petId: number, options: RequestOptions = quiet) {
    return readHealthArchive((await apiClient.get(path`pet/health/archive`, { pet_id: petId }, options)).data)
  }

  async listMedicalRecords(petId: number, options: RequestOptions = quiet) {
    return readRows((await apiClient.get(path`pet/health/medical-records`, { pet_id: petId }, options)).data, mapMedicalRecord)
  }

  async uploadMedicalImage(localPath: string) {
    const { data } = await uploadPetAiImage(localPath)
    // Given as the server names it, without `absoluteMediaUrl`, because the record is saved with
    // this very address.
    return data?.url || data?.path || ''
  }

  async saveMedicalRecordDraft(petId: number, imagePaths: string[]) {
    const record = { pet_id: petId, image_paths: imagePaths, record_date: '', note: '' }
    return mapMedicalRecord((await apiClient.post(path`pet/health/medical-records`, record)).data)
  }

  async deleteMedicalRecord(id: string) {
    await apiClient.delete(path`pet/health/medical-records/${id}`)
  }

  async saveBodyConditionAssessment(petId: number, score: number) {
    return readAssessment((await apiClient.post(path`pet/health/body-condition`, { pet_id: petId, score })).data, score)
  }

  /** The file's full address: the analysis reads it from outside. */
  async uploadCapabilityMedia(localPath: string, kind: 'image' | 'video' | 'audio') {
    if (containsFixtureUrl(localPath)) throw petAiError('FIXTURE_MEDIA_DISABLED')
    const { data } = kind === 'video' || kind === 'audio'
      ? await apiClient.upload<{ url?: string; path?: string }>(
          path`file/${kind}`,
          { filePath: localPath, name: 'file' },
          { showErrorMessage: true, fileKind: kind },
        )
      : await uploadPetAiImage(localPath)
    const address = data?.url || data?.path
    // An analysis can't do without its file, so a missing address is a failure here, whereas
    // `uploadMedicalImage` gives the empty text.
    if (!address) throw petAiError('CAPABILITY_MEDIA_UPLOAD_FAILED')
    return absoluteMediaUrl(address)
  }
}

/** Only the server answers in a published app; made-up pets and answers never do, and no build contains them. */
export function createPetAiDataSource(mode: string | undefined, production: boolean): PetAiDataSource {
  // A mode of blanks counts as none. Then production gets 'api' and everything else 'fixture'.
  const chosen = mode?.trim() || (production ? 'api' : 'fixture')
  if (chosen === 'api') return new PetAiApiSource()
  // Stands before the next check so that production gets this message and not the one about an
  // unsupported source.
  if (chosen === 'fixture' && production) throw new Error('Fixture data source is disabled in production')
  // Vite puts a constant in place of `import.meta.env.DEV`, so in a production build this branch
  // is dead and the fixture can be dropped from the bundle. A test of `production` alone, known
  // only at run time, wouldn't allow that.
  if (chosen === 'fixture' && import.meta.env.DEV) return new PetAiFixtureSource()
  throw new Error(`Unsupported Pet AI data source: ${chosen}`)
}

/**
 * Empty until the first call of `getPetAiDataSource`. If the choice throws, it stays empty and the
 * next call tries again.
 */
let dataSource: PetAiDataSource | undefined

/** The one source of the app run: the server, unless development asks for another. */
export const getPetAiDataSource = () =>
  (dataSource ??= createPetAiDataSource((import.meta.env.DEV && import.meta.env.VITE_PET_AI_SOURCE) || 'api', import.meta.env.PROD))

/** A row of the server's breed dictionary. */
export interface BreedRow {
  breed_code?: string | null
  name_zh?: string | null
  species_code?: string | null
  pinyin_initial?: string | null
  is_hot?: unknown
  dict_id?: number
  dict_type?: string | null
}

/**
 * Gives the whole answer of the client, with the rows in `data`, not yet mapped. The species goes
 * out in capitals.
 */
export const getBreeds = (species: Species) =>
  apiClient.get<BreedRow[]>(path`pet/breeds`, { species: species.toUpperCase(), hot: 0 })
