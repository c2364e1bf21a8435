/*
 * Reads remembered facts, proposed facts and reminders of a pet from server rows. Each table says
 * how to read the fields, and `ofPet` makes it a reader that takes a row together with the pet's
 * id. Several server names are accepted for some fields.
 */
import { isTrue, number, readRecord, text, textOr, type RecordTable, type ServerRecord } from './serverRecord'

/** A fact that the assistant would like to remember; the member decides. */
export interface MemoryCandidate {
  id: number
  pet_id: number
  candidate_type: string
  content: string
  risk_level: string
  create_time: string
}

/** A fact that the assistant may rely on. */
export interface TrustedMemory {
  id: number
  pet_id: number
  memory_type: string
  content: string
  source_type: string
  confirmed_at: string
}

export interface Reminder {
  id: number
  pet_id: number
  reminder_type: string
  title: string
  scheduled_at: string
  status: 'PENDING' | 'COMPLETED'
}

/** The lists don't say whose they are: that is the pet they were asked for. */
type OfPet<Row> = RecordTable<Omit<Row, 'pet_id'>>
/**
 * `pet_id` is spread last, so the id asked for holds. The cast is needed because the compiler
 * can't see that the table's fields plus `pet_id` make up a whole `Row`.
 */
const ofPet = <Row extends { pet_id: number }>(table: OfPet<Row>) => (record: ServerRecord, petId: number) =>
  ({ ...readRecord(table, record), pet_id: petId }) as Row

export const readMemoryCandidate = ofPet<MemoryCandidate>({
  id: number('id'),
  // `type` is consulted only when `candidate_type` yields nothing.
  candidate_type: record => textOr('', 'candidate_type')(record) || textOr('FACT', 'type')(record),
  content: text(['content', 'summary']),
  risk_level: textOr('LOW', 'risk_level'),
  create_time: text('create_time'),
})

export const readTrustedMemory = ofPet<TrustedMemory>({
  id: number('id'),
  memory_type: record => textOr('', 'memory_type')(record) || textOr('FACT', 'category')(record),
  content: text(['content', 'fact', 'summary']),
  source_type: textOr('USER_CONFIRMED', 'source_type'),
  confirmed_at: text(['confirmed_at', 'create_time']),
})

export const readReminder = ofPet<Reminder>({
  id: number('id'),
  reminder_type: record => textOr('', 'reminder_type')(record) || textOr('CUSTOM', 'type')(record),
  title: text(['title', 'subject']),
  scheduled_at: text(['scheduled_at', 'scheduled_for', 'remind_at', 'trigger_time']),
  // One sign of completion is enough: a row with another status but a true `completed` counts as
  // COMPLETED.
  status: ({ status, is_completed, completed }) => (status === 'COMPLETED' || isTrue(is_completed) || isTrue(completed) ? 'COMPLETED' : 'PENDING'),
})
