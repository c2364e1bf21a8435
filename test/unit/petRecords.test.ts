/*
 * Feeds raw server records to the pet addon's mapping functions and compares the results, with no
 * page, store or network in between. The first table runs many readers through one signature,
 * record in and object out, so readers that also need a pet id are wrapped first. The later blocks
 * cover rows of a list, age texts under a fixed clock, the way back from a form to the server's
 * words, and chat replies, where an unusable answer has to throw.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { readMemoryCandidate, readReminder, readTrustedMemory } from '@/addon/pet_ai/utils/careRecords'
import {
  formatPetAgeText,
  mapChatReply,
  mapConversation,
  mapPetRecord,
  mapStoredMessage,
  mapTimelineEvent,
  petAiDisclaimer,
  toPetPayload,
} from '@/addon/pet_ai/utils/records'
import { readRows, type ServerRecord } from '@/addon/pet_ai/utils/serverRecord'

/**
 * The id 7 comes from here and from no record, so a petId of 7 in a result proves that the
 * argument was used.
 */
const timelineEvent = (record: unknown) => mapTimelineEvent(record, 7)
const ofPet = (read: (record: ServerRecord, petId: number) => object) => (record: unknown) => read(record as ServerRecord, 7)

describe('a server record', () => {
  // Each row pins a fallback. 'Dog' becomes 'cat' because species must match in case, while 'MALE'
  // is lowered to 'male'. A missing disclaimer gets the standard one, but an empty one stays
  // empty. A reminder that is 'SENT' reads as PENDING unless completed is set.
  it.each([
    ['pet, nothing told', mapPetRecord, {}, {
      id: 0, name: '', species: 'cat', breedId: null, breedStatus: 'KNOWN', birthDate: null, ageEstimateValue: null,
      ageSource: 'birth_date', ageText: '年龄未知', gender: 'unknown', neuteredStatus: 'unknown', avatarUrl: '', weightKg: 0, isDefault: false,
    }],
    ['pet, empty values', mapPetRecord, { breed_id: 0, breed_status: '', birth_date: '', age_estimate_value: 0, avatar_url: '', weight_kg: null }, {
      breedId: 0, breedStatus: 'KNOWN', birthDate: null, ageEstimateValue: null, avatarUrl: '', weightKg: 0,
    }],
    ['pet, in capitals', mapPetRecord, { id: '12', species: 'Dog', gender: 'MALE', neutered_status: 'YES', weight_kg: '5.20', is_default: 1 }, {
      id: 12, species: 'cat', gender: 'male', neuteredStatus: 'neutered', weightKg: 5.2, isDefault: true,
    }],
    ['pet, other words', mapPetRecord, { species: 'dog', gender: 'f', neutered_status: 'no' }, { species: 'dog', gender: 'unknown', neuteredStatus: 'intact' }],
    ['conversation', mapConversation, { id: 3, title: '', update_time: '2025-03-08', message_count: '4' }, {
      id: '3', petId: 0, title: undefined, lastActiveAt: '2025-03-08', messageCount: 4,
    }],
    ['message of the member', mapStoredMessage, { id: 9, role: 'human', content: '吐了', state: 'done', safety_level: 'HIGH' }, {
      id: '9', role: 'user', state: 'complete', safetyLevel: 'NORMAL', needsOfflineVet: false, disclaimer: petAiDisclaimer, sources: [],
    }],
    ['message with sources', mapStoredMessage, { role: 'assistant', state: 'interrupted', disclaimer: '', sources: ['网址', null, { title: '' }, { title: '护理', url: '' }] }, {
      role: 'assistant', state: 'interrupted', disclaimer: '', sources: [{ title: '护理' }],
    }],
    ['event', timelineEvent, { description: '软便', create_time: '2025-03-08' }, {
      petId: 7, eventType: 'CUSTOM', title: '软便', description: '软便', eventDate: '2025-03-08', status: 'CLOSED', sourceType: 'USER',
    }],
    ['memory to confirm', ofPet(readMemoryCandidate), { id: '3', candidate_type: '', type: 'PREFERENCE', summary: '爱吃鸡肉' }, {
      id: 3, pet_id: 7, candidate_type: 'PREFERENCE', content: '爱吃鸡肉', risk_level: 'LOW', create_time: '',
    }],
    ['memory', ofPet(readTrustedMemory), { fact: '已绝育', create_time: 1700000000 }, {
      pet_id: 7, memory_type: 'FACT', content: '已绝育', source_type: 'USER_CONFIRMED', confirmed_at: '1700000000',
    }],
    ['reminder', ofPet(readReminder), { subject: '驱虫', remind_at: '2027-01-02', status: 'SENT' }, {
      pet_id: 7, reminder_type: 'CUSTOM', title: '驱虫', scheduled_at: '2027-01-02', status: 'PENDING',
    }],
    ['reminder, done', ofPet(readReminder), { status: 'SENT', completed: 1 }, { status: 'COMPLETED' }],
  ])('%s', (_name, read: (record: unknown) => object, record, expected) => {
    // Fields that a row doesn't name are ignored, but an array must have the same length, so the
    // three unusable sources really are dropped.
    expect(read(record)).toMatchObject(expected)
  })

  it('lists are read row by row, and anything else fails', () => {
    const names = (data: unknown) => readRows(data, ({ name }) => name)
    expect(names([{ name: '豆豆' }])).toEqual(['豆豆'])
    // Null counts as an empty list. An object, a string or a null row throws instead, so a broken
    // answer can't pass for a pet without records.
    expect(names(null)).toEqual([])
    for (const data of [{}, '', [null]]) expect(() => names(data)).toThrow(TypeError)
  })
})

describe('the age of a pet', () => {
  // Months count from zero, so this is 14 May 2025. Without a fixed day the expected ages would
  // change as time passes.
  beforeEach(() => { vi.useFakeTimers({ now: new Date(2025, 4, 14, 9) }) })
  afterEach(() => { vi.useRealTimers() })

  // A ready text wins over the birth date, and an estimate of 0 gives way to it. A pet born on
  // 2022-05-14 is 3 today, one born a day later still 2. A birth date in the future gives 0
  // months, and 1970-01-01 counts as unknown.
  it.each([
    [{ age_text: '三岁半', birth_date: '2020-01-01' }, '三岁半'],
    [{ age_estimate_value: 2, age_estimate_unit: 'year' }, '2岁左右'],
    [{ age_estimate_value: '2', age_estimate_unit: 'month' }, '2个月左右'],
    [{ age_estimate_value: 0, birth_date: '2022-05-15' }, '2岁'],
    [{ birth_date: '2022-05-14' }, '3岁'],
    [{ birth_date: '2024-05-15' }, '11个月'],
    [{ birth_date: '2026-01-01' }, '0个月'],
    [{ birth_date: '1970-01-01' }, '年龄未知'],
    [{ birth_date: '去年' }, '年龄未知'],
  ])('%j: %s', (record, age) => {
    expect(formatPetAgeText(record)).toBe(age)
  })
})

it('a pet is written in the server\'s words, without what was not set', () => {
  // Undefined means not set and has no key in the payload, while null and the empty string are
  // values and go along. 'intact' becomes 'NO', the reverse of the reading above.
  expect(toPetPayload({ name: '豆豆', breedId: null, breedStatus: undefined, birthDate: '', gender: 'female', neuteredStatus: 'intact', weightKg: 5.2 }))
    .toEqual({ name: '豆豆', breed_id: null, birth_date: '', gender: 'FEMALE', neutered_status: 'NO', weight_kg: 5.2 })
})

describe('the reply to a question', () => {
  // Without a flag the words of the reply decide: advice to see a vet makes it URGENT, advice to
  // drink water leaves it NORMAL. An explicit false overrules the words, and an explicit safety
  // level is kept even when a vet is needed.
  it.each([
    [{ reply: '请看兽医' }, { needsOfflineVet: true, safetyLevel: 'URGENT', state: 'complete', disclaimer: petAiDisclaimer }],
    [{ reply: '请看兽医', needs_offline_vet: false, scene: 'HEALTH_OBSERVATION' }, { needsOfflineVet: false, safetyLevel: 'NOTICE' }],
    [{ reply: '多喝水', needs_offline_vet: true, safety_level: 'NOTICE' }, { needsOfflineVet: true, safetyLevel: 'NOTICE' }],
    [{ reply: '多喝水', message_id: 5 }, { id: '5', safetyLevel: 'NORMAL' }],
    [{ reply: '', error: true }, { state: 'failed', content: '' }],
  ])('%j', (data, message) => {
    expect(mapChatReply(data)).toMatchObject({ role: 'assistant', ...message })
  })

  // The error flag excuses an empty string, as in the last row above, but not a reply that is a
  // number.
  it.each([null, {}, { reply: ' \n' }, { reply: 3, error: true }])('%j is none', (data) => {
    expect(() => mapChatReply(data)).toThrow('AI_CHAT_RESPONSE_INVALID')
  })
})
