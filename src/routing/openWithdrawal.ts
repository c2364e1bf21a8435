import { memberRecord } from '@/utils/memberRecord'
import { goToPage } from './navigation'

/** What can be withdrawn from: the balance's part that was earned, or the commission. */
export type WithdrawalAccount = 'money' | 'commission'

const chosen = memberRecord<WithdrawalAccount>('cashOutAccountType')

/** Lets the member withdraw from one of their accounts. */
export function openWithdrawal(account: WithdrawalAccount) {
  chosen.write(account)
  goToPage({ url: '/app/pages/member/apply_cash_out' })
}

/** For the withdrawal: the account that it was opened for. */
export const readWithdrawalAccount = (): WithdrawalAccount => (chosen.read() === 'commission' ? 'commission' : 'money')
