import { computed } from 'vue'
import { type PageRecord, usePageRecord } from '@/hooks/usePageRecord'
import type { ApiResponse } from '@/utils/request'
import { type AreaAgentInfo, tqAreaAgentApi } from '../api'

/** Who the member is to the areas. An empty answer changes nothing. */
export function useAreaAgent() {
  const info: PageRecord<AreaAgentInfo> = usePageRecord(async () => {
    const { data } = await tqAreaAgentApi.getAgentInfo()
    return data && Object.keys(data).length ? data : info.value ?? {}
  })
  const isAgent = computed(() => !!info.value?.is_agent)

  /** Something that only agents have; for others nothing is asked. */
  const useAgentRecord = <Value extends object>(read: () => Promise<ApiResponse<Value | null>>) =>
    usePageRecord<Value>(async () => (isAgent.value ? (await read()).data : null), { filter: isAgent })

  return { info, isAgent, useAgentRecord }
}
