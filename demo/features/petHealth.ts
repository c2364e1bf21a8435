/*
 * Keeps a health archive for each pet that has been assessed, and one list of medical records for
 * all pets. Requests pass through `findPet` before they read or change anything of a pet, so
 * another member's pet ends in its failure.
 */
import { archiveSeed, judgeBody, medicalRecordSeed, newArchive } from '../data/petHealth'
import { body, fail, moment, ok, query, worldState, type Api } from '../kit'
import { findPet } from './pets'

const archives = worldState(archiveSeed)
const medicalRecords = worldState(medicalRecordSeed)
/** Ids aren't used again after a record is gone. */
const lastId = worldState(() => ({ value: 4 }))

export default function petHealth(api: Api) {
  api.get('pet/health/archive', (call) => {
    const { id } = findPet(call, query(call).pet_id)
    // A pet without an archive gets an empty one that isn't stored. The empty `medical_records`
    // comes last and so wins over one in the archive.
    return ok({ pet_id: id, availability: 'ready', ...(archives(call)[id] ?? newArchive()), medical_records: [] })
  })

  api.post('pet/health/body-condition', async (call) => {
    const { pet_id, score } = await body<{ pet_id: number, score: number }>(call)
    const { id } = findPet(call, pet_id)
    // Written as a negation so that a missing score is refused too: comparisons with `undefined`
    // are false.
    if (!(score >= 1 && score <= 9)) return fail('请选择 1 到 9 的评分')
    const { updated_at: assessed_at, ...judged } = judgeBody(score)
    const archive = archives(call)[id] ?? newArchive()
    // Replaces only the body condition; the archive's other fields are carried over.
    Object.assign(archives(call), { [id]: { ...archive, body_condition: { state: 'ready', scale: 9, ...judged, updated_at: assessed_at } } })
    return ok({ ...judged, assessed_at })
  })

  api.get('pet/health/medical-records', (call) => {
    const { id } = findPet(call, query(call).pet_id)
    return ok(medicalRecords(call).filter(({ pet_id }) => pet_id === id))
  })

  api.post('pet/health/medical-records', async (call) => {
    const { pet_id, image_paths } = await body<{ pet_id: number, image_paths: string[] }>(call)
    const { id: pet } = findPet(call, pet_id)
    if (!image_paths?.length) return fail('请选择病历图片')
    // Counts up before use, so the first new record is m5.
    const record = { id: `m${++lastId(call).value}`, pet_id: pet, title: '宠物病历', image_paths, state: 'ready', recorded_at: moment().slice(0, 16), progress: 100, error_text: '' }
    medicalRecords(call).unshift(record)
    return ok(record)
  })

  api.delete('pet/health/medical-records/:id', (call) => {
    const all = medicalRecords(call)
    const record = all.find(({ id }) => id === call.req.param('id'))
    if (!record) return fail('这份病历已经删除')
    // Must come before the removal, since the record was looked up by id alone.
    findPet(call, record.pet_id)
    all.splice(all.indexOf(record), 1)
    return ok()
  })
}
