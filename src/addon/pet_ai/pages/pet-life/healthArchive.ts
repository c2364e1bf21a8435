import { getPetAiDataSource, type BodyCondition } from '../../api'
import { usePetRecord, type PetPage } from '../../components/usePetPage'
import { answerOf } from '../../utils/errors'
import { readHealthArchive } from '../../utils/healthRecords'
import { createWrite } from '@/hooks/createWrite'
import { showToast } from '@/utils/toast'

export const archiveUnreadText = '健康档案暂时无法读取，请重新尝试。'

/** What a source without archives knows about any pet. */
const unavailableArchive = () => readHealthArchive({
  availability: 'unavailable',
  unavailable_reason: '健康档案服务暂未接入，请稍后再试。',
  life_stage: { label: '暂无法判断', detail: '生命周期阶段需要由健康档案服务提供。' },
})

interface Assessment {
  petId: number
  score: number
  /** When it was judged before. */
  former?: string
}

/** The health archive of the page's pet, and its owner's judgement of how fat it is. */
export function useHealthArchive(page: PetPage) {
  const source = getPetAiDataSource()
  const archive = usePetRecord(page, async ({ id }) => (await source.getHealthArchive?.(id)) ?? unavailableArchive(), { outdated: archiveUnreadText })

  const { busy: assessing, run } = createWrite<Assessment, BodyCondition>({
    name: ({ petId }) => `body-condition:${petId}`,
    send: ({ petId, score }) => answerOf(source.saveBodyConditionAssessment!(petId, score), '保存失败，请稍后重试'),
    async isDone({ petId, score, former }) {
      const condition = (await source.getHealthArchive?.(petId, { silentFailure: true }))?.body_condition
      return condition && (condition.score === score && condition.updated_at !== former ? condition : false)
    },
    repeats: true,
  })

  /** Whether it was saved. */
  async function assess(score: number): Promise<boolean> {
    const petId = page.pet?.id
    if (!petId || !source.saveBodyConditionAssessment) {
      showToast('主人自评接口暂未接入')
      return false
    }
    const outcome = await run({ petId, score, former: archive.value?.body_condition.updated_at })
    if (outcome.end !== 'done') return false
    if (archive.value && page.pet?.id === petId) archive.put({ ...archive.value, body_condition: outcome.data })
    if (outcome.here) uni.showToast({ title: '体况自评已保存', icon: 'success' })
    return true
  }

  return { archive, assessing, assess }
}

export interface BodyConditionDisplay {
  scoreText: string
  scaleText: string
  label: string
  detail: string
  canShowGauge: boolean
}

/** What is said of a body condition, also of one that nobody has judged yet. */
export function bodyConditionDisplay({ state, score, scale, range_label, conclusion, error_text }: BodyCondition): BodyConditionDisplay {
  if (state === 'ready' && score !== null && scale !== null) {
    return { scoreText: String(score), scaleText: `/${scale}`, label: range_label || '已完成评估', detail: conclusion || '已生成体况评分。', canShowGauge: true }
  }
  const [label, detail] = state === 'failed'
    ? ['读取失败', error_text || '体况评分暂时无法读取，请稍后重试。']
    : state === 'insufficient' ? ['信息不足', '完善宠物档案并完成健康测评后再生成评分。'] : ['待测评', '完成健康测评后生成体况评分。']
  return { scoreText: '--', scaleText: '', label, detail, canShowGauge: false }
}

/** Where the mark stands on the gauge, in percent. At its ends it would fall off. */
export const gaugePlace = ({ score, scale }: BodyCondition) =>
  score === null || scale === null || scale <= 1 ? 50 : Math.min(95, Math.max(5, ((score - 1) / (scale - 1)) * 100))
