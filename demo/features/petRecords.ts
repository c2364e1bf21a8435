/*
 * Serves a pet's timeline, memories and reminders from separate lists. A memory starts as a
 * candidate: confirming it moves it to the trusted memories, rejecting it drops it. Lists are
 * filtered by the pet asked for, while changes go through `find`, which checks the owner.
 */
import { candidateSeed, memorySeed, reminderSeed, timelineSeed } from '../data/petRecords'
import { body, fail, ok, query, worldState, type Api, type Call } from '../kit'
import { findPet } from './pets'

const timeline = worldState(timelineSeed)
const candidates = worldState(candidateSeed)
const memories = worldState(memorySeed)
const reminders = worldState(reminderSeed)

const now = () => Math.floor(Date.now() / 1000)

/** What stands under the pet that is asked for. */
function ofPet<Row extends { pet_id: number }>(rows: (call: Call) => Row[]) {
  // The rows are fetched inside the handler, so each request sees the current list.
  return (call: Call) => {
    const { id } = findPet(call, query(call).pet_id)
    return ok(rows(call).filter(row => row.pet_id === id))
  }
}

/** The row that the address names, of one of the member's pets. */
function find<Row extends { id: number, pet_id: number }>(call: Call, rows: Row[]): Row {
  const row = rows.find(({ id }) => id === Number(call.req.param('id')))
  if (!row) throw fail('这条记录已经处理过了')
  findPet(call, row.pet_id)
  return row
}

function take<Row extends { id: number, pet_id: number }>(call: Call, rows: Row[]): Row {
  // `find` throws for a missing or foreign row, so nothing is removed then.
  const row = find(call, rows)
  rows.splice(rows.indexOf(row), 1)
  return row
}

export default function petRecords(api: Api) {
  api.get('pet/timeline/list', ofPet(timeline))

  api.get('pet/memory/candidate/list', ofPet(candidates))
  api.post('pet/memory/candidate/:id/confirm', async (call) => {
    const { content } = await body(call)
    // Taking the candidate out means that a second confirmation fails instead of adding the memory
    // twice.
    const { pet_id, candidate_type, content: proposed } = take(call, candidates(call))
    // Looks at all members' memories and starts from 30, so an empty list gives 31.
    const id = Math.max(30, ...memories(call).map(memory => memory.id)) + 1
    // Empty content falls back to the proposed wording.
    memories(call).unshift({ id, pet_id, memory_type: candidate_type, content: content || proposed, source_type: 'USER_CONFIRMED', confirmed_at: now() })
    return ok()
  })
  api.post('pet/memory/candidate/:id/reject', (call) => {
    take(call, candidates(call))
    return ok()
  })

  api.get('pet/memory/trusted/list', ofPet(memories))
  api.delete('pet/memory/trusted/:id', (call) => {
    take(call, memories(call))
    return ok()
  })

  api.get('pet/reminder/list', ofPet(reminders))
  api.put('pet/reminder/:id/complete', (call) => {
    find(call, reminders(call)).status = 'COMPLETED'
    return ok()
  })
}
