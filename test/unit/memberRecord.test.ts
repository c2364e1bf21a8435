/*
 * Checks whom data kept on the phone belongs to as members log in, log out and change places. Two
 * kinds of record are used: one for values such as searches, and one for half-typed text that can
 * hold several texts in waiting. What a guest writes goes to the next member who logs in, and what
 * is written while the member is still unknown waits for the answer. Tokens name the member and
 * differ at each login, so ownership can't rest on the token.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { useMemberStore } from '@/stores/member'
import { memberRecord, typedRecord } from '@/utils/memberRecord'
import { phone, shop } from './support/phone'

/** 1 and 2 log in, 0: the login runs out, "out": the member logs out. */
type Step = 0 | 1 | 2 | 'out' | 'write' | 'remove'

/**
 * Plays the steps in order and returns what the last person on the phone can read. The step's
 * index goes into the token: in [1, 'write', 0, 1] member 1 logs in with "member-1-0" and later
 * "member-1-3".
 */
async function walk(steps: Step[]) {
  const member = useMemberStore()
  const searches = memberRecord<string[]>('searches')
  for (const [login, step] of steps.entries()) {
    if (step === 'write') searches.write(['猫粮'])
    else if (step === 'remove') searches.remove()
    else if (step === 0 || step === 'out') member.logout(step === 'out')
    else await member.setToken(`member-${step}-${login}`)
  }
  return searches.read()
}

it.each<[string, Step[], boolean]>([
  ['waits for the member whose login ran out', [1, 'write', 0, 1], true],
  ['is hidden from a guest', [1, 'write', 0], false],
  ['is hidden from another member, who can\'t remove it either', [1, 'write', 0, 2, 'remove', 0, 1], true],
  ['is wiped when its member logs out', [1, 'write', 'out', 1], false],
  ['stays when another member logs out', [1, 'write', 0, 2, 'out', 1], true],
  ['goes from a guest to who logs in', ['write', 1], true],
  ['belongs to who logged in first, looked at or not', ['write', 1, 0, 2], false],
])('what a member leaves on the phone %s', async (_case, steps, found) => {
  expect(await walk(steps)).toEqual(found ? ['猫粮'] : undefined)
})

/**
 * Writes the text if one is given, then reads through a newly made record, so the answer comes
 * from what was kept and not from the object that wrote it.
 */
const words = (text?: string) => {
  if (text) typedRecord('comment').write(text)
  return typedRecord<string>('comment').read()
}

it('half-typed text has a place for each member, and a guest\'s goes over to who logs in', async () => {
  const member = useMemberStore()
  await member.setToken('member-1-a')
  words('好可爱')
  member.logout()
  expect(words()).toBeUndefined()
  words('几个月大')
  await member.setToken('member-2-b')
  expect(words()).toBe('几个月大')
  member.logout()
  expect(words()).toBeUndefined()
  await member.setToken('member-1-c')
  expect(words()).toBe('好可爱')
})

// In each round a guest's text passes to member 1, who already has older ones waiting. The newest
// is shown first, and removing it uncovers the one before. The texts therefore come out in
// reverse, and a fourth reading finds nothing.
it('a newer text takes the place of one that waits, which is there again after it', async () => {
  const member = useMemberStore()
  const texts = ['它最近不肯吃饭', '几个月大', '好可爱']
  for (const [login, text] of texts.entries()) {
    words(text)
    await member.setToken(`member-1-${login}`)
    expect(words()).toBe(text)
    member.logout()
  }
  await member.setToken('member-1-x')
  const found = texts.map(() => {
    const text = words()
    typedRecord('comment').remove()
    return text
  })
  expect([found, words()]).toEqual([texts.toReversed(), undefined])
})

// In the first case the request fails and a later read tells who the member is. In the second the
// answer takes 60 ms, and member 2 logs in before it arrives.
it.each([
  ['has not come', { noAnswer: true, times: 1 }],
  ['is late, and another member there before it', { done: true, late: 60, times: 1 }],
])('while the answer to who has logged in %s, what is kept is neither a guest\'s nor anybody else\'s', async (_case, trouble) => {
  const member = useMemberStore()
  const searches = memberRecord<string[]>('searches')
  const found = () => [searches.read()?.[0], words()]
  await member.setToken('member-1-a')
  words('它最近不肯吃饭')
  member.logout()

  shop.trouble({ path: 'member/member', ...trouble })
  const login = member.setToken('member-1-b')
  // The failed login can be awaited at once. The late one must stay pending, since it is to
  // overlap with the next member's login.
  if ('noAnswer' in trouble) await login
  expect(found()).toEqual([undefined, undefined])
  searches.write(['止泻'])
  words('今天好多了')
  expect(found()).toEqual(['止泻', '今天好多了'])
  if ('noAnswer' in trouble) await member.getMemberInfo()

  member.logout()
  expect(found()).toEqual([undefined, undefined])
  await member.setToken('member-2-c')
  expect(found()).toEqual([undefined, undefined])
  // Now the late answer names member 1 while member 2 is logged in. It must file the texts under
  // member 1 and show member 2 nothing.
  await login
  expect(found()).toEqual([undefined, undefined])
  member.logout()
  await member.setToken('member-1-d')
  expect(found()).toEqual(['止泻', '今天好多了'])
  typedRecord('comment').remove()
  expect(words()).toBe('它最近不肯吃饭')
})

// A new pinia over the same phone storage stands for a restart: stores lose their state, storage
// stays. Text of an unknown member is still found while its token lives. After the logout and
// another start, storage is searched as a whole, so leftovers under some other key would be
// noticed too.
it('goes on after a restart for a login whose member isn\'t known, and forgets those that have ended unknown', async () => {
  shop.trouble({ path: 'member/member', noAnswer: true })
  await useMemberStore().setToken('member-1-a')
  words('它最近不肯吃饭')
  setActivePinia(createPinia())
  expect([useMemberStore().token, words()]).toEqual(['member-1-a', '它最近不肯吃饭'])
  useMemberStore().logout()
  setActivePinia(createPinia())
  useMemberStore()
  expect(JSON.stringify([...phone.storage])).not.toContain('它最近不肯吃饭')
})
