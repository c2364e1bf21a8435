/*
 * Supplies the records kept about a pet: its timeline, facts waiting to be confirmed, facts
 * remembered, and reminders. Times are set relative to today, so the records don't age. A clock
 * time is read as UTC+8 whatever the zone of the machine, and becomes unix seconds. A timeline's
 * `event_date` may instead be a written day, with or without a time, so readers must accept both a
 * number and a string.
 */
import { moment } from '../kit'

/** The server writes times as unix seconds. */
const at = (days: number, time: string) => Date.parse(`${moment(days).slice(0, 10)}T${time}:00+08:00`) / 1000

/** Newest first. What members enter themselves has a written day. */
export const timelineSeed = () => [
  { id: 12, pet_id: 1, event_type: 'SYMPTOM_OBSERVATION', title: '软便观察中', description: '换粮第三天，今天两次软便，精神和食欲正常。', event_date: at(-1, '19:40'), status: 'OBSERVING', source_type: 'USER_CONFIRMED' },
  { id: 11, pet_id: 1, event_type: 'WEIGHT_RECORD', title: '体重 11.6kg', description: '比上月轻了 0.2kg', event_date: moment(-2).slice(0, 10), status: 'CLOSED', source_type: 'USER' },
  { id: 14, pet_id: 1, event_type: 'VACCINATION', title: '八联疫苗加强', description: '在暖爪动物医院接种，当天有点没精神，第二天恢复。', event_date: `${moment(-40).slice(0, 10)} 10:30`, status: 'CLOSED', source_type: 'USER' },
  { id: 13, pet_id: 2, event_type: 'DEWORMING', title: '体内驱虫', description: '已喂药，没有不适', event_date: at(-12, '20:05'), status: 'CLOSED', source_type: 'USER' },
]

/**
 * Not yet a memory: it has a `create_time` and a risk level where those in `memorySeed` have
 * `confirmed_at`.
 */
export const candidateSeed = () => [
  { id: 21, pet_id: 1, candidate_type: 'PREFERENCE', content: '豆豆好像更喜欢鸡肉味的冻干', risk_level: 'LOW', create_time: at(-1, '21:16') },
]

export const memorySeed = () => [
  { id: 31, pet_id: 1, memory_type: 'FACT', content: '豆豆已绝育，对牛肉过敏', source_type: 'USER', confirmed_at: at(-90, '09:12') },
  { id: 32, pet_id: 1, memory_type: 'RELATIONSHIP_OR_ROUTINE', content: '每天早晚各散步一次，每次约半小时', source_type: 'USER_CONFIRMED', confirmed_at: at(-21, '18:30') },
]

/**
 * The two pending ones lie ahead and the completed one behind. `at(1, '20:00')` is tomorrow at
 * eight in the evening, and the completed vaccination falls on the same day as the one in the
 * timeline.
 */
export const reminderSeed = () => [
  { id: 41, pet_id: 1, reminder_type: 'FOLLOW_UP', title: '看看软便有没有好转', scheduled_at: at(1, '20:00'), status: 'PENDING' },
  { id: 42, pet_id: 1, reminder_type: 'DEWORMING', title: '下次体内驱虫', scheduled_at: at(18, '10:00'), status: 'PENDING' },
  { id: 43, pet_id: 1, reminder_type: 'VACCINATION', title: '八联疫苗加强', scheduled_at: at(-40, '10:00'), status: 'COMPLETED' },
]
