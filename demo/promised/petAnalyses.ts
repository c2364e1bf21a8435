/*
 * Maps pet analysis request paths to the fields of a task and of its report.
 */
import type { PromisedTable } from '../plain'

/**
 * Asking for a task by id answers exactly this, while the capability entry appends underway, so
 * one string covers an accepted and a refused start.
 */
const task = `
  id capability pet_id status stage code terminal_failure request_key vendor_session_id vendor_record_id progress_text created_at
  operation_retry { kind operation operation_key }
  data {
    session_id medical_record_id record_id report_id vendor_record_id is_pet_exist analysis_result structured_result
    all_questions { id question options }
  }`
/** What a refused start tells of the one that is under way. */
const underway = 'request_accepted operation task_id run_id task_status task_stage'
/**
 * The single report and the list name the same fields, with no data wrapper around the list.
 */
const report = `
  id task_id capability pet_id title summary findings { label value } suggestions needs_offline_vet disclaimer
  sources { title url } created_at verdict guidance { title body }`

export default {
  'pet/ai/capabilities': 'provider_capability provider_status available',
  'pet/ai/consent/*': 'agreement_key agreement_version granted scopes',
  'pet/ai/capability/*': `${task} ${underway}`,
  'pet/ai/capability/task/*': task,
  'pet/ai/capability/report/*': report,
  'pet/ai/capability/reports': report,
} satisfies PromisedTable
