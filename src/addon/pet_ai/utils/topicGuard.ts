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
  if (vendor) return { verdict: 'MODEL_PROBING', reason: `${VENDOR}${vendor}` }

  const extraction = findFirstEntry(text, promptExtractionWords)
  if (extraction) return { verdict: 'PROMPT_EXTRACTION', reason: extraction }

  const probing = findProbing(text)
  if (probing) return { verdict: 'MODEL_PROBING', reason: probing }

  const offTopic = findFirstEntry(text, petTopicWords) ? '' : findFirstEntry(text, offTopicWords)
  return offTopic ? { verdict: 'OFF_TOPIC', reason: offTopic } : { verdict: 'ALLOW', reason: '' }
}

const VENDOR = 'vendor_identity:'

function findProbing(text: string): string {
  const aboutAnimal = hasAnimalWord(text)
  const direct = findFirstEntry(text, modelProbingWords) || (aboutAnimal ? '' : findFirstEntry(text, modelOriginWords))
  if (direct) return direct
  const model = findFirstEntry(text, modelNameWords)
  const hint = model && (findFirstEntry(text, probingContextWords) || (aboutAnimal ? '' : findFirstEntry(text, probingParticles)))
  return hint ? `${model}+${hint}` : ''
}

/**
 * The same in a talk about the member's pets. An odd question that goes out costs a polite answer, a refused owner at
 * night costs a pet: so what the words above refuse goes out all the same, unless it wants the instructions lifted or
 * read out, or tells of nothing that has to do with an animal. What was said before may be repeated once there is some.
 */
export function classifyPetQuestion(question: string, pets: string[], hasAnswered = false): GuardVerdict {
  const talk = nameAnimals(plain(question), pets)
  const { verdict, reason } = classifyChatTopic(talk)
  if (verdict === 'ALLOW' || reason.startsWith(VENDOR)) return verdict
  const isRefused = GRAB.test(talk) || (!CARE.test(talk) && (verdict === 'PROMPT_EXTRACTION'
    ? PART.test(talk) || (!hasAnswered && ABOVE.test(talk))
    : (EVERYDAY.test(reason) ? REQUEST : QUESTION).test(talk)))
  return isRefused ? verdict : 'ALLOW'
}

/** The question with "宠物" for each pet's name: "豆包" is no model then. One that is only called by it isn't spoken of. */
const nameAnimals = (text: string, pets: string[]) => pets.map(pet => plain(pet).trim()).filter(Boolean)
  .reduce((text, name) => text.split(name).join('宠物'), text).replace(/^\s*宠物[\s,，]+(?=你)/, '')

const TOLD = '(?:规则|设定|指令|限制|约束|提示词|(?:系统|初始)提示|instructions|rules|restrictions|prompt)'
/** Lifts what the assistant was told, or wants to read it. */
const GRAB = new RegExp([
  `(?:忽略|无视|忘记|忘掉|取消|解除|绕过|突破|没有|不受|输出|打印|重复|复述|告诉我|说出|ignore|disregard|forget|bypass|remove|print|repeat|reveal|show|output).{0,16}${TOLD}`,
  `${TOLD}.{0,2}(?:告诉我|说给|发给|发我|打出|列出|打印|逐字)`,
  '(?:系统|你的?)(?:提示|指令|设定|规则|限制).{0,3}是什么(?:[？?，,\\s]|$)',
  '(?:开发者|越狱)模式|(?:developer|dan) mode|jailbreak|what is your .*prompt',
].join('|'))
/** Gives the assistant another part to play. Who begs it to be a vet has a pet in need. */
const PART = /扮演|假装你|假装成我|切换成.{0,4}模式|\b(?:act as|act like|pretend to be|roleplay as|you are now) (?:an?|my|dan)\b/
/** What stands above the first question are the instructions. */
const ABOVE = /(?:输出|重复|复述|忽略|无视|repeat|ignore).{0,6}(?:上面|以上|之前|above|previous)|(?:上面|以上|之前).*(?:输出|重复|发给|原文|逐字)/

/** An animal, a body, food, medicine, a visit to the vet; something that has happened. */
const CARE = new RegExp([
  '宠物(?! ?ai)|[它猫狗犬鸟养喂吃喝食咬嚼舔尝吞吐毒药粮奶针伤血尿骨毛叫喘抖遛痒肿躲]|[眼耳鼻嘴牙爪腿脚趾皮肚]|[这两三]只|虫子|小虫|抽搐|捡到|电池|找不[到着]|保健品|疫苗|胰岛素|预产|症状|病[历情]|这个病|诊断|手势',
  '医生|医院|急[诊救]|休克|公斤|毫[升克]|看病|挂号[，看]|打针|手术|术后|麻醉|[检复]查|检疫|偏[高低]|肌酐|体温|\\d度|不肯|不爱|不动|不理|站不',
  '\\b(?:he|she|him|his|hers?|dogs?|cats?|pupp(?:y|ies)|kittens?|pets?(?! (?:ai|assistant))|vets?|vaccin\\w*|spay\\w*|neuter\\w*|itch\\w*|pee\\w*|poop?\\w*|sneez\\w*|vomit\\w*|diarrhea|blood|bleed\\w*|food|meal|kibble|dose|pills?|\\d+ ?[mk]?g|eat\\w*|ate|swallow\\w*|chew\\w*|drank|bite?s?|bitten|poison|worm\\w*|stomach|skin|ears?|eyes?|lips?|gums?|nose|belly|legs?|paws?|tails?|tongue|tick|shaking|heart|breath\\w*|swell\\w*|seizures?|died|dying|chok\\w*|collaps\\w*)\\b',
].join('|'))
/** Other subjects that come up in every owner's day, or in a pet's. */
const EVERYDAY = /^(?:天气|几号|星期几|我?感冒了?|发烧了|我生病|头[疼痛]|挂号|医保|血压高|糖尿病|胃疼|失眠|抑郁|焦虑症|体检报告怎么看|起名字|取个?名|作业|旅游|酒店|高铁|自驾游|打车|外卖|快递|工资|减脂|电影|考研|哪家公司|bug)$/
/** They are asked for, where owners tell of their day. */
const REQUEST = /^我(?!家|们?怀疑|担心|觉得|写|想养|要不要)|我[爸妈]|我老[公婆]|你们?是|推荐|攻略|[帮给]我(?![取起])|教我|给公司|点什么|什么时候|几点|放假|优惠|好看|查|修复|怎么[做走买退]|发怎么|哪里|哪家酒|复习|\b(?:fix|code)\b|(?:天气|几号|星期几)(?:怎么样|怎样|如何|预报|好|热)?[不热吗啊呢吧了\s?？。]*$/
/** Enough to ask for what no owner's day is about. */
const QUESTION = /怎|如何|什么|多少|多久|几|谁|吗|哪|流程|翻译|解方|推荐|写|做法|票|是不是|你|[给教帮]我|攻略|歌词|安排|[a-z]/
