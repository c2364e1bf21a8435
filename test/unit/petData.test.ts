/*
 * Checks the data side of the pet pages: which pet is chosen, what PetAiApiSource sends and makes
 * of the answers, and whether the member gate lets a function through. Most tests log in, prepare
 * an answer with shop.trouble, call the source or the gate, and then read the result together with
 * the log of requests. The gate remembers its answer for a while, so its tests also depend on the
 * clock and on who is logged in.
 */
import { describe, expect, it, vi } from 'vitest'
import { createPetAiDataSource, PetAiApiSource } from '@/addon/pet_ai/api'
import { checkAiMemberGate, openAiMemberPurchase, parseMemberGateCode } from '@/addon/pet_ai/utils/memberGate'
import { absoluteMediaUrl } from '@/addon/pet_ai/utils/media'
import { markPetListStale, resolvePetSelection } from '@/addon/pet_ai/utils/petSelection'
import { mapPetRecord } from '@/addon/pet_ai/utils/records'
import { useMemberStore } from '@/stores/member'
import { phone, shop } from './support/phone'

const login = (id = 1) => useMemberStore().setToken(`member-${id}-test`)
const source = new PetAiApiSource()

describe('the pets of a member', () => {
  const [first, second] = [{ id: 1, is_default: '0' }, { id: 2, is_default: '1' }].map(mapPetRecord)

  // An empty value, undefined and '0' count as no request and give the default pet, here 2.
  // Anything else must match a pet: '7' is well formed but unknown, and '2.5' is no id, yet both
  // are 'missing' and don't fall back to the default.
  it.each([
    ['', 2], [undefined, 2], ['0', 2], ['1', 1], [1, 1], ['7', 'missing'], ['abc', 'missing'], ['-3', 'missing'], ['2.5', 'missing'],
  ])('asked for %j', (requested, expected) => {
    const { pet, state } = resolvePetSelection([first, second], requested)
    expect(pet?.id ?? state).toBe(expected)
  })

  it('without a default one it is the first, and none when there is none', () => {
    expect([[first], []].map(pets => resolvePetSelection(pets, ''))).toEqual([{ pet: first, state: 'success' }, { state: 'empty' }])
  })

  it('the mark of a changed list is the time of the change', () => {
    markPetListStale()
    expect(Date.now() - Number(phone.storage.get('pet-ai:pet-list-stale'))).toBeLessThan(1000)
  })

  it('a new one is there once, also when it can\'t be read back', async () => {
    await login(2)
    // Just the reading back fails, the adding itself gets through. addPet must then still return
    // the pet with the data it was given, and not report a failure that would lead to adding it
    // twice.
    shop.trouble({ path: 'pet/pet/*', method: 'GET', code: 0, msg: '稍后再试' })
    const pet = await source.addPet({ name: '豆豆', species: 'dog', gender: 'female', weightKg: 5.2 })
    expect(pet).toMatchObject({ name: '豆豆', species: 'dog', gender: 'female', weightKg: 5.2 })
    // Called without arguments it lifts the trouble, so that the list can be read. One entry with
    // the same id shows that nothing was added twice.
    shop.trouble()
    expect(await source.listPets()).toMatchObject([{ id: pet.id, name: '豆豆' }])
    expect(phone.toasts()).toEqual([])
  })
})

describe('the data source', () => {
  it('is the server in the published app', () => {
    // The spaces around the name are trimmed. With true as second argument 'fixture' is refused by
    // a message of its own, while 'mock' is unknown.
    expect(createPetAiDataSource(' api ', true)).toBeInstanceOf(PetAiApiSource)
    expect(() => createPetAiDataSource('fixture', true)).toThrow('Fixture data source is disabled in production')
    expect(() => createPetAiDataSource('mock', true)).toThrow('Unsupported Pet AI data source: mock')
  })

  // There are two sets of questions, taken in turn: '0' gives the first and leads to '1', '1'
  // gives the second and leads to '2', and '2' gives the first again and leads to '1'. A cursor
  // that is no valid number counts as '0'.
  it.each([
    ['0', '怎样观察', '1'], ['1', '想咨询', '2'], ['2', '怎样观察', '1'], ['x', '怎样观察', '1'], ['-1', '怎样观察', '1'],
  ])('suggests questions from %s on', async (cursor, start, nextCursor) => {
    const page = await source.getSuggestedQuestions(1, cursor)
    expect(page).toMatchObject({ items: [expect.stringContaining(start), expect.any(String), expect.any(String)], nextCursor })
  })

  it('reads a conversation page by page', async () => {
    await login()
    const rows = (count: number) => Array.from({ length: count }, (_, id) => ({ id }))
    const read = async (data: unknown, cursor = '') => {
      shop.trouble({ path: 'pet/ai/conversation/*', data })
      const { items, nextCursor } = await source.getChatMessages('c1', cursor)
      return [items.length, nextCursor, shop.log().at(-1)?.query.page]
    }
    // Thirty rows are a full page, so page 3 leads to '4', while 29 rows end the conversation with
    // an empty cursor. A next_cursor from the server wins over this count: 2 rows with 9 give '9'.
    // An empty cursor and '0' both ask for page 1, and the rows may stand under list, under data
    // or bare.
    expect(await read({ list: rows(30) }, '3')).toEqual([30, '4', '3'])
    expect(await read({ data: rows(29) })).toEqual([29, '', '1'])
    expect(await read({ list: rows(2), next_cursor: 9 }, '0')).toEqual([2, '9', '1'])
    expect(await read(rows(30))).toEqual([30, '2', '1'])
    expect(await read(null)).toEqual([0, '', '1'])
  })

  it('leaves it to the chat to say that no answer came', async () => {
    await login()
    shop.trouble({ path: 'pet/ai/*', text: '<h1>502</h1>', status: 502 })
    // The rejection is the raw text of the answer and not an Error, hence toBe with a string.
    await expect(source.createChatConversation(1)).rejects.toBe('<h1>502</h1>')
    await expect(source.sendChatMessage('c1', '豆豆吐了')).rejects.toBe('<h1>502</h1>')
    expect(phone.toasts()).toEqual([])
  })

  it('sends a picture again as text when the file doesn\'t get through', async () => {
    Object.assign(uni, { getFileInfo: ({ success }: { success: (info: object) => void }) => success({ size: 500_000 }) })
    vi.stubGlobal('fetch', () => Promise.resolve(new Response('cat')))
    vi.stubGlobal('FileReader', class {
      result = 'data:image/png;base64,Y2F0'
      onload = () => {}
      /**
       * Calls onload as soon as reading begins, so the handler has to be set before this call.
       */
      readAsDataURL() { this.onload() }
    })
    shop.trouble({ path: 'file/image', status: 502, text: '' })
    expect(await source.uploadCapabilityMedia('cat.png', 'image')).toMatch(/upload\/mine\/1\.png$/)
    // After the failed upload one request follows, with just the part behind the comma of the data
    // address.
    expect(shop.log('file/image/base64').map(({ body }) => body)).toEqual([{ content: 'Y2F0' }])
    expect(phone.toasts()).toEqual([])
    vi.unstubAllGlobals()
  })

  it('sends sounds as they are, and nothing made up', async () => {
    expect(await source.uploadCapabilityMedia('purr.mp3', 'audio')).toMatch(/upload\/mine\/1\.mp3$/)
    await expect(source.uploadCapabilityMedia(' Fixture://purr', 'audio')).rejects.toThrow('FIXTURE_MEDIA_DISABLED')
    // An upload that succeeds but names no address is a failure too, or an empty address would go
    // on into the analysis.
    shop.trouble({ path: 'file/audio', data: { url: '', path: '' } })
    await expect(source.uploadCapabilityMedia('purr.mp3', 'audio')).rejects.toThrow('CAPABILITY_MEDIA_UPLOAD_FAILED')
  })

  // These are complete as they stand, and nothing may be put before them. The scheme is recognised
  // in capitals too, and an empty path stays empty.
  it.each(['', 'HTTPS://a.cn/b.png', '//a.cn/b.png', 'data:image/png;base64,Y2F0', 'blob:x'])('leaves the address "%s"', (path) => {
    expect(absoluteMediaUrl(path)).toBe(path)
  })
})

describe('the member gate', () => {
  const summary = 'ai_member_card/card/my_summary'

  // An empty mode means that nothing stands in the way. ai_functions counts only as a list, so the
  // bare text 'chat' gives 'required'.
  it.each([
    [{ ai_functions: ['chat'] }, ''],
    [{ ai_functions: 'chat' }, 'required'],
    [{ near_card: null, next_card: { id: 1 } }, 'forbidden'],
    ['none', ''],
  ])('with %j is "%s"', async (data, mode) => {
    await login()
    shop.trouble({ path: summary, data })
    expect(await checkAiMemberGate('chat')).toBe(mode)
  })

  it('asks once a minute, after a failure again, and after a way to buy', async () => {
    // Only Date is faked. The timers stay real, so that waiting for an answer still works.
    vi.useFakeTimers({ now: 0, toFake: ['Date'] })
    await login(3)
    const asked = async () => (await checkAiMemberGate('chat'), shop.log(summary).length)
    shop.trouble({ path: summary, noAnswer: true, times: 1 })
    // The first check fails and isn't remembered, so the second asks again; its answer serves the
    // third, which leaves the count at 2. At 60,000 ms that answer is too old and the count
    // becomes 3. Opening the purchase drops the answer at once, hence 4 without any time passing.
    expect([await asked(), await asked(), await asked()]).toEqual([1, 2, 2])
    vi.setSystemTime(60_000)
    expect(await asked()).toBe(3)
    openAiMemberPurchase()
    expect(await asked()).toBe(4)
    vi.useRealTimers()
  })

  it('tells nothing when the login changed meanwhile', async () => {
    await login()
    const checked = checkAiMemberGate('chat')
    // Logs out while the check is under way. The result is null, which differs from '' and so
    // can't be taken for leave.
    useMemberStore().logout()
    expect(await checked).toBeNull()
    await login(3)
    expect(await checkAiMemberGate('chat')).toBe('required')
  })

  it('is read from a refusal', () => {
    // The code is found within a longer text, and 'required' wins even when the other code comes
    // first.
    const codes = ['PET_AI_MEMBER_CAPABILITY_FORBIDDEN, PET_AI_MEMBER_REQUIRED', ' PET_AI_MEMBER_CAPABILITY_FORBIDDEN', '忙']
    expect(codes.map(parseMemberGateCode)).toEqual(['required', 'forbidden', ''])
  })
})
