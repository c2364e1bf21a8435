/*
 * Lists the fields answered for invitations, their reward rules, messages and records.
 */
import type { PromisedTable } from '../plain'

/**
 * The list adds rules_id in front and countdown behind; the single rule adds its coupon,
 * issuing_rules and rules_remark, and has no rules_id.
 */
const rule = 'rules_name rules_icon nominal_value { nominal } rules_award_type_name max_fetch status'

export default {
  'invitation_direct/invitationInfo': 'invitation_id poster_id remark',
  'invitation_direct/site': 'logo site_name',
  'invitation_direct/invitationRulesList': `data { rules_id ${rule} countdown }`,
  'invitation_direct/rules/init/*': `${rule} coupon { price type_name } issuing_rules rules_remark`,
  'invitation_direct/message': 'headImg content newPos',
  'invitation_direct/getInvitationRecordList': 'data { member_info { headimg mobile username member_no create_time } }',
  'invitation_direct/invitationRulesAwardList': 'data { rules_icon rules_name remark created_at reward_method activity_id }',
} satisfies PromisedTable
