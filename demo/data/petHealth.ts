/*
 * Supplies what is known about a pet's health: an archive of life stage, body condition, nutrition
 * and care advice, and a list of medical papers. One builder gives a filled archive and another an
 * empty one with the same four parts. Each part but the life stage carries a `state`, or a list of
 * groups that do, and this tells whether there is content to read. Everything is built on call, so
 * times count from that moment and callers get objects of their own.
 */
import { moment, picture } from '../kit'

/**
 * Unix time in whole seconds, not the milliseconds of `Date.now()`. Negative days lie in the past:
 * -20 takes off 20 × 86,400 = 1,728,000.
 */
const seconds = (days: number) => Math.floor(Date.now() / 1000 + days * 86_400)

/**
 * While `state` is `pending`, the numbers are null and the texts empty, as `newArchive` sets them.
 */
export interface BodyCondition { state: string, score: number | null, scale: number | null, range_label: string, conclusion: string, updated_at: number | null }

/** What the owner's judgement from 1 to 9 means. */
export function judgeBody(score: number): Omit<BodyCondition, 'state' | 'scale'> {
  // Below 4 is thin, 4 and 5 are ideal, and 6 upwards is heavy. The range isn't checked here, so a
  // 0 would also count as thin; callers keep to 1 to 9.
  const [range_label, conclusion] = score < 4
    ? ['偏瘦', '肋骨容易看到，可以适当加餐，并留意食欲。']
    : score < 6 ? ['理想', '肋骨能摸到，腰身明显，请保持现在的喂养和运动。'] : ['偏胖', '肋骨不容易摸到，建议减少零食，每天多走一段。']
  // Stamped with the present moment. `state` and `scale` are left for the caller to add.
  return { score, range_label, conclusion, updated_at: seconds(0) }
}

/** What the server has found out about a pet so far. One that isn't named here is new to it. */
export const archiveSeed = (): Record<number, ReturnType<typeof fullArchive>> => ({ 1: fullArchive() })

/**
 * `updated_at` must follow the spread of `judgeBody(5)`, or the judgement would look made just now
 * instead of 20 days ago. The care groups cover three states: `ready` with items, `failed` with an
 * `error_text`, and `pending` with neither. `archiveSeed` above may name this constant because it
 * reads it when called, after the module has loaded.
 */
const fullArchive = () => ({
  life_stage: { stage: 'adult', label: '成年期', detail: '3岁的柯基正当壮年：每年体检一次，看好体重和腰椎。', source: 'data_source' },
  body_condition: { state: 'ready', scale: 9, source: 'owner_self_assessment', ...judgeBody(5), updated_at: seconds(-20) } as BodyCondition,
  nutrition: {
    state: 'ready',
    metrics: [
      { key: 'energy', label: '每日热量', value: 680, unit: 'kcal' },
      { key: 'food', label: '主粮', value: 175, unit: 'g' },
      { key: 'water', label: '饮水', value: 600, unit: 'ml' },
      { key: 'meals', label: '餐数', value: 2, unit: '餐' },
    ],
    supplements: ['鱼油'],
    recommendations: ['换粮期间新旧粮按七天慢慢过渡。', '对牛肉过敏，零食先看配料表。'],
    source: '宠物营养模型',
    updated_at: seconds(-3),
  },
  care_advice: [
    { group: 'health', state: 'ready', items: ['软便没有好转前，先不加新的零食。', '体内驱虫三个月一次，下一次在这个月。', '腿短腰长，少让它跳沙发和上下楼梯。'] },
    { group: 'behavior', state: 'ready', items: ['出门前先等它坐好，再系牵引绳。'] },
    { group: 'training', state: 'failed', items: [] as string[], error_text: '训练记录暂时读不到，请稍后再试。' },
    { group: 'nutrition', state: 'pending', items: [] as string[] },
  ],
})

/**
 * `nutrition` has nothing but its state here, so `metrics` and the other lists can be read only
 * after checking for `ready`. The care groups are the same four as in the filled archive, each
 * with an empty list rather than none.
 */
export const newArchive = () => ({
  life_stage: { stage: 'unknown', label: '待判断', detail: '完成健康测评后，这里会告诉你它正处在哪个阶段。', source: 'data_source' },
  body_condition: { state: 'pending', score: null, scale: null, range_label: '', conclusion: '', updated_at: null } as BodyCondition,
  nutrition: { state: 'pending' },
  care_advice: ['health', 'behavior', 'training', 'nutrition'].map(group => ({ group, state: 'pending', items: [] as string[] })),
})

/** Newest first. */
export const medicalRecordSeed = () => [
  { id: 'm4', pet_id: 1, title: '软便复查', image_paths: [picture('papers/blood-test.svg')], state: 'uploading', recorded_at: moment(-1).slice(0, 16), progress: 45, error_text: '' },
  { id: 'm3', pet_id: 1, title: '年度体检：血常规、生化与胸腹部X光', image_paths: [picture('papers/blood-test.svg'), picture('papers/x-ray.svg'), picture('papers/prescription.svg')], state: 'ready', recorded_at: moment(-60).slice(0, 16), progress: 100, error_text: '' },
  { id: 'm2', pet_id: 1, title: '后腿拍片', image_paths: [picture('papers/x-ray.svg')], state: 'failed', recorded_at: moment(-200).slice(0, 16), progress: 30, error_text: '网络中断，还有图片没有传完。' },
  { id: 'm1', pet_id: 1, title: '绝育手术处方', image_paths: [picture('papers/prescription.svg')], state: 'ready', recorded_at: '', progress: 100, error_text: '' },
]
