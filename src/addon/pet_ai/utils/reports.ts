import { formatTimestamp, parseDateText } from '@/utils/time'
import type { CapabilityReport, PetAiDataSource } from '../api'
import { mapCapabilityReport, type CapabilityTask } from './capabilityRecords'

/** What a sound has told; it has no report of its own. */
function soundReport({ id, capability, pet_id, created_at, data = {} }: CapabilityTask): CapabilityReport {
  const { analysis_result: summary, structured_result } = data
  const { emotion, sound_type } = (structured_result ?? {}) as { emotion?: unknown; sound_type?: unknown }
  const findings = [{ label: '情绪', value: emotion }, { label: '叫声类型', value: sound_type }].filter(({ value }) => value)
  return mapCapabilityReport({ task_id: id, capability, pet_id, created_at, title: '叫声识别结果', summary, findings })
}

/** Whether it tells anything. A bare answer would read as if nothing were wrong. */
export const isReport = (report: CapabilityReport | null): report is CapabilityReport =>
  !!report && !!(report.summary.trim() || report.findings.length || report.suggestions.length || report.guidance?.body.trim())

/** What an analysis has found; null while it has found nothing yet. */
export async function readReport(source: PetAiDataSource, taskId: string): Promise<CapabilityReport | null> {
  const report = await source.getCapabilityReport(taskId)
  if (isReport(report)) return report
  const task = await source.getCapabilityTask(taskId)
  if (task?.capability !== 'sound_emotion' || task.status !== 'SUCCEEDED') return null
  const heard = soundReport(task)
  return isReport(heard) ? heard : null
}

/** When it was made, to the minute. */
export const reportTime = (text: string) => formatTimestamp(parseDateText(text) ?? text).slice(0, 16)
