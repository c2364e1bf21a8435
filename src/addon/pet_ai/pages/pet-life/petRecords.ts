import { getPetAiDataSource, type MemoryCandidate, type Reminder, type TimelineEvent, type TrustedMemory } from '../../api'
import { usePetRecord, type PetPage } from '../../components/usePetPage'
import { answerOf } from '../../utils/errors'
import { createWrite } from '@/hooks/createWrite'
import { serverNow } from '@/utils/clock'

/** What is kept of a pet: what happened, what the assistant would like to remember and what it knows, and what is due. */
export interface PetRecords {
  timeline: TimelineEvent[]
  candidates: MemoryCandidate[]
  memories: TrustedMemory[]
  reminders: Reminder[]
}

/** The page that reads them says itself when they can't be read. */
const quiet = { silentFailure: true }

export async function readPetRecords(petId: number): Promise<PetRecords> {
  const source = getPetAiDataSource()
  const [timeline, candidates, memories, reminders] = await Promise.all([
    source.listTimelineEvents(petId, quiet),
    source.getMemoryCandidates(petId, quiet),
    source.getTrustedMemories(petId, quiet),
    source.listReminders(petId, quiet),
  ])
  return { timeline, candidates, memories, reminders }
}

export const openReminders = (reminders: Reminder[]) => reminders.filter(({ status }) => status !== 'COMPLETED')

interface Row {
  id: number
  pet_id: number
}

interface Change<Given extends Row> {
  name: (given: Given) => string
  send: (given: Given) => Promise<void>
  /** What becomes of the records that show, which may be another pet's by then. */
  made: (given: Given, before: PetRecords) => Partial<PetRecords>
  isDone: (given: Given, now: PetRecords) => boolean
}

const has = (rows: Row[], { id }: Row) => rows.some(row => row.id === id)
const without = <Kept extends Row>(rows: Kept[], { id }: Row) => rows.filter(row => row.id !== id)
const remembers = ({ memories }: PetRecords, { content }: MemoryCandidate) => memories.some(memory => memory.content === content)

/** Under these names a row is busy, for `isUnderway`: a candidate is either confirmed or rejected. */
export const candidateWrite = ({ id }: Row) => `pet-candidate:${id}`
export const memoryWrite = ({ id }: Row) => `pet-memory:${id}`
export const reminderWrite = ({ id }: Row) => `pet-reminder:${id}`

/** The records of the page's pet, and what the member changes in them. A change tells whether it was done. */
export function usePetRecords(page: PetPage) {
  const source = getPetAiDataSource()
  const records = usePetRecord(page, ({ id }) => readPetRecords(id))

  /** What was done shows at once; then the server's own lists follow. */
  function change<Given extends Row>({ name, send, made, isDone }: Change<Given>) {
    const write = createWrite<Given, true>({
      name,
      send: given => answerOf(send(given).then(() => true), '这次没有保存成功，请重试'),
      isDone: async given => isDone(given, await readPetRecords(given.pet_id)) || false,
      repeats: true,
    })
    return async (given: Given) => {
      const { end } = await write.run(given)
      if (end === 'done' && records.value) records.put({ ...records.value, ...made(given, records.value) })
      if (end !== 'none') void records.load()
      return end === 'done'
    }
  }

  return {
    records,

    /** As the member has worded it. */
    confirm: change<MemoryCandidate>({
      name: candidateWrite,
      send: ({ id, content }) => source.confirmMemoryCandidate(id, content),
      made(candidate, { candidates, memories }) {
        // It stands among the memories already, or the page shows another pet.
        if (!has(candidates, candidate)) return {}
        const { pet_id, candidate_type: memory_type, content } = candidate
        const confirmed_at = String(Math.floor(serverNow() / 1000))
        // Its id comes with the server's list.
        const memory: TrustedMemory = { id: 0, pet_id, memory_type, content, source_type: 'USER_CONFIRMED', confirmed_at }
        return { candidates: without(candidates, candidate), memories: [memory, ...memories] }
      },
      isDone: (candidate, now) => !has(now.candidates, candidate) && remembers(now, candidate),
    }),

    reject: change<MemoryCandidate>({
      name: candidateWrite,
      send: ({ id }) => source.rejectMemoryCandidate(id),
      made: (candidate, { candidates }) => ({ candidates: without(candidates, candidate) }),
      isDone: (candidate, now) => !has(now.candidates, candidate) && !remembers(now, candidate),
    }),

    forget: change<TrustedMemory>({
      name: memoryWrite,
      send: ({ id }) => source.deleteTrustedMemory(id),
      made: (memory, { memories }) => ({ memories: without(memories, memory) }),
      isDone: (memory, { memories }) => !has(memories, memory),
    }),

    complete: change<Reminder>({
      name: reminderWrite,
      send: ({ id }) => source.completeReminder(id),
      made: (reminder, { reminders }) => ({ reminders: reminders.map(row => (row.id === reminder.id ? { ...row, status: 'COMPLETED' } : row)) }),
      isDone: (reminder, { reminders }) => !has(openReminders(reminders), reminder),
    }),
  }
}
