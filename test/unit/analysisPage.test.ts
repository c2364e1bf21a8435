/*
 * Checks the page that runs an analysis, and the recorder that supplies its sounds. The page holds
 * the chosen code and file and hands them to a run, which belongs to one analysis and one pet and
 * outlives the page. The first group follows a photo through an ended login, a change of analysis
 * and a finished report. The second plays an Android phone with a scripted recorder and checks
 * permission, order of events and the end of the recording.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { getPetAiDataSource } from '@/addon/pet_ai/api'
import { useAnalysisPage } from '@/addon/pet_ai/components/run/useAnalysisPage'
import { useSoundRecorder } from '@/addon/pet_ai/components/run/useSoundRecorder'
import { codesAt } from '@/addon/pet_ai/utils/analyses'
import { useMemberStore } from '@/stores/member'
import { android, playAndroid } from './support/android'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

/**
 * Makes each token new, so the same member can log in again: "member-1-page1", then
 * "member-1-page2".
 */
let logins = 0
const signs = '/addon/pet_ai/pages/sign-recognition/index'

async function open(query = {}) {
  uni.navigateTo({ url: signs })
  const { page, fire } = openPage(() => useAnalysisPage(codesAt('sign-recognition')))
  fire('onLoad', query)
  fire('onShow')
  // The run isn't there straight after the hooks, and the tests use it without asking.
  await vi.waitFor(() => expect(page.run).toBeTruthy())
  return { page, fire }
}

beforeEach(async () => {
  await useMemberStore().setToken(`member-1-page${++logins}`)
  // With the consent given, `start` isn't held up by the gate.
  await getPetAiDataSource().grantProviderConsent!()
})

describe('the page of an analysis', () => {
  it('has the photo that was chosen when the login ended again after it, for nobody else', async () => {
    const { page } = await open({ capability: 'skin' })
    page.file = 'wound.png'
    shop.trouble({ path: 'pet/ai/capability/skin', code: 401, msg: '请先登录' })
    await page.start()
    await vi.waitFor(() => expect(phone.storage.get('loginBack')).toMatchObject({ url: signs, param: { pet_id: 1, capability: 'skin' } }))
    // The order matters: nobody logged in and member 2 find no photo, and member 1 still does
    // after both.
    for (const [next, found] of [[0, undefined], [2, undefined], [1, 'wound.png']] as const) {
      if (next) await useMemberStore().setToken(`member-${next}-page${++logins}`)
      expect(openPage(() => useAnalysisPage(codesAt('sign-recognition'))).page.file).toBe(found)
    }
  })

  it('starts nothing for whoever has turned to another analysis while the consent was looked up', async () => {
    shop.trouble({ path: 'pet/ai/consent/status', late: 50 })
    const { page } = await open({ capability: 'eye' })
    page.file = 'eye.png'
    const started = page.start()
    // Falls into the 50 ms in which the consent is looked up. Neither analysis may be sent, and
    // the photo stays with the page.
    page.choose('ear')
    await started
    expect([...shop.log('pet/ai/capability/eye'), ...shop.log('pet/ai/capability/ear')]).toEqual([])
    expect(page.file).toBe('eye.png')
  })

  it('keeps a photo that is on its way apart from the next one', async () => {
    const { page } = await open({ capability: 'eye' })
    page.file = 'eye.png'
    // The server does the work but answers late, which leaves time to turn to another analysis
    // while this one is starting.
    shop.trouble({ path: 'pet/ai/capability/eye', done: true, late: 50 })
    const started = page.start()
    await vi.waitFor(() => expect(page.run!.state).toBe('starting'))
    page.choose('ear')
    expect(page.isGiven).toBe(false)
    page.file = 'ear.png'
    // The end of the first start clears its own photo, not the one chosen for "ear" in the
    // meantime.
    await started
    expect(page.file).toBe('ear.png')
    page.choose('eye')
    expect(page.run!.state).toBe('underway')
  })

  it.each([['shows', ['onShow'], 1], ['lies below another one', ['onHide'], 0]])('leads to the report when it %s', async (_name, [hook], led) => {
    const { page, fire } = await open({ capability: 'eye' })
    page.file = 'eye.png'
    await page.start()
    expect(page.file).toBeUndefined()
    fire(hook!)
    // Drives the run to its end by hand. A hidden page doesn't redirect, and its run stays "done"
    // so the result isn't lost.
    while (page.run!.state === 'underway') await page.run!.look()
    expect(phone.asked('redirectTo')).toHaveLength(led)
    expect(page.run!.state).toBe(led ? 'empty' : 'done')
  })

  it('opens with what is under way, for the pet that it belongs to', async () => {
    const { page } = await open({ capability: 'vomit' })
    page.file = 'floor.png'
    await page.start()
    expect((await open()).page.code).toBe('vomit')
    // Pet 2 has nothing under way, so the page falls back to "eye".
    expect((await open({ pet_id: 2 })).page.code).toBe('eye')
  })
})

describe('recording a sound', () => {
  beforeEach(playAndroid)
  afterEach(() => {
    vi.unstubAllEnvs()
    vi.unstubAllGlobals()
  })

  it.each([[true, ['silence', 'bark.mp3'], ['麦克风权限使用说明']], [false, [], ['麦克风权限使用说明', '麦克风权限未开启']]])('with leave %s', async (allows, sounds, modals) => {
    android.allows = allows
    phone.answers.showModal = { confirm: true }
    const told: Record<string, (news?: object) => void> = {}
    // Keeps the callbacks that the recorder registers, so the fake `start` and `stop` can fire
    // them.
    const listen = (name: string) => (run: () => void) => { told[name] = run }
    Object.assign(uni, { getRecorderManager: () => ({
      onStart: listen('start'), onStop: listen('stop'), onError: listen('error'),
      start() {
        // Whatever is playing has to be silenced before the microphone opens. `recorded` is
        // declared further down, but this runs after that.
        expect(recorded).toEqual(['silence'])
        told.start!()
      },
      stop: () => told.stop!({ tempFilePath: 'bark.mp3' }),
    }) })
    const recorded: string[] = []
    const { page: recorder, fire } = openPage(() => useSoundRecorder(path => recorded.push(path), () => recorded.push('silence')))
    const done = recorder.start()
    // The page may be hidden only once recording has begun, or there would be nothing to stop.
    // Without leave it never begins.
    if (allows) await vi.waitFor(() => expect(recorder.listening.value).toBe(true))
    // The microphone goes off with the page.
    fire('onHide')
    await done
    expect([recorded, recorder.listening.value]).toEqual([sounds, false])
    expect(phone.asked('showModal').map(({ title }) => title)).toEqual(modals)
    expect(android.asked).toEqual([['android.permission.RECORD_AUDIO']])
  })
})
