import type { Payee, PayeeKind } from '@/api/cashOut'
import { memberRecord } from '@/utils/memberRecord'
import { goToPage, returnTo } from '@/routing/navigation'

// How a withdrawal sends the member to the accounts that its money can go to, and how one comes back to it:
//   choosePayee(kind, hasOne)   the withdrawal, on "replace" or "add"
//   answerWithPayee(id)         the list on a tap, the form once it is saved
//   takeChosenPayee()           the withdrawal, on every show

const WITHDRAWAL = '/app/pages/member/apply_cash_out'
export const PAYEES = '/app/pages/member/account'
export const PAYEE_FORM = '/app/pages/member/account_edit'

/** What the pages of the accounts are opened with when it was a withdrawal that asked. */
export const WITHDRAWAL_SOURCE = 'withdrawal'

const chosen = memberRecord<number>('withdrawalPayee')

export const choosePayee = (type: PayeeKind, hasOne: boolean) =>
  goToPage({ url: hasOne ? PAYEES : PAYEE_FORM, param: { type, source: WITHDRAWAL_SOURCE } })

export function answerWithPayee(id: number) {
  chosen.write(id)
  returnTo({ url: WITHDRAWAL })
}

/** The account that the member has just chosen, once. */
export function takeChosenPayee(): number | undefined {
  const id = chosen.read()
  chosen.remove()
  return id
}

export const PAYEE_KINDS: PayeeKind[] = ['bank', 'alipay', 'wechat_code']

export const isPayeeKind = (way?: string): way is PayeeKind => PAYEE_KINDS.some(kind => kind === way)

/** The last four figures, by which people know their card. */
export const cardEnd = ({ account_no }: Payee) => account_no.slice(-4)
