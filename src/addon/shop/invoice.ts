import { translate } from '@/locale'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery } from '@/utils/request'
import type { GoodsLine } from './order'

/** Whom an invoice is for, and what it names as bought. */
export interface InvoiceHead {
  /** 1 person, 2 company */
  header_type: number
  header_name: string
  /** Of a company. */
  tax_number: string
  name: string
}

export interface InvoiceEntries extends InvoiceHead {
  /** Goes back to the server as it came. */
  type: string
  telephone: string
  address: string
  bank_name: string
  bank_card_number: string
  pay_voucher: string[]
}

export interface SentInvoice extends Omit<InvoiceEntries, 'pay_voucher'> {
  /** The pictures' paths, joined by ",". */
  pay_voucher: string
  money: Amount
}

export interface InvoicedOrder {
  order_id: number
  order_no: string
  order_money: Amount
  order_goods: GoodsLine[]
}

/** What wasn't filled in is missing, null or empty. */
export interface Invoice extends Partial<SentInvoice> {
  id: number
  header_type_name?: string
  /** 1 issued; 2 can still be changed and cancelled. What is shown is the server's own label. */
  is_invoice: Amount
  invoice_type_name?: string
  invoice_number?: string
  /** Picture of the issued invoice. */
  invoice_voucher?: string
  invoice_time?: string
  create_time?: string
  remark?: string
  /** Where the issued invoice was sent to. */
  email?: string
  pay_voucher_thumb_small?: string[]
  order_list?: InvoicedOrder[]
}

export const shopInvoiceApi = {
  /** Gives null for one that the server doesn't know. */
  getInvoice: async (invoice_id: number | string): Promise<Invoice | null> =>
    (await apiClient.get<Invoice>(path`shop/order/invoice/${invoice_id}`)).data,
  calculateInvoice: (orders: { trade_ids: unknown[] }) => apiClient.post<{ invoice_money: Amount }>(path`shop/order/invoice/calculate`, orders, { write: false }),
  applyInvoice: (invoice: SentInvoice & { trade_ids: unknown[] }) => apiClient.post(path`shop/order/invoice/apply`, invoice),
  editInvoice: (invoice_id: number | string, invoice: SentInvoice) => apiClient.post(path`shop/order/invoice/edit/${invoice_id}`, invoice),
  getInvoiceList: (query: PageQuery & { status: string }) => apiClient.getPage<Invoice>(path`shop/order/invoice/list`, query),
  cancelInvoice: (invoice_id: number) => apiClient.delete(path`shop/order/invoice/cancel/${invoice_id}`),
}

/** It can still be changed and cancelled. */
export const isOpen = ({ is_invoice }: Invoice) => Number(is_invoice) === 2
export const isIssued = ({ is_invoice }: Invoice) => Number(is_invoice) === 1

export const picturesOf = ({ pay_voucher }: Invoice) => (pay_voucher || '').split(',').filter(Boolean)

export const blankInvoice: InvoiceEntries = {
  header_type: 1, header_name: '', type: '', name: '', tax_number: '', telephone: '', address: '', bank_name: '', bank_card_number: '', pay_voucher: [],
}

/** What stands in the form when it opens: what was asked for before, and else the first of the contents. */
export function filledInvoice([content = '']: string[], former?: Invoice): InvoiceEntries {
  const given = Object.entries(former ?? {}).filter(([field, value]) => field in blankInvoice && value)
  return {
    ...blankInvoice,
    name: content,
    ...Object.fromEntries(given),
    header_type: Number(former?.header_type) || 1,
    pay_voucher: former ? picturesOf(former) : [],
  }
}

/** Why an invoice can't be asked for with these entries. */
export function invoiceFault({ header_type, header_name, tax_number }: InvoiceHead, lacksVoucher = false): string | undefined {
  if (!header_name) return translate('invoice.noHeader')
  if (lacksVoucher) return translate('invoice.noVoucher')
  if (header_type !== 2) return undefined
  if (!tax_number) return translate('invoice.noNumber')
  return /^[\da-z]+$/i.test(tax_number) ? undefined : translate('invoice.badNumber')
}
