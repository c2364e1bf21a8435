import { apiClient, type RequestOptions } from '@/utils/request'
import { petAiError } from './utils/errors'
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

export type { ChatConversation, ChatMessage, ChatRequestStatus, PetProfile, PetProfileInput, TimelineEvent }

/** A part of a list and where to read on; the empty cursor ends it. */
export interface CursorPage<Item> {
  items: Item[]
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
  listTimelineEvents(petId: number): Promise<TimelineEvent[]>
  uploadCapabilityMedia?(localPath: string, kind: 'image' | 'video' | 'audio'): Promise<string>
}

const suggestedQuestionSets = [
  ['怎样观察宠物今天的精神、食欲和排便变化？', '换粮或添加零食时，怎样循序过渡？', '哪些情况应尽快联系线下宠物医院？'],
  [
    '想咨询宠物日常护理时，可以先说明哪些情况？',
    '如何记录宠物近期的饮水、活动和睡眠变化？',
    '宠物突然不舒服时，先记录哪些变化便于进一步咨询？',
  ],
]

const MESSAGES_A_PAGE = 30

/**
 * The chat tells refusals itself. A lost answer leaves nothing to check: asked again, a question keeps its id, and
 * the server answers it once.
 */
const quiet = { showErrorMessage: false, write: false }

export class PetAiApiSource implements PetAiDataSource {
  readonly sourceMode = 'api'

  async listPets(options?: RequestOptions) {
    return readRows((await apiClient.get('pet/pet/list', {}, options)).data, mapPetRecord)
  }

  async addPet(input: PetProfileInput) {
    const { data } = await apiClient.post<{ id?: number | string } | number | string | null>('pet/pet', toPetPayload(input))
    return this.readBack(Number((typeof data === 'object' ? data?.id : data) ?? 0), input)
  }

  async getPetById(id: number) {
    const { data } = await apiClient.get(`pet/pet/${id}`)
    return data ? mapPetRecord(data) : null
  }

  async updatePet(id: number, patch: PetProfileInput) {
    await apiClient.put(`pet/pet/${id}`, toPetPayload(patch))
    return this.readBack(id, patch)
  }

  /** What was written counts as written, even when it can't be read: else the member would write it again. */
  private async readBack(id: number, written: PetProfileInput) {
    const { data } = id ? await apiClient.get(`pet/pet/${id}`, {}, { silentFailure: true }).catch(() => ({ data: null })) : { data: null }
    return mapPetRecord(data || { ...toPetPayload(written), id })
  }

  async deletePet(id: number) {
    await apiClient.delete(`pet/pet/${id}`)
  }

  async setDefaultPet(id: number) {
    await apiClient.put('pet/pet/default', { pet_id: id }, { silentFailure: true })
  }

  async getSuggestedQuestions(_petId: number, cursor: string) {
    const index = Math.max(0, parseInt(cursor, 10) || 0) % suggestedQuestionSets.length
    return { items: [...suggestedQuestionSets[index]], nextCursor: String(index + 1) }
  }

  async createChatConversation(petId: number) {
    const { data } = await apiClient.post<ServerRecord | null>('pet/ai/conversation', { pet_id: petId }, quiet)
    return String(data?.id ?? data?.conversation_id ?? '')
  }

  async listChatConversations(petId: number) {
    if (!petId) return []
    return readRows((await apiClient.get('pet/ai/conversation/list', { pet_id: petId })).data, mapConversation)
  }

  async deleteChatConversation(conversationId: string) {
    await apiClient.delete(`pet/ai/conversation/${conversationId}`)
  }

  async sendChatMessage(conversationId: string, content: string, mediaUrl?: string, requestId = '') {
    const question = { content, media_url: mediaUrl, request_id: requestId }
    return mapChatReply((await apiClient.post(`pet/ai/conversation/${conversationId}/message`, question, quiet)).data)
  }

  async getChatRequestStatus(requestId: string) {
    return mapRequestStatus((await apiClient.get(`pet/ai/request/${requestId}`)).data, requestId)
  }

  async getChatMessages(conversationId: string, cursor: string) {
    const page = Math.max(1, parseInt(cursor, 10) || 1)
    const { data } = await apiClient.get<ServerRecord | null>(
      `pet/ai/conversation/${conversationId}/messages`,
      { page, page_size: MESSAGES_A_PAGE },
    )
    const rows = data?.list ?? data?.data ?? data
    const items = Array.isArray(rows) ? readRows(rows, mapStoredMessage) : []
    const next = data?.next_cursor ?? data?.cursor ?? (items.length >= MESSAGES_A_PAGE ? page + 1 : '')
    return { items, nextCursor: String(next) }
  }

  async listTimelineEvents(petId: number) {
    const { data } = await apiClient.get('pet/timeline/list', { pet_id: petId })
    return readRows(data, record => mapTimelineEvent(record, petId))
  }

  /** The file's full address: the analysis reads it from outside. */
  async uploadCapabilityMedia(localPath: string, kind: 'image' | 'video' | 'audio') {
    if (/^\s*fixture:\/\//i.test(localPath)) throw petAiError('FIXTURE_MEDIA_DISABLED')
    const { data } = kind === 'video' || kind === 'audio'
      ? await apiClient.upload<{ url?: string; path?: string }>(
          `file/${kind}`,
          { filePath: localPath, name: 'file' },
          { showErrorMessage: true, fileKind: kind },
        )
      : await uploadPetAiImage(localPath)
    const address = data?.url || data?.path
    if (!address) throw petAiError('CAPABILITY_MEDIA_UPLOAD_FAILED')
    return absoluteMediaUrl(address)
  }
}

/** Only the server answers in a published app; made-up pets and answers never do. */
export function createPetAiDataSource(mode: string | undefined, production: boolean): PetAiDataSource {
  const chosen = mode?.trim() || (production ? 'api' : 'fixture')
  if (chosen === 'api') return new PetAiApiSource()
  if (chosen === 'fixture' && production) throw new Error('Fixture data source is disabled in production')
  throw new Error(`Unsupported Pet AI data source: ${chosen}`)
}

let dataSource: PetAiDataSource | undefined

/** The one source of the app run. */
export const getPetAiDataSource = () => (dataSource ??= createPetAiDataSource('api', true))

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

export const getBreeds = (species: Species) =>
  apiClient.get<BreedRow[] | null>('pet/breeds', { species: species.toUpperCase(), hot: 0 })
