import { absoluteMediaUrl } from './media'
import { list, number, numberOrNull, oneOf, readRecord, text, texts, textOr, type RecordTable, type ServerRecord } from './serverRecord'

/** A judgement of the server's that may be on its way, or fail. */
interface Judged {
  /** "ready", "failed", or why there is none yet. */
  state: string
  error_text: string
}

/** How fat or thin a pet is, as its owner sees it. */
export interface BodyCondition extends Judged {
  score: number | null
  /** The highest score: 9. */
  scale: number | null
  range_label: string
  conclusion: string
  updated_at: string
}

export interface NutritionAdvice extends Judged {
  metrics: { label: string; value: string; unit: string }[]
  recommendations: string[]
  source: string
  updated_at: string
}

export interface CareAdvice extends Judged {
  /** "health", "behavior", "training" or "nutrition". */
  group: string
  items: string[]
}

export interface HealthArchive {
  availability: 'unavailable' | 'ready'
  unavailable_reason: string
  /** The stage is "young", "adult" or "senior", or one that we don't know. */
  life_stage: { stage: string; label: string; detail: string }
  body_condition: BodyCondition
  nutrition: NutritionAdvice
  care_advice: CareAdvice[]
}

/** Photos of what a vet wrote. */
export interface MedicalRecord {
  id: string
  title: string
  /** Full addresses. */
  image_paths: string[]
  /** "local", "uploading", "ready" or "failed". */
  state: string
  recorded_at: string
  /** Percent. */
  progress: number
  error_text: string
}

/** A record within another one; a missing one is read as an empty one. */
const within = <Row>(name: string, table: RecordTable<Row>) => (record: ServerRecord) => readRecord(table, record[name])
const rows = <Row>(name: string, table: RecordTable<Row>) => list(name, row => readRecord(table, row))

const bodyConditionTable: RecordTable<BodyCondition> = {
  state: textOr('pending', 'state'),
  score: numberOrNull('score'),
  scale: numberOrNull('scale'),
  range_label: text('range_label'),
  conclusion: text('conclusion'),
  updated_at: text('updated_at'),
  error_text: text('error_text'),
}

const archiveTable: RecordTable<HealthArchive> = {
  availability: oneOf('availability', 'unavailable', 'ready'),
  unavailable_reason: text('unavailable_reason'),
  life_stage: within('life_stage', { stage: textOr('unknown', 'stage'), label: text('label'), detail: text('detail') }),
  body_condition: within('body_condition', bodyConditionTable),
  nutrition: within('nutrition', {
    state: textOr('empty', 'state'),
    metrics: rows('metrics', { label: text('label'), value: text('value'), unit: text('unit') }),
    recommendations: texts('recommendations'),
    source: text('source'),
    updated_at: text('updated_at'),
    error_text: text('error_text'),
  }),
  care_advice: rows('care_advice', { group: textOr('health', 'group'), state: textOr('empty', 'state'), items: texts('items'), error_text: text('error_text') }),
}

export const readHealthArchive = (record: unknown): HealthArchive => readRecord(archiveTable, record)

/** The owner's own judgement, as the server has taken it down; it need not repeat the score. */
export function readAssessment(data: unknown, score: number): BodyCondition {
  const told = (data ?? {}) as ServerRecord
  return readRecord(bodyConditionTable, {
    ...told,
    score: number('score')(told) || score,
    scale: 9,
    state: 'ready',
    updated_at: text(['assessed_at', 'updated_at'])(told),
    error_text: '',
  })
}

const medicalRecordTable: RecordTable<MedicalRecord> = {
  id: text('id'),
  title: text('title', '宠物病历'),
  image_paths: record => texts('image_paths')(record).map(absoluteMediaUrl),
  state: textOr('local', 'state'),
  recorded_at: text('recorded_at'),
  progress: record => numberOrNull('progress')(record) ?? 100,
  error_text: text('error_text'),
}

export const mapMedicalRecord = (record: unknown): MedicalRecord => readRecord(medicalRecordTable, record)
