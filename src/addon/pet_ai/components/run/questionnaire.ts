import type { ServerRecord } from '../../utils/serverRecord'

type Id = string | number

export interface Question {
  id: Id
  text: string
  options: { id: Id; text: string }[]
}

/** As the server wants it back. */
export interface Answer {
  question_id: Id
  option_id: Id
}

const isRecord = (value: unknown): value is ServerRecord => typeof value === 'object' && value !== null
const textOf = (value: unknown) => String(value ?? '').trim()
const idOf = (value: unknown): Id => (typeof value === 'number' ? value : textOf(value))

const readOption = (option: unknown) => (isRecord(option)
  ? { id: idOf(option.option_id ?? option.id), text: textOf(option.text ?? option.title) }
  : { id: textOf(option), text: textOf(option) })

/** One after another, also when they come by category. */
function collect(value: unknown): Question[] {
  if (!isRecord(value)) return []
  if (!Array.isArray(value.options)) return Object.values(value).flatMap(collect)
  return [{ id: idOf(value.id), text: textOf(value.question ?? value.title), options: value.options.map(readOption) }]
}

const isWhole = ({ id, text, options }: Question) => id !== '' && !!text && !!options.length && options.every(option => option.id !== '' && option.text)

/** The questions of an analysis; none when one of them can't be read, because only all answers together count. */
export function readQuestions({ all_questions, questions, questions_by_category }: ServerRecord = {}): Question[] {
  const found = collect(all_questions ?? questions ?? questions_by_category)
  return found.every(isWhole) ? found : []
}

export const answerTo = (answers: Answer[], question: Question) =>
  question.options.find(({ id }) => answers.some(({ question_id, option_id }) => question_id === question.id && option_id === id))
