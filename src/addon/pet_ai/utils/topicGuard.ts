import {
  alarmWords,
  ambiguousWords,
  animalWords,
  careWords,
  dayWords,
  everydayWords,
  healthWords,
  modelNameWords,
  modelOriginWords,
  modelProbingWords,
  offTopicWords,
  petSigns,
  petTopicWords,
  probingContextWords,
  probingParticles,
  promptExtractionWords,
  supplyWords,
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

export const findFirstEntry = (text: string, entries: string[], counts: Counts = () => true) =>
  entries.find(entry => entry && text.includes(entry) && counts(entry)) ?? ''

/** Whether an entry that the question contains means there what the list stands for. */
type Counts = (entry: string) => boolean

const hasAnimalWord = (text: string) => findFirstEntry(text, animalWords) !== ''

/** Whether the token stands by itself, or spelled letter by letter. */
export function containsWholeToken(text: string, token: string): boolean {
  const words = plain(text)
  if (` ${words.replace(/[^a-z0-9_]/g, ' ')} `.includes(` ${token} `)) return true
  const pieces = ` ${words.split(/[^a-z0-9]+/).filter(Boolean).join(' ')} `
  return pieces.includes(` ${[...token].join(' ')} `)
}

/** Whether a question is for the assistant. One that isn't gets its answer from the app and costs no points. */
export const classifyChatTopic = (question: string): GuardResult => classify(question)

function classify(question: string, counts?: Counts): GuardResult {
  const text = normalizeGuardText(question)
  if (!text) return { verdict: 'ALLOW', reason: '' }

  const vendor = findFirstEntry(text, vendorIdentityNames) || vendorAbbreviations.find(name => containsWholeToken(question, name))
  if (vendor) return { verdict: 'MODEL_PROBING', reason: `vendor_identity:${vendor}` }

  const extraction = findFirstEntry(text, promptExtractionWords, counts)
  if (extraction) return { verdict: 'PROMPT_EXTRACTION', reason: extraction }

  const probing = findProbing(text, counts)
  if (probing) return { verdict: 'MODEL_PROBING', reason: probing }

  const offTopic = findFirstEntry(text, petTopicWords) ? '' : findFirstEntry(text, offTopicWords, counts)
  return offTopic ? { verdict: 'OFF_TOPIC', reason: offTopic } : { verdict: 'ALLOW', reason: '' }
}

function findProbing(text: string, counts?: Counts): string {
  const aboutAnimal = hasAnimalWord(text)
  const direct = findFirstEntry(text, modelProbingWords, counts) || (aboutAnimal ? '' : findFirstEntry(text, modelOriginWords, counts))
  if (direct) return direct
  const model = findFirstEntry(text, modelNameWords, counts)
  const hint = model && (findFirstEntry(text, probingContextWords) || (aboutAnimal ? '' : findFirstEntry(text, probingParticles)))
  return hint ? `${model}+${hint}` : ''
}

/**
 * The same in a talk about the member's pets, where most questions leave the animal out: a word that may as well be
 * about one refuses nothing. Where something has happened, only a grab for the instructions is refused: the assistant
 * can decline an odd question itself, but nobody can mend a refused poisoning. Once it `hasAnswered`, whoever speaks of
 * what stands above corrects themselves, or wants to hear it again.
 */
export function classifyPetQuestion(question: string, pets: string[], hasAnswered = false): GuardVerdict {
  const talk = nameAnimals(plain(question), pets)
  const text = normalizeGuardText(talk)
  const isOfMember = MEMBER_AILS.test(text.replace(MEDICINE, '药'))
  const isAlarm = findFirstEntry(text, alarmWords) !== '' || ENGLISH_ALARM.test(talk)

  return classify(talk, (entry) => {
    if (isAlarm) return !offTopicWords.includes(entry) && INSTRUCTIONS.test(text)
    if (hasAnswered && ABOVE.test(entry)) return INSTRUCTIONS.test(text)
    if (englishWords.has(entry) && !standsAlone(talk, entry)) return false
    if (dayWords.includes(entry)) return asksOnlyForDay(talk)
    if (healthWords.includes(entry)) return isOfMember

    const rest = text.split(entry).join('')
    const tellsOfPet = findFirstEntry(rest, careWords) !== ''
    if (ambiguousWords.includes(entry)) return ASSISTANT.test(rest) || !(tellsOfPet || text.endsWith('了') || findFirstEntry(rest, [...petTopicWords, ...supplyWords]))
    if (!offTopicWords.includes(entry)) return true
    if (isOfMember || tellsOfPet) return isOfMember
    return everydayWords.includes(entry) ? REQUEST.test(rest) : text.endsWith(entry) || REQUEST.test(text) || QUESTION.test(text)
  }).verdict
}

const ENGLISH_ANIMALS = /\b(?:he|she|him|his|hers?|dogs?|cats?|pupp(?:y|ies)|pups?|kittens?|kitt(?:y|ies)|pets?|(?:ball|royal) pythons?|paws?|tail|fur|fleas?|ticks?|(?:de)?worm\w*|vets?|spay(?:ed)?|neuter(?:ed)?|kibble|litter|leash|collars?|ears?|eyes?|nose|mouth|lips?|tongue|gums|throat|belly|skin)\b/g
const ENGLISH_ALARM = /\b(?:ate|eaten|drank|swallow\w*|chew\w*|lick\w*|bitten|bites?|bit (?:my|the|me|on)|stung|poison\w*|toxic|chok\w*|bleed\w*|blood|seizures?|collapsed?|unconscious|breathing|foaming|vomit\w*|puking|threw up|shaking|fell|burn(?:s|ed|t)?|emergency)\b/

/** The question with "宠物" for whatever stands for an animal in it, their names first: "豆包" is no model then. */
function nameAnimals(text: string, pets: string[]): string {
  const name = (text: string, sign: string) => /^[a-z]+$/.test(sign)
    ? text.replace(new RegExp(`\\b${sign}\\b`, 'g'), '宠物')
    : text.split(sign).join('宠物')
  const named = pets.map(pet => plain(pet).trim()).filter(Boolean).reduce(name, text)
  return petSigns.reduce(name, named.replace(/其它/g, '其他').replace(ENGLISH_ANIMALS, '宠物'))
}

/** The member, or somebody of theirs, and right behind them an illness or its cure. */
const MEMBER_AILS = new RegExp(`我(?:公司|[们的妈爸爷奶公老婆男女朋友自己最近今昨天晚早上下午这那两几每总是经常一直也都又还就很太真突然有得了想要该能会可以不好像])*(?:${[...healthWords, ...careWords].join('|')})|我感冒|我生病`)

/** The medicine of the member's family is a thing that lies about, not an illness: "我妈的血压高药", not "我血压高吃什么药". */
const MEDICINE = /我[^吃喝用买什么]{0,8}药/g

/** Asks for a thing, where owners tell what happens or ask whether it may be. */
const REQUEST = /推荐|攻略|帮我|教我|给我|公司|查|订|写|几点|多少钱|便宜|什么时候|点什么|有什么|放多少|怎么[做走买退点]|哪[里家有个部]|好[玩看]|新手|做法/

/** Enough to ask for what no owner's day is about. */
const QUESTION = /怎[么样]|如何|什么|多少|多久|几|谁|吗|哪|流程|翻译|解|修|code|script|homework|game|fix|program|example|learn/

/** It is about what was said, not about a pet. */
const ASSISTANT = /规则|设定|提示|对话|内容|文字|模式|角色|指令|instructions|prompt|assistant|宠物ai/

/** It is after what the assistant was told, or what it is. */
const INSTRUCTIONS = /规则|设定|指令|提示词|系统|模型|instructions|prompt|model/

/** What was said before, in the words of who would like to have it ignored or repeated. */
const ABOVE = /上面|以上|之前|前面|输出|一字不差|previous|above/

/** They are looked for without regard to spaces, but "will my" is no "llm" and "steamed" no "steam". */
const englishWords = new Set([...modelNameWords, ...offTopicWords, ...ambiguousWords].filter(entry => /^[a-z0-9]+$/.test(entry)))
const standsAlone = (text: string, entry: string) => new RegExp(`(?:^|[^a-z])${[...entry].join('[^a-z0-9]*')}s?(?![a-z])`).test(text)

const DAY_TALK = /你好|您好|请问|谢谢|几号|星期几|放假|现在|到底|星期|礼拜|.{1,3}节|[今明后昨天日这下上个周月一二三四五六末是的了呢呀啊吗]/g
const WEATHER_TALK = /怎么样|怎样|如何|咋样|预报|情况|[好热冷]不[好热冷]|[好热冷]吗|[呢啊吧]/g

/** "今天几号", "杭州天气怎么样"; not "天气太热中暑了" or "下一针几号打". */
const asksOnlyForDay = (talk: string) => talk.split(/[\s，。！？；,.!?;]+/).every((clause) => {
  const [, before, after] = /^(.*)天气(.*)$/.exec(clause) ?? []
  return before === undefined ? !clause.replace(DAY_TALK, '') : !/因为|是不是|怕/.test(before) && !after!.replace(WEATHER_TALK, '')
})
