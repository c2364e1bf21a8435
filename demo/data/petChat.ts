/*
 * Plays the assistant of a pet chat with fixed texts and supplies earlier conversations to look
 * back on. A question is tested against an ordered list of patterns, and the first that matches
 * decides the reply together with its warnings and sources. The seeded conversations are written
 * out by hand and don't pass through that list. They come from a function, so each call builds new
 * objects and works out the times again.
 */
import { moment } from '../kit'

export interface Message {
  /**
   * In the seeds this is the conversation's id and a position counted from 1, so questions are odd
   * and replies even.
   */
  id: string
  role: 'user' | 'assistant'
  content: string
  state?: string
  safety_level?: string
  needs_offline_vet?: boolean
  disclaimer?: string
  sources?: { title: string, url?: string }[]
  /** The question's, kept with its answer. */
  request_id?: string
}

export interface Conversation {
  conversation_id: string
  member_id: number
  pet_id: number
  /**
   * May be empty, as in `c3`, so a list needs something else to show there.
   */
  title: string
  /**
   * The seeds aren't sorted by this: they lie 1, 6 and 3 days back, in that order.
   */
  last_active_at: string
  messages: Message[]
}

export interface Answer {
  /**
   * Markdown, and the one field in which `answerTo` fills in the pet's name; a `{pet}` in
   * `disclaimer` would stay as it is.
   */
  reply: string
  error?: boolean
  needs_offline_vet?: boolean
  safety_level?: string
  scene?: string
  disclaimer?: string
  sources?: { title: string, url?: string }[]
}

/** What the assistant knows. The first line whose words are in the question answers; `{pet}` is the pet's name. */
const answers: [RegExp, Answer][] = [
  [/葡萄|提子|巧克力|可可|洋葱|大葱|大蒜|韭菜|木糖醇|口香糖|咖啡|夏威夷果|百合|grape|raisin|chocolate|onion|garlic|xylitol/i, {
    reply: '**不能给{pet}吃，这对宠物有毒**，一点点也可能伤到肾脏、血液或心脏。\n\n已经吃下去了：\n1. 现在就联系线下宠物医院，不要等到不舒服\n2. 记下吃了什么、多少、什么时候\n3. 带上包装，不要自行催吐或喂药',
    needs_offline_vet: true, safety_level: 'URGENT', scene: 'HEALTH_OBSERVATION',
    disclaimer: '误食有毒食物请立即就医，越早处理越好。',
  }],
  [/发烧|抽搐|中毒|便血|呼吸困难|站不起来/, {
    reply: '这种情况不要在家等。**请现在就带{pet}去线下宠物医院**，路上保持安静、通风，不要自行喂人用药。\n\n出发前记下：\n1. 什么时候开始的\n2. 体温、精神和呼吸的变化\n3. 最近吃过的东西',
    needs_offline_vet: true, safety_level: 'URGENT', scene: 'HEALTH_OBSERVATION',
    disclaimer: '持续高热或抽搐会危及生命，请尽快就医。',
  }],
  [/吐|拉稀|软便|腹泻|没胃口|不吃/, {
    reply: '## 先看这三点\n**精神：**愿意走动、对你有回应，通常可以先在家观察。\n**食欲：**停食 4 到 6 小时，再少量多餐，只喂平时吃惯的粮。\n**次数：**一天超过三次，或里面带血，就要去医院。\n\n### 今天可以这样做\n- 换成慢食碗，每餐减到平时的三分之一\n- 保证饮水，少量多次\n- 记录每次的时间和样子，方便就诊时说明\n\n> 幼宠、老年宠物和有基础病的，请把观察时间缩短一半。',
    safety_level: 'NOTICE', scene: 'HEALTH_OBSERVATION', disclaimer: '反复呕吐或不肯喝水，请尽快就医。',
    sources: [{ title: '犬猫急性胃肠不适的居家观察', url: 'https://example.com/stomach' }, { title: '换粮七日过渡法' }],
  }],
  [/粮|喂|吃|零食/, {
    reply: '给{pet}换粮或加零食，都用**七天过渡**：\n\n1. 第 1、2 天：新粮占四分之一\n2. 第 3、4 天：一半\n3. 第 5、6 天：四分之三\n4. 第 7 天：全部换完\n\n零食每天不超过总热量的十分之一。',
    sources: [{ title: '换粮七日过渡法' }],
  }],
  [/./s, {
    reply: '关于{pet}，可以先从这几样看起：精神、食欲、喝水和排便。和平时一样，就不用太担心；有一样明显变了，记下从什么时候开始，再告诉我，我帮你一起判断。',
  }],
]

/**
 * Needs a question of at least one character. The last pattern, `/./s`, takes any character, even
 * a line break, but finds none in an empty string; `find` then gives undefined and reading `[1]`
 * throws.
 */
export const answerTo = (question: string, pet: string): Answer => {
  // Order decides here. "巧克力能吃吗" fits both the poison line and the later one for 吃, and gets the
  // urgent answer because that stands first. In the same way 不吃 has to come before 吃. The patterns
  // carry no `g` flag, so `test` remembers no position between calls.
  const answer = answers.find(([words]) => words.test(question))![1]
  // A new object, so the table keeps its placeholder for the next pet. The copy is shallow:
  // `sources` is still the table's own array and mustn't be changed by the receiver.
  return { ...answer, reply: answer.reply.replaceAll('{pet}', pet) }
}

/**
 * Turns each pair into two messages, so the 48 pairs of `c1` become 96, numbered `c1-1` to
 * `c1-96`. For index 47 the ids end in 47 × 2 + 1 = 95 and 96.
 */
const talk = (id: string, turns: [string, string][]): Message[] => turns.flatMap(([question, reply], index) => [
  { id: `${id}-${index * 2 + 1}`, role: 'user', content: question },
  { id: `${id}-${index * 2 + 2}`, role: 'assistant', content: reply },
])

/** Earlier talks of member 1; the first takes several pages. */
export const conversationSeed = (): Conversation[] => [
  {
    conversation_id: 'c1', member_id: 1, pet_id: 1, title: '训练豆豆不扑人', last_active_at: moment(-1),
    messages: talk('c1', Array.from({ length: 48 }, (_, index): [string, string] => [
      `第${index + 1}天，豆豆还是会扑客人，接着怎么练？`,
      `第${index + 1}天的练习：客人进门先不看它，四只脚着地了再打招呼，每次三分钟，做对立刻奖励。`,
    ])),
  },
  {
    conversation_id: 'c2', member_id: 1, pet_id: 1, title: '换粮后软便', last_active_at: moment(-6),
    messages: [
      { id: 'c2-1', role: 'user', content: '豆豆换粮后有点软便，要停吗？' },
      {
        id: 'c2-2', role: 'assistant', safety_level: 'NOTICE', disclaimer: '超过两天没有好转，请带去医院检查。',
        content: '先**退回上一步的比例**，稳定两天再往前走。', sources: [{ title: '换粮七日过渡法' }],
      },
    ],
  },
  {
    conversation_id: 'c3', member_id: 1, pet_id: 2, title: '', last_active_at: moment(-3),
    messages: talk('c3', [['年糕晚上一直叫，正常吗？', '六个月左右的母猫可能开始发情，可以和医生聊聊绝育的时间。']]),
  },
]
