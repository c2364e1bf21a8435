/*
 * Decides what a report says and in which order, without saying how it looks. `reportParts` lists
 * each part behind a condition and then drops those that don't apply, so a missing summary or
 * empty findings leave no bare title. The disclaimer moves to the top as a notice when the report
 * calls for attention, and stands at the end otherwise.
 */
import type { CapabilityReport } from '../../api'
import { analysisOf } from '../../utils/analyses'
import { normalizeMarkdownText } from '../../utils/markdown'
import { petAiDisclaimer } from '../../utils/records'
import { reportTime } from '../../utils/reports'

/**
 * `drawReport` switches on `type` without a default: a type it has no case for would draw nothing
 * and still leave a gap of 16.
 */
export type ReportPart =
  | { type: 'notice'; needsOfflineVet: boolean; text: string }
  | { type: 'head'; title: string; about: string }
  | { type: 'verdict'; verdict: NonNullable<CapabilityReport['verdict']>; text: string }
  /** `text` is markdown. */
  | { type: 'text'; title?: string; text: string }
  | { type: 'findings'; title: string; findings: CapabilityReport['findings'] }
  | { type: 'small'; title?: string; lines: string[] }

const verdicts = { healthy: '未见明显异常', warning: '需要留意', abnormal: '发现异常' }

/** The parts of a report in the order in which they are read, on the page and on its poster. */
export function reportParts(report: CapabilityReport, petName = ''): ReportPart[] {
  const { title, capability, created_at, needs_offline_vet: needsOfflineVet, verdict, summary, findings, guidance, suggestions, sources, disclaimer } = report
  const isNoticed = needsOfflineVet || verdict === 'warning' || verdict === 'abnormal'
  // Above everything, the notice has said it already.
  const last = isNoticed ? petAiDisclaimer : disclaimer
  // The array's order is the reading order. A noticed report ends with the general disclaimer,
  // unless its own is the same text and already stands in the notice. Line breaks inside a
  // suggestion become spaces, so that it stays one list item.
  const parts: (ReportPart | false | undefined)[] = [
    isNoticed && { type: 'notice', needsOfflineVet, text: disclaimer },
    { type: 'head', title, about: [petName, analysisOf(capability).title, reportTime(created_at)].filter(Boolean).join(' · ') },
    // "Nothing unusual" must not stand beside the way to the vet.
    verdict && !(needsOfflineVet && verdict === 'healthy') && { type: 'verdict', verdict, text: verdicts[verdict] },
    !!summary && { type: 'text', text: normalizeMarkdownText(summary) },
    !!findings.length && { type: 'findings', title: '观察到的', findings },
    !!guidance?.body && { type: 'text', title: guidance.title || '护理指导', text: normalizeMarkdownText(guidance.body) },
    !!suggestions.length && { type: 'text', title: '建议', text: suggestions.map(text => `- ${text.replace(/\s+/g, ' ')}`).join('\n') },
    !!sources.length && { type: 'small', title: '参考来源', lines: sources.map(source => source.title) },
    !(isNoticed && disclaimer === last) && { type: 'small', lines: [last] },
  ]
  return parts.filter(part => !!part)
}
