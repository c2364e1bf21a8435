import { expect, it } from 'vitest'
import { useMemberStore } from '@/stores/member'
import { memberRecord, typedRecord } from '@/utils/memberRecord'

/** 1 and 2 log in, 0: the login runs out, "out": the member logs out. */
type Step = 0 | 1 | 2 | 'out' | 'write' | 'remove'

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

it('half-typed text has a place for each member, and a guest\'s goes over to who logs in', async () => {
  const member = useMemberStore()
  const words = (text?: string) => {
    if (text) typedRecord('comment').write(text)
    return typedRecord('comment').read()
  }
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
