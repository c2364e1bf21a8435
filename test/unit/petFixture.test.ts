import { beforeEach, expect, it } from 'vitest'
import { createPetAiDataSource } from '@/addon/pet_ai/api'
import { PetAiFixtureSource } from '@/addon/pet_ai/fixture/source'

let source: PetAiFixtureSource
beforeEach(() => { source = createPetAiDataSource('', false) as PetAiFixtureSource })

it('made-up pets are added, changed and deleted, and each start begins afresh', async () => {
  const added = await source.addPet({ name: '年糕', gender: 'female' })
  expect(added).toMatchObject({ id: 3, name: '年糕', gender: 'female', ageText: '年龄未知', isDefault: false, breedStatus: 'KNOWN' })
  await source.updatePet(3, { weightKg: 4 })
  await source.setDefaultPet(2)
  await source.deletePet(1)
  expect((await source.listPets()).map(({ id, weightKg, isDefault }) => [id, weightKg, isDefault])).toEqual([[3, 4, false], [2, 18.4, true]])
  expect(await new PetAiFixtureSource().listPets()).toHaveLength(2)
  await expect(source.getHealthArchive(1)).rejects.toThrow('Fixture pet not found')
})

it('a made-up chat recognises an emergency and keeps the conversation', async () => {
  const id = await source.createChatConversation(1)
  expect(await source.sendChatMessage(id, '豆豆今天不爱动')).toMatchObject({ role: 'assistant', safetyLevel: 'NORMAL' })
  expect(await source.sendChatMessage(id, '它开始抽搐')).toMatchObject({ safetyLevel: 'URGENT', needsOfflineVet: true })
  expect(await source.listChatConversations(1)).toMatchObject([{ id, title: '豆豆今天不爱动', messageCount: 4 }])
  expect(await source.listChatConversations(2)).toEqual([])
  expect((await source.getChatMessages(id)).items.map(({ role }) => role)).toEqual(['user', 'assistant', 'user', 'assistant'])
})

it('made-up analyses end at once with a report, a sound with a result', async () => {
  const step = (operation: string, task_id?: string) => source.createCapabilityTask(1, 'sound_emotion', [], { operation, task_id })
  const sound = await step('start')
  expect(sound.status).toBe('PROCESSING')
  await expect(source.createCapabilityTask(2, 'sound_emotion', [], { operation: 'analysis', task_id: sound.id })).rejects.toThrow('Fixture voice root not found')
  expect(await step('analysis', sound.id)).toMatchObject({ id: sound.id, status: 'SUCCEEDED', data: { structured_result: { emotion: '平稳' } } })
  expect(await source.getCapabilityReport(sound.id)).toBeNull()

  const { id } = await source.createCapabilityTask(1, 'vomit', [], { operation: 'report' })
  expect((await source.getCapabilityReport(id))?.findings).toHaveLength(4)
  expect((await source.listCapabilityReports(1)).map(report => report.task_id)).toEqual([id])
})

it('what the member says about a pet stands in its records', async () => {
  await source.confirmMemoryCandidate(1)
  expect(await source.getMemoryCandidates(1)).toEqual([])
  expect((await source.getTrustedMemories(1)).map(({ id, content }) => [id, content])[0]).toEqual([101, '豆豆可能喜欢鸡肉冻干'])
  await source.saveBodyConditionAssessment(2, 7)
  expect((await source.getHealthArchive(2)).body_condition).toMatchObject({ state: 'ready', score: 7, range_label: '偏胖' })
  await expect(source.saveBodyConditionAssessment(1, 5.5)).rejects.toThrow('BCS score must be between 1 and 9')
  await source.saveMedicalRecordDraft(1, ['blob:x'])
  expect((await source.listMedicalRecords(1)).map(({ image_paths: paths }) => paths)).toEqual([['blob:x'], ['fixture://medical-checkup.jpg']])
})
