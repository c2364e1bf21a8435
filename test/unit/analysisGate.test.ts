/*
 * Checks the gate that a tap has to pass before an analysis starts. `pass` gives a promise of true
 * or false, and `sheet` names what is being asked meanwhile: a pet, the consent, or the notice
 * that the analysis is closed. For the consent the promise stays open until the sheet is granted
 * or closed, or the member changes. Member, pet and an empty request log are set up before each
 * test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getPetAiDataSource, type PetProfile } from '@/addon/pet_ai/api'
import { useAnalysisGate } from '@/addon/pet_ai/components/useAnalysisGate'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const login = (id: number) => useMemberStore().setToken(`member-${id}-test`)
let pet: PetProfile

function open() {
  const { page: gate, fire } = openPage(useAnalysisGate)
  fire('onLoad', {})
  fire('onShow')
  return gate
}

/** What the tap has come to so far. */
function tap(gate: ReturnType<typeof open>, ...asked: Parameters<typeof gate.pass>) {
  // `passed` stays undefined while the promise is open, which tells a waiting tap from a refused
  // one.
  const tapped = { passed: undefined as boolean | undefined }
  void gate.pass(...asked).then((passed) => { tapped.passed = passed })
  return tapped
}

beforeEach(async () => {
  await login(1)
  pet = (await getPetAiDataSource().listPets())[0]
  shop.clearLog()
})

describe('the gate before an analysis', () => {
  it('leads a guest to the login, and who has no pet to the first one', async () => {
    const gate = open()
    expect(await gate.pass(undefined, 'skin')).toBe(false)
    expect(gate.sheet).toBe('pet')
    await useMemberStore().logout()
    expect(gate.sheet).toBe('')
    expect(await gate.pass(null, 'skin')).toBe(false)
    await vi.waitFor(() => expect(phone.asked('navigateTo')).toMatchObject([{ url: '/app/pages/auth/index' }]))
  })

  it('waits for the consent, which is asked for once', async () => {
    const gate = open()
    const refused = tap(gate, pet, 'skin')
    await vi.waitFor(() => expect(gate.sheet).toBe('consent'))
    // Closing the sheet answers the waiting tap with false, so whoever awaits it isn't left
    // hanging.
    gate.close()
    await vi.waitFor(() => expect(refused.passed).toBe(false))

    const tapped = tap(gate, pet, 'skin')
    await vi.waitFor(() => expect(gate.sheet).toBe('consent'))
    // A grant that fails keeps both the sheet and the tap open, and the member can try again.
    shop.trouble({ path: 'pet/ai/consent/grant', code: 0, msg: '' })
    await gate.grant()
    expect([gate.sheet, tapped.passed, phone.toasts()]).toEqual(['consent', undefined, ['授权失败，请稍后重试']])
    // Without arguments `trouble` ends the earlier one.
    shop.trouble()
    await gate.grant()
    await vi.waitFor(() => expect([gate.sheet, tapped.passed]).toEqual(['', true]))
    expect(await gate.pass(pet)).toBe(true)
    // A new gate passes without a sheet, so the consent outlives the page it was given on.
    expect(await open().pass(pet, 'eye')).toBe(true)
  })

  it('asks when nobody can tell whether there is a consent', async () => {
    // With neither answer readable the gate counts the consent as missing instead of letting the
    // analysis through.
    shop.trouble({ path: 'pet/ai/consent/status', code: 0 }, { path: 'pet/ai/capabilities', code: 0 })
    const gate = open()
    tap(gate, pet, 'skin')
    await vi.waitFor(() => expect(gate.sheet).toBe('consent'))
  })

  it('says what is closed before it asks for anything', async () => {
    const gate = open()
    // There is no consent yet either, but the member isn't asked to agree to something that is
    // closed.
    expect(await gate.pass(pet, 'consultation')).toBe(false)
    expect([gate.sheet, gate.code]).toEqual(['closed', 'consultation'])
  })

  it('offers what its row says, and after the list has come nothing else', async () => {
    const row = (provider_capability: string, available: boolean) => ({ provider_capability, provider_status: '', available })
    shop.trouble({ path: 'pet/ai/capabilities', data: [row('eye', true), row('ear', false), row('qyg.smart_consultation', true)] })
    const gate = open()
    // Until the list is there, an analysis counts as open. Afterwards one without a row is closed,
    // as is one whose row says so.
    expect(gate.isOpen('skin')).toBe(true)
    await vi.waitFor(() => expect(gate.isOpen('skin')).toBe(false))
    expect([gate.isOpen('eye'), gate.isOpen('ear'), gate.isOpen('consultation')]).toEqual([true, false, true])
  })

  it('drops a tap whose member has gone', async () => {
    const gate = open()
    const tapped = tap(gate, pet, 'skin')
    await vi.waitFor(() => expect(gate.sheet).toBe('consent'))
    // The change of member closes the sheet and settles the tap with false; a consent given now
    // would be another member's.
    void login(2)
    await vi.waitFor(() => expect([gate.sheet, tapped.passed]).toEqual(['', false]))
  })
})
