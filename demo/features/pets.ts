/*
 * Holds the pets and their conversations with the assistant, and adds the pet module to the shop's
 * pages. The other pet features build on `findPet`, which finds a pet only among the member's own
 * and throws otherwise. A question runs through `answer`: it is stored first, then answered or
 * refused after a wait, and paid for only once there is a reply to give.
 */
import { breedRows, newPet, petSeed, type Pet } from '../data/pets'
import { answerTo, conversationSeed, type Answer, type Conversation } from '../data/petChat'
import { card } from '../designs'
import { body, fail, guestOrMember, member, moment, ok, picture, query, worldState, type Api, type Call } from '../kit'
import { link, opens } from '../links'
import { aiCardOf, spendAiPoints } from '../memberCards'
import { modules, type LateItems } from '../modules'

const pets = worldState(petSeed)
const conversations = worldState(conversationSeed)

const petsOf = (call: Call) => {
  const { member_id } = member(call)
  return pets(call).filter(pet => pet.member_id === member_id)
}

/** The pet that a page opens with; none for guests. */
export const defaultPet = (call: Call): Pet | undefined =>
  guestOrMember(call) && (petsOf(call).find(pet => pet.is_default) ?? petsOf(call)[0])

/**
 * The default reads the id from the address, and it also steps in when a caller passes
 * `undefined`. An id that isn't a number becomes NaN and matches no pet.
 */
export function findPet(call: Call, id: unknown = call.req.param('id')) {
  const pet = petsOf(call).find(pet => pet.id === Number(id))
  if (!pet) throw fail('宠物档案不存在')
  return pet
}

async function write(call: Call, pet: Pet) {
  const form = await body<Partial<Pet>>(call)
  // A form may leave the name out, which an edit relies on, but may not blank it.
  if (form.name !== undefined && !form.name.trim()) throw fail('请输入宠物名称')
  // Changes the pet in place. The id and the owner come after the form, so a form can't move a pet
  // to another member.
  return Object.assign(pet, form, { id: pet.id, member_id: pet.member_id, update_time: moment() })
}

const petHome = '/addon/pet_ai/pages/home/index'

const ageOf = ({ birth_date }: Pet) => {
  // Counts a month as 30.4 days: 200 days give 6个月, and 400 days give 13 months, shown as 1岁.
  const months = Math.floor((Date.now() - Date.parse(birth_date)) / 86400_000 / 30.4)
  return months < 12 ? `${months}个月` : `${Math.floor(months / 12)}岁`
}

/** The member's pet, or the way to the first one. */
const petCard: LateItems = (call) => {
  const pet = defaultPet(call)
  if (!opens({ url: petHome })) return []
  const head = { titleStyle: { text: '我的宠物' } }
  if (!pet) {
    const start = link('添加宠物', petHome)
    return [card('Text', { ...head, imgUrl: picture('pets/cat-orange.svg'), text: '还没有宠物档案', subText: '建好档案，AI管家更懂它', link: start, btnStyle: { text: '去添加', link: start } })]
  }
  const archive = link('健康档案', `/addon/pet_ai/pages/pet-life/index?pet_id=${pet.id}`)
  return [card('Text', {
    ...head,
    moreStyle: { text: '健康档案', link: archive },
    imgUrl: pet.avatar_url,
    text: pet.name,
    subText: [pet.breed_display_name, pet.birth_date && ageOf(pet), pet.weight_kg && `${pet.weight_kg}kg`].filter(Boolean).join(' · '),
    link: archive,
    btnStyle: { text: '问问管家', link: link('问问管家', `/addon/pet_ai/pages/ai-chat/index?pet_id=${pet.id}`) },
  })]
}

// Set while this module loads, so importing it is enough to register the entries. `petCard` is
// passed as a function because its content depends on the member who calls.
modules.pet_ai = {
  colors: ['#007797', '#E6F3F9'],
  home: [{ title: 'AI管家', url: petHome, drawing: 'ai', place: 60 }],
  additions: [{ page: 'DIY_MEMBER_INDEX', below: 'ShopOrderInfo', items: petCard }],
}

const POINTS_A_QUESTION = 2

/** Asked in so many words, the assistant shows how things go wrong. */
const rehearsals: [string, () => Response | Answer][] = [
  ['演示需要会员', () => fail('PET_AI_MEMBER_REQUIRED')],
  ['演示会员不够', () => fail('PET_AI_MEMBER_CAPABILITY_FORBIDDEN')],
  ['演示积分不足', () => fail('PET_AI_POINT_NOT_ENOUGH')],
  ['演示失败', () => fail('小管家正忙，请稍后再试')],
  ['演示没答完', () => ({ reply: '抱歉，这次没能整理出完整的回答。', error: true })],
]

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

function findConversation(call: Call) {
  const { member_id } = member(call)
  const found = conversations(call).find(({ conversation_id: id, member_id: owner }) => id === call.req.param('id') && owner === member_id)
  if (!found) throw fail('对话不存在')
  return found
}

/** The question stands in the conversation from the start; its answer follows, or a refusal takes it away. */
async function answer(call: Call, conversation: Conversation) {
  const { messages } = conversation
  const { content = '', request_id = '' } = await body(call)
  // The same question sent again gets the same answer and costs nothing.
  const known = () => (request_id ? messages.filter(message => message.request_id === request_id) : [])
  // One message under this id means the question is still being worked on. The loop ends when the
  // answer joins it, or when a refusal removes the question; in that case the repeat goes on below
  // as a new question.
  while (known().length === 1) await wait(200)
  const [, answered] = known()
  if (answered) return ok({ ...answered, reply: answered.content })

  const id = `${conversation.conversation_id}-${messages.length + 1}`
  const question = { id, role: 'user' as const, content, request_id }
  // Stored before the first wait below, so that a repeat arriving meanwhile finds it.
  messages.push(question)
  // Only a conversation without a title takes one, from the first 20 characters of the question.
  conversation.title ||= content.slice(0, 20)
  conversation.last_active_at = moment()
  const refuse = (refusal: Response) => {
    // Looks the question up again, as other messages may have come or gone during the wait.
    messages.splice(messages.indexOf(question), 1)
    return refusal
  }

  await wait(content.includes('演示很慢') ? 8000 : 500)
  // The response is made anew for each request. Without a match the whole chain gives `undefined`,
  // and `answerTo` replies further down.
  const rehearsed = rehearsals.find(([words]) => content.includes(words))?.[1]()
  if (rehearsed instanceof Response) return refuse(rehearsed)
  if (!aiCardOf(call)) return refuse(fail('PET_AI_MEMBER_REQUIRED'))

  const { reply, error, ...rest } = rehearsed ?? answerTo(content, findPet(call, conversation.pet_id).name)
  // A reply marked as an error is sent as a normal response, but it isn't kept and costs no
  // points.
  if (error) return refuse(ok({ id: `${id}a`, reply, error, ...rest }))
  // The last thing that can refuse, so points aren't taken for a question that gets no answer.
  if (!spendAiPoints(call, POINTS_A_QUESTION, 'AI管家对话')) return refuse(fail('PET_AI_POINT_NOT_ENOUGH'))
  // Goes right behind its own question instead of at the end, where another question may stand by
  // now.
  messages.splice(messages.indexOf(question) + 1, 0, { id: `${id}a`, role: 'assistant', content: reply, request_id, ...rest })
  return ok({ id: `${id}a`, reply, ...rest })
}

export default function petFeature(api: Api) {
  api.get('pet/pet/list', call => ok(petsOf(call)))
  // The digits pattern keeps words such as `list` and `default` from being taken for an id.
  api.get('pet/pet/:id{\\d+}', call => ok(findPet(call)))

  api.post('pet/pet', async (call) => {
    const all = pets(call)
    const pet = await write(call, newPet(Math.max(0, ...all.map(({ id }) => id)) + 1, member(call).member_id))
    // `write` lets a missing name pass, so a new pet is checked here, before it joins the list.
    if (!pet.name) return fail('请输入宠物名称')
    all.push(pet)
    return ok({ id: pet.id })
  })

  api.put('pet/pet/default', async (call) => {
    const chosen = findPet(call, (await body(call)).pet_id)
    // Sets 1 on the chosen pet and 0 on the member's others, so there is a single default.
    for (const pet of petsOf(call)) pet.is_default = Number(pet === chosen)
    return ok()
  })

  api.put('pet/pet/:id{\\d+}', async call => ok({ id: (await write(call, findPet(call))).id }))

  api.delete('pet/pet/:id{\\d+}', (call) => {
    const all = pets(call)
    all.splice(all.indexOf(findPet(call)), 1)
    return ok()
  })

  api.get('pet/breeds', call => ok(breedRows(query(call).species ?? '')))

  api.post('pet/ai/conversation', async (call) => {
    const pet = findPet(call, (await body(call)).pet_id)
    // The count drops when a conversation is deleted and may come up again; the time keeps the ids
    // apart.
    const conversation_id = `c${conversations(call).length + 1}-${Date.now()}`
    conversations(call).push({ conversation_id, member_id: pet.member_id, pet_id: pet.id, title: '', last_active_at: moment(), messages: [] })
    return ok({ id: conversation_id })
  })

  api.get('pet/ai/conversation/list', (call) => {
    const { id } = findPet(call, query(call).pet_id)
    // A conversation without messages stays out of the list.
    const ofPet = conversations(call).filter(({ pet_id, messages }) => pet_id === id && messages.length)
    return ok(ofPet.map(({ messages, ...conversation }) => ({ ...conversation, message_count: messages.length })))
  })

  api.delete('pet/ai/conversation/:id', (call) => {
    const all = conversations(call)
    all.splice(all.indexOf(findConversation(call)), 1)
    return ok()
  })

  api.post('pet/ai/conversation/:id/message', call => answer(call, findConversation(call)))

  api.get('pet/ai/conversation/:id/messages', (call) => {
    const { messages } = findConversation(call)
    const page = Number(query(call).page) || 1
    const size = Number(query(call).page_size) || 30
    // With 70 messages and a size of 30, page 1 ends at 30 and names page 2 as next; page 3 holds
    // the last ten and has an empty cursor.
    return ok({ list: messages.slice((page - 1) * size, page * size), next_cursor: messages.length > page * size ? page + 1 : '' })
  })

  api.get('pet/ai/request/:id', (call) => {
    const { member_id } = member(call)
    const answers = conversations(call).filter(conversation => conversation.member_id === member_id).flatMap(({ messages }) => messages)
    // Only an answer counts, so a question still being worked on gives UNKNOWN.
    const found = answers.find(({ role, request_id }) => role === 'assistant' && request_id === call.req.param('id'))
    return ok({ request_id: call.req.param('id'), status: found ? 'SUCCEEDED' : 'UNKNOWN', answer: found?.content })
  })
}
