/*
 * Reads the invoice whose `invoice_id` the page was opened with, and gives `usePageRecord` the
 * order list and two texts for a missing record or id.
 */
import { useMemberPage } from '@/hooks/useMemberPage'
import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import { type Invoice, shopInvoiceApi } from '../../invoice'
import { ORDER_LIST } from '../../orderActions'

/** The invoice that a page opens with. */
export function useInvoice() {
  useMemberPage()
  return usePageRecord<Invoice>(({ invoice_id }) => shopInvoiceApi.getInvoice(invoice_id!), {
    id: 'invoice_id',
    missing: { url: ORDER_LIST, title: translate('orders.notFound'), noId: translate('orders.missingId') },
  })
}
