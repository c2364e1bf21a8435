/*
 * Checks the two plain functions behind the invoice form. filledInvoice turns a former invoice, or
 * none, into form entries, and invoiceFault gives the first text to complain with, or undefined.
 */
import { beforeEach, expect, it } from 'vitest'
import { blankInvoice, filledInvoice, type Invoice, type InvoiceEntries, invoiceFault } from '@/addon/shop/invoice'

const contents = ['商品明细', '宠物用品']

beforeEach(() => void uni.navigateTo({ url: '/addon/shop/pages/invoice/invoice' }))

it.each<[string, Partial<Invoice> | undefined, Partial<InvoiceEntries>]>([
  ['a new one names the first content', undefined, { name: '商品明细' }],
  [
    'what was asked for stands there again, its type as text or number',
    { header_type: '2' as unknown as number, header_name: '小满宠物摄影', type: '1', name: '宠物用品', pay_voucher: 'a.png,b.png' },
    { header_type: 2, header_name: '小满宠物摄影', type: '1', name: '宠物用品', pay_voucher: ['a.png', 'b.png'] },
  ],
  ['what the server left out is empty', { name: '', telephone: null as unknown as string, pay_voucher: '' }, { name: '商品明细' }],
])('an invoice form opens filled: %s', (_, former, filled) => {
  // toEqual refuses extra keys, so a remark copied over from the record would fail here.
  expect(filledInvoice(contents, former && { id: 1, is_invoice: 2, remark: 'not in the form', ...former })).toEqual({ ...blankInvoice, ...filled })
})

// The order of checks matters: with header type 2, a missing voucher is named before a missing tax
// number. The last two rows show that 91-110 passes once header_type is left as in the blank
// invoice.
it.each<[string | undefined, Partial<InvoiceEntries>, boolean?]>([
  ['请输入发票抬头', { header_type: 2 }, true],
  ['请上传支付凭证', { header_name: '小满', header_type: 2 }, true],
  ['请输入纳税人识别号', { header_name: '小满', header_type: 2 }],
  ['请输入正确的纳税人识别号', { header_name: '小满', header_type: 2, tax_number: '91-110' }],
  [undefined, { header_name: '小满', header_type: 2, tax_number: '91110aB' }],
  [undefined, { header_name: '小满', tax_number: '91-110' }],
])('%s for an invoice with %j', (fault, entries, lacksVoucher) => {
  expect(invoiceFault({ ...blankInvoice, ...entries }, lacksVoucher)).toBe(fault)
})
