/*
 * Holds the form by which a member applies for an area at a chosen level. `chooseLevel` and
 * `takeArea` fill the entries; the level then decides the depth of the area and which terms are
 * read. `qualify` weighs those terms against the member's record, and `check` waits for both
 * before it judges.
 */
import { computed } from 'vue'
import { areaLevels, type AreaSelection } from '@/hooks/useAreaSelect'
import { usePageForm } from '@/hooks/usePageForm'
import { type PageRecord, usePageRecord } from '@/hooks/usePageRecord'
import { returnTo } from '@/routing/navigation'
import { showText, showToast } from '@/utils/toast'
import { AREA_AGENT, type AreaAgentApplyPayload, type AreaAgentLevel, type AreaLevelTerms, tqAreaAgentApi } from '../api'
import { qualify } from '../components/qualification'
import { useAreaAgent } from '../components/useAreaAgent'

const noArea = { province_id: '', city_id: '', district_id: '', apply_area: '' }
const noEntries: AreaAgentApplyPayload = { level_id: '', level_area: '', checked: false, ...noArea }

/** How deep the area of a level goes; nothing for a level that has none. */
const depthOf = ({ level_area }: Pick<AreaAgentLevel, 'level_area'>) => areaLevels[Math.min(Number(level_area), areaLevels.length) - 1]

/** A member applies to become the agent of an area: of which level, whether they may, and which area. */
export function useApplication() {
  const { info } = useAreaAgent()

  const form = usePageForm({
    name: 'area-agent',
    entries: noEntries,
    async read() {
      const [levels, config] = await Promise.all([tqAreaAgentApi.getAgentLevelList(), tqAreaAgentApi.getAreaConfig()])
      return { levels: levels.data ?? [], ...config.data?.area_config }
    },
    async check({ level_id, province_id, checked }, { is_agreement }) {
      await Promise.all([terms.value ?? terms.load(), info.value ?? info.load()])
      // During the wait another level may have been chosen, and `verdict` would then speak of that
      // one.
      if (terms.failed || info.failed || level_id !== entries.level_id) return ''
      if (!verdict.value.satisfied) return '您未满足升级条件'
      if (!province_id) return '请选择代理地区'
      if (is_agreement && !checked) return '请阅读并同意代理协议'
    },
    // The area kind in the level's terms goes before the one copied from the list.
    send: application => tqAreaAgentApi.applyAreaAgent({ ...application, level_area: terms.value?.level_area ?? application.level_area }),
    sent: () => showText('提交成功请等待审核', { title: '申请结果', closed: () => returnTo({ url: AREA_AGENT }) }),
  })
  const { entries } = form
  // A blank or 0 `level_area` gives index -1, hence undefined, and then no terms are fetched.
  const depth = computed(() => depthOf(entries))

  const terms: PageRecord<AreaLevelTerms> = usePageRecord(
    async () => (depth.value && entries.level_id ? (await tqAreaAgentApi.getAgentLevel(entries.level_id)).data : null),
    { filter: () => entries.level_id },
  )
  // With 450 ordered of 1000 asked it holds 45 percent; if `up_type` is 0, having ordered all the
  // goods asked for still satisfies.
  const verdict = computed(() => qualify(terms.value, info.value))

  function chooseLevel({ level_id, level_area = 0 }: AreaAgentLevel) {
    if (!depthOf({ level_area })) showToast('该级别未配置代理区域，请联系管理员')
    // An area picked for the old level may not fit the new depth, so it is cleared; choosing the
    // same level again keeps it.
    if (level_id !== entries.level_id) Object.assign(entries, { level_id, level_area, ...noArea })
  }

  function takeArea({ province, city, district }: AreaSelection) {
    const parts = [province, city, district]
    const [province_id, city_id, district_id] = parts.map(part => part?.id ?? '')
    // Missing parts add no name, so province and city alone give "浙江省-杭州市" without a trailing
    // hyphen.
    Object.assign(entries, { province_id, city_id, district_id, apply_area: parts.flatMap(part => part?.name ?? []).join('-') })
  }

  return { form, depth, verdict, chooseLevel, takeArea }
}
