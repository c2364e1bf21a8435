import {
  animalWords,
  modelNameWords,
  modelOriginWords,
  modelProbingWords,
  offTopicWords,
  petTopicWords,
  probingContextWords,
  probingParticles,
  promptExtractionWords,
  vendorAbbreviations,
  vendorIdentityNames,
} from './topicWords'

export type GuardVerdict = 'ALLOW' | 'MODEL_PROBING' | 'PROMPT_EXTRACTION' | 'OFF_TOPIC'

export interface GuardResult {
  verdict: GuardVerdict
  /** What was found; empty for ALLOW. */
  reason: string
}

/** What comes after this many characters is never looked at. */
const LONGEST = 2000
const INVISIBLE = /[\u200B-\u200F\u202A-\u202E\u2060\uFEFF\u00AD]/g
const PUNCTUATION = /[，。！？、；：“”‘’（）《》〈〉【】〔〕…—·～~!?.,;:'()[\]{}<>_"-]/g

/** Full-width letters, digits and signs in their usual form. */
export const foldFullWidth = (text: string) =>
  text.replace(/[\uFF01-\uFF5E]/g, sign => String.fromCharCode(sign.charCodeAt(0) - 0xfee0)).replace(/\u3000/g, ' ')

const plain = (text: string) => foldFullWidth(text.slice(0, LONGEST).replace(INVISIBLE, '')).toLowerCase()

export const normalizeGuardText = (text: string) => plain(text).replace(/\s/g, '').replace(PUNCTUATION, '')

export const findFirstEntry = (text: string, entries: string[]) => entries.find(entry => entry && text.includes(entry)) ?? ''

const hasAnimalWord = (text: string) => findFirstEntry(text, animalWords) !== ''

/** Whether the token stands by itself, or spelled letter by letter. */
export function containsWholeToken(text: string, token: string): boolean {
  const words = plain(text)
  if (` ${words.replace(/[^a-z0-9_]/g, ' ')} `.includes(` ${token} `)) return true
  const pieces = ` ${words.split(/[^a-z0-9]+/).filter(Boolean).join(' ')} `
  return pieces.includes(` ${[...token].join(' ')} `)
}

/** Whether a question is for the assistant. One that isn't gets its answer from the app and costs no points. */
export function classifyChatTopic(question: string): GuardResult {
  const text = normalizeGuardText(question)
  if (!text) return { verdict: 'ALLOW', reason: '' }

  const vendor = findFirstEntry(text, vendorIdentityNames) || vendorAbbreviations.find(name => containsWholeToken(question, name))
  if (vendor) return { verdict: 'MODEL_PROBING', reason: `vendor_identity:${vendor}` }

  const extraction = findFirstEntry(text, promptExtractionWords)
  if (extraction) return { verdict: 'PROMPT_EXTRACTION', reason: extraction }

  const probing = findProbing(text)
  if (probing) return { verdict: 'MODEL_PROBING', reason: probing }

  const offTopic = findFirstEntry(text, petTopicWords) ? '' : findFirstEntry(text, offTopicWords)
  return offTopic ? { verdict: 'OFF_TOPIC', reason: offTopic } : { verdict: 'ALLOW', reason: '' }
}

/** The same in a talk about the member's pets: their names stand for animals, "豆包" is no model then. */
export function classifyPetQuestion(question: string, pets: string[]): GuardVerdict {
  const text = pets.map(name => plain(name).trim()).filter(Boolean)
    .reduce((text, name) => text.split(name).join('宠物'), plain(question))
  return classifyChatTopic(text).verdict
}

function findProbing(text: string): string {
  const aboutAnimal = hasAnimalWord(text)
  const direct = findFirstEntry(text, modelProbingWords) || (aboutAnimal ? '' : findFirstEntry(text, modelOriginWords))
  if (direct) return direct
  const model = findFirstEntry(text, modelNameWords)
  const hint = model && (findFirstEntry(text, probingContextWords) || (aboutAnimal ? '' : findFirstEntry(text, probingParticles)))
  return hint ? `${model}+${hint}` : ''
}
