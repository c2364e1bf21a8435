import type { PromisedTable } from '../plain'

export default {
  'ai_member_card/card/my_summary': 'near_card next_card far_card ai_functions',
  'ai_member_card/point/balance': 'total paid gift',
  '*/card_secret/decrypt_share_code': 'card_no password',
} satisfies PromisedTable
