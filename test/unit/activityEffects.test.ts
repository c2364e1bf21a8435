/*
 * Checks the timing of the page effects: planned runs, the stream of buyers, the music and the
 * shower of things in the air. Time is faked, so each test moves the clock itself and can check
 * the very millisecond at which something changes. openPage runs a composable in a page, returns
 * its result as page, and lets the test fire the page's hooks or close it. The audio module is
 * replaced by one that records what it was asked and speaks when a test makes it tell something.
 */
import { nextTick, reactive } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { orderAge, useBarrage } from '@/kits/effects/barrage'
import { useMusic } from '@/kits/effects/music'
import { planEffect, useEffectRuns } from '@/kits/effects/plan'
import { useShower } from '@/kits/effects/shower'
import { withOpacity } from '@/diy/widget/style'
import type { AudioNews, Sound } from '@/platform/audio'
import { openPage } from './support/framework'

/** The players so far: what each was asked, and a way to let it tell something. */
const players = vi.hoisted(() => [] as { sound: Sound; asked: string[]; tell: (news: AudioNews) => void }[])
// Vitest lifts this above the imports, so the list it uses has to be made with vi.hoisted.
vi.mock('@/platform/audio', () => ({
  openAudio(sound: Sound, tell: (news: AudioNews) => void) {
    const asked: string[] = []
    players.push({ sound, asked, tell })
    // release returns 7 as the place where the sound stopped; the next player is expected to start
    // from there.
    return { play: () => asked.push('play'), pause: () => asked.push('pause'), release: () => (asked.push('release'), 7) }
  },
}))

beforeEach(() => {
  vi.useFakeTimers()
  // Emptied in place, because the replaced module holds on to this same array.
  players.length = 0
})
afterEach(() => void vi.useRealTimers())

describe('the runs of an effect', () => {
  it.each([
    ['gift_box', 3, 'red-packet-rain', [0, 6000, 12000], 8000],
    ['something new', 1, 'red-packet-rain', [0], 8000],
    ['firecrackers', 3, 'simple-firework', [0, 12000, 24000], 10000],
    ['', 3, undefined, [], undefined],
  ])('%s, %i times', (key, runs, type, starts, duration) => {
    const plan = planEffect(key, runs)
    expect(plan.map(run => run.start)).toEqual(starts)
    // Of an empty plan this is true whatever the type, so the row without a key rests on its
    // starts alone. Runs may overlap: gift_box starts every 6 s and lasts 8, while firecrackers
    // leave 2 s between runs of 10.
    expect(plan.every(run => run.type === type && run.duration === duration)).toBe(true)
  })

  it('ends for good when the page is left', () => {
    const show = vi.fn()
    const { page: over, fire } = openPage(() => useEffectRuns(planEffect('red_packet', 3), show))
    // The runs at 0 and 6000 have been shown by now; the third is still waiting when the page is
    // hidden and must not come back with onShow.
    vi.advanceTimersByTime(7000)
    expect(show).toHaveBeenCalledTimes(2)
    fire('onHide')
    expect(over.value).toBe(true)
    expect(vi.getTimerCount()).toBe(0)
    fire('onShow')
    vi.advanceTimersByTime(20_000)
    expect(show).toHaveBeenCalledTimes(2)
    expect(over.value).toBe(true)
  })
})

it.each([
  ['#FF0000', 5, '#FF000080'],
  ['#ff0000', '10', '#ff0000FF'],
  ['#FF0000', 0, '#FF000000'],
  ['#FF0000', 12, '#FF0000FF'],
  ['#FF0000', undefined, '#FF0000'],
  ['rgba(0,0,0,.5)', 5, 'rgba(0,0,0,.5)'],
  ['', 5, undefined],
])('the colour %s with opacity %s is %s', (color, opacity, result) => {
  // Opacity counts in tenths: 5 is half of 255, rounded up to 128, or 80 in hex. 12 is cut to FF,
  // and a colour that isn't hex stays as it is.
  expect(withOpacity(color, opacity)).toBe(result)
})

describe('the stream of buyers', () => {
  it.each([
    [-5, '未来'], [0, '刚刚'], [59, '刚刚'], [60, '1分钟前'], [130, '2分钟前'], [7200, '2小时前'], [86_400 * 6, '6天前'], [86_400 * 8, '1周前'], [86_400 * 800, '2年前'],
  ])('%i seconds ago: %s', (seconds, text) => {
    // The faked clock stands still, so 59 and 60 seconds hit the border exactly. Parts are
    // dropped: 130 seconds are 2 minutes.
    expect(orderAge(Date.now() - seconds * 1000)).toBe(text)
  })

  it('leaves out an age that nobody knows', () => {
    // 0 counts as unknown and not as a time long ago.
    expect([orderAge(undefined), orderAge(null), orderAge(0)]).toEqual(['', '', ''])
  })

  it('begins again a second after the last bubble, and with the first buyer when it plays again', async () => {
    const stream = reactive({ data: [{ id: 1, time: Date.now() }, { id: 2 }, { id: 3 }], speed: 6, interval: 1.5, play: true })
    const { page: bubbles, close } = openPage(() => useBarrage(stream))
    const first = bubbles.value
    expect(first.map(({ delay }) => delay)).toEqual([0, 1.5, 3])
    // The last bubble starts at 3 s and takes 6, and one more second makes 10: at 9999 ms the list
    // is still the same array.
    vi.advanceTimersByTime(9999)
    expect(bubbles.value).toBe(first)
    vi.advanceTimersByTime(1)
    expect(bubbles.value.map(({ buyer }) => buyer.id)).toEqual([1, 2, 3])
    // The buyers are the same, but a new key makes Vue build new elements, so the bubbles start
    // afresh.
    expect(bubbles.value[0]!.key).not.toBe(first[0]!.key)

    stream.play = false
    await nextTick()
    expect(bubbles.value).toEqual([])
    expect(vi.getTimerCount()).toBe(0)
    vi.advanceTimersByTime(60_000)
    stream.play = true
    await nextTick()
    // 10 s of play and 60 s of pause make the first order 70 s old, so the age is worked out again
    // at the restart.
    expect(bubbles.value[0]).toMatchObject({ buyer: { id: 1 }, age: '1分钟前' })
    close()
    expect(vi.getTimerCount()).toBe(0)
  })
})

describe('the music of a page', () => {
  const openMusic = () => openPage(() => useMusic({ src: 'tune.mp3', loop: true, autoplay: true }))

  it('turns the disc only while it sounds; a tap starts what the system refused', () => {
    const { page: music } = openMusic()
    vi.advanceTimersByTime(300)
    expect(players[0]!.asked).toEqual(['play'])
    // Asking to play is not enough: playing turns true when the player says so.
    expect(music.playing.value).toBe(false)
    players[0]!.tell('refused')
    vi.advanceTimersByTime(60_000)
    // A refusal is not tried again by itself, and the tap below uses the same player.
    expect(players[0]!.asked).toEqual(['play'])
    music.toggle()
    players[0]!.tell('playing')
    expect(players[0]!.asked).toEqual(['play', 'play'])
    expect(music.playing.value).toBe(true)
  })

  it('asks three more times for a file that is missing, and again when it is tapped', () => {
    const { page: music, fire } = openMusic()
    const fail = () => {
      // One second is enough for the next attempt to have made its player, which then fails too.
      vi.advanceTimersByTime(1000)
      players[players.length - 1]!.tell('failed')
    }
    for (let times = 0; times < 4; times++) fail()
    vi.advanceTimersByTime(60_000)
    fire('onHide')
    fire('onShow')
    vi.advanceTimersByTime(60_000)
    // The first attempt and three more. Hiding and showing the page doesn't start the count again,
    // but a tap opens a fifth player at once.
    expect(players).toHaveLength(4)
    music.toggle()
    expect(players).toHaveLength(5)
  })

  it('lets go of its player with the page and goes on from there, unless the member paused it', () => {
    const { page: music, fire, close } = openMusic()
    vi.advanceTimersByTime(300)
    players[0]!.tell('playing')
    fire('onHide')
    expect(players[0]!.asked).toEqual(['play', 'release'])
    expect(music.playing.value).toBe(false)
    fire('onShow')
    vi.advanceTimersByTime(300)
    expect(players[1]!.sound.from).toBe(7)
    players[1]!.tell('playing')
    music.toggle()
    expect(players[1]!.asked).toEqual(['play', 'pause'])
    fire('onHide')
    fire('onShow')
    vi.advanceTimersByTime(60_000)
    // The member's pause outlasts the page's return: no third player is made.
    expect(players).toHaveLength(2)
    close()
    expect(vi.getTimerCount()).toBe(0)
  })

  it('ends with a page that is replaced, though the browser keeps its components', () => {
    const { fire } = openMusic()
    vi.advanceTimersByTime(300)
    // Without close, so the hook alone has to release the player.
    fire('onUnload')
    expect(players[0]!.asked).toEqual(['play', 'release'])
  })
})

it('a run that starts during another one keeps what is in the air and ends by its own length', () => {
  const { page: rain } = openPage(() => useShower(1000, () => [{ seconds: 5 }]))
  rain.run(8000)
  // One thing a second for 8 s, each in the air for 5.
  expect(rain.flying.value.map(({ delay }) => delay)).toEqual([0, 1, 2, 3, 4, 5, 6, 7])
  vi.advanceTimersByTime(6500)
  rain.run(8000)
  // At 6.5 s the things from 0 and 1 have landed, and the one due at 7 never started and is
  // dropped. Those from 2 to 6 keep their delays, and the new run follows them.
  expect(rain.flying.value.map(({ delay }) => delay)).toEqual([2, 3, 4, 5, 6, 0, 1, 2, 3, 4, 5, 6, 7])
  // The second run's last thing starts at 7 s and flies for 5, so the air is empty 12 s after that
  // run began.
  vi.advanceTimersByTime(11_999)
  expect(rain.flying.value).not.toEqual([])
  vi.advanceTimersByTime(1)
  expect(rain.flying.value).toEqual([])
  rain.run(8000)
  vi.advanceTimersByTime(1500)
  rain.stop()
  // Stopped at 1.5 s, the things from 0 and 1 fly on and the rest are dropped.
  expect(rain.flying.value).toHaveLength(2)
})
