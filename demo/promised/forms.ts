/*
 * Lists the fields answered for a form, its submitted record and the fields a member filled in.
 */
import type { PromisedTable } from '../plain'

export default {
  'diy/form': 'status error { title type desc } value share',
  'GET diy/form/record': 'recordsFieldList { field_key field_value }',
  'diy/form/member_record': 'formField { field_key field_type field_name field_value field_required field_unique privacy_protection }',
} satisfies PromisedTable
