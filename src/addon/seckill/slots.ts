import { stageAt, type Stage } from '@/kits/activity/stages'
import { translate } from '@/locale'
import { serverNow } from '@/utils/clock'
import { shopDay } from '@/utils/time'

/** A stretch of the day, the same every day. */
export interface SlotReply {
  id: number | string
  name: string
  /** Seconds after midnight. */
  start_time: number | string
  end_time: number | string
  start_time_format: string
  end_time_format: string
  /** 0: over, 1: to come, 2: on. */
  status: number | string
  status_name?: string
}

/** A slot of one day, with its moments in milliseconds of the shop's time. */
export interface Slot extends SlotReply { start: number; end: number }

const HOUR = 3_600_000
const DAY = 24 * HOUR

/** Call it when a slot arrives: what it tells then holds beyond midnight. */
export function readSlot(slot: SlotReply): Slot {
  const [begins, ends] = [Number(slot.start_time) * 1000, Number(slot.end_time) * 1000]
  let start = shopDay() + begins
  // One that has begun may have done so yesterday, one to come may be tomorrow's.
  if (Number(slot.status) !== 1 && start > serverNow() + HOUR) start -= DAY
  if (Number(slot.status) === 1 && start < serverNow() - HOUR) start += DAY
  return { ...slot, start, end: start + ends - begins + (ends > begins ? 0 : DAY) }
}

/** What a slot goes through, beginning with the state that the server gave. */
export function slotStages({ status, start, end }: Slot): Stage[] {
  const stages: Stage[] = [{ state: 'soon', until: start }, { state: 'on', until: end }, { state: 'over' }]
  return stages.slice({ 1: 0, 2: 1 }[Number(status)] ?? 2)
}

/** The slots of a day in their order. */
export const readSlots = (slots: SlotReply[] | null) => (slots ?? []).map(readSlot).sort((a, b) => a.start - b.start)

/** The slot that people see first: the one they asked for, else the latest that is on, else the next one, else the first of the day. */
export function slotToShow(slots: Slot[], asked?: number | string): Slot | undefined {
  const isIn = (state: Stage['state']) => (slot: Slot) => stageAt(slotStages(slot))?.state === state
  return slots.find(({ id }) => String(id) === String(asked ?? '')) ?? slots.filter(isIn('on')).pop() ?? slots.find(isIn('soon')) ?? slots[0]
}

/** What a slot is in: the server's own word, as long as that holds. */
export const slotWord = (slot: Slot, { state }: Stage) =>
  (slotStages(slot)[0]!.state === state && slot.status_name) || translate(state === 'over' ? 'activity.ended' : `seckill.common.activity.${state}`)
