/*
 * Lets a member ask for an invoice over orders, change or cancel the request while it is in state
 * 2, and read it back. An invoice and its orders point at each other, through `trade_ids` on one
 * side and `invoice_id` on the other, so `addInvoice` and the cancel route update both. What is
 * sent to the phone is built by `record` from the stored invoice and the present state of its
 * orders. Refusals inside the helpers are thrown, which ends the route before it changes anything.
 */
import { body, fail, member, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { allOrders, findOrder, type Order } from '../orders'
import { fen, sum, yuan } from '../pricing'

const STATES = { 0: '待开票', 1: '已开票', 2: '待审核' }

export interface InvoiceEntries {
  /**
   * 2 stands for a company, whose tax number is then checked. It may arrive as text or as a
   * number, so compare it through `Number`.
   */
  header_type: number | string
  header_name: string
  type: string
  name: string
  tax_number: string
  telephone: string
  address: string
  bank_name: string
  bank_card_number: string
  /**
   * Several pictures are kept in one string, joined by commas; `record` splits them again.
   */
  pay_voucher: string
}

interface Invoice extends InvoiceEntries {
  id: number
  member_id: number
  trade_ids: number[]
  /** 2 can still be changed and cancelled. */
  is_invoice: keyof typeof STATES
  invoice_number: string
  invoice_voucher: string
  invoice_time: string
  create_time: string
  remark: string
  email: string
}

/**
 * Every field that a form may leave out has its value here. It is spread first, so whatever
 * follows it wins.
 */
const draft = {
  header_type: 1, header_name: '', type: '1', name: '商品明细', tax_number: '', telephone: '', address: '', bank_name: '', bank_card_number: '', pay_voucher: '',
  invoice_number: '', invoice_voucher: '', invoice_time: '', remark: '', email: '',
}
const company = { header_type: 2, header_name: '杭州小满宠物摄影工作室', tax_number: '91330110MA2B6207XQ' }

/** Their orders name them in `orders.ts`. The latest comes first. */
const invoices = worldState((): Invoice[] => [
  { ...draft, ...company, id: 2, member_id: 1, trade_ids: [11, 16], is_invoice: 2, create_time: moment(-1), pay_voucher: picture('pay/receipt.svg') },
  { ...draft, id: 3, member_id: 1, trade_ids: [17], header_name: '林小满', is_invoice: 0, create_time: moment(-6) },
  {
    ...draft, ...company, id: 1, member_id: 1, trade_ids: [8], is_invoice: 1, create_time: moment(-22),
    telephone: '057188001234', address: '浙江省杭州市余杭区仓前街道良睦路1399号 梦想小镇互联网村12幢305室', bank_name: '杭州良渚农村商业银行仓前支行', bank_card_number: '2010 0021 4862 0731 5',
    pay_voucher: [picture('pay/receipt.svg'), picture('pay/invoice.svg')].join(),
    invoice_number: '24332000000620715318', invoice_voucher: picture('pay/invoice.svg'), invoice_time: moment(-20), remark: '发票已发送到您的邮箱', email: 'xiaoman@example.com',
  },
])

/**
 * Amounts are added in fen and turned back to yuan at the end. The caller picks the orders:
 * `record` passes those not closed, so closing one lowers the money shown on its invoice.
 */
const total = (orders: Order[]) => yuan(sum(orders.map(({ order_money }) => fen(Number(order_money)))))

/** An invoice over orders, which from then on name it. */
export function addInvoice(call: Call, orders: Order[], entries: Partial<InvoiceEntries>, is_invoice: Invoice['is_invoice'], id = 0) {
  const all = invoices(call)
  // An id of 0 asks for the next one, 4 after the three invoices at the start. `Math.max` needs at
  // least one invoice to give a usable number; invoice 1 is in state 1, which the cancel route
  // refuses to remove.
  id ||= Math.max(...all.map(invoice => invoice.id)) + 1
  // Goes in at the front to keep the latest first. The id, owner, orders and state come after
  // `entries`, so the same keys in a form can't replace them.
  all.unshift({ ...draft, ...entries, id, member_id: member(call).member_id, trade_ids: orders.map(({ order_id }) => order_id), is_invoice, create_time: moment() })
  // With `is_can_invoice` at 0, `openOrders` refuses these orders until a cancellation sets it
  // back to 1.
  for (const order of orders) Object.assign(order, { invoice_id: id, invoice: { is_invoice_name: STATES[is_invoice] }, is_can_invoice: 0 })
}

function record(call: Call, { trade_ids, ...invoice }: Invoice) {
  // Closed orders drop out here, so neither `money` nor `order_list` counts them, though
  // `trade_ids` still holds their ids.
  const order_list = allOrders(call).filter(({ order_id, status }) => trade_ids.includes(order_id) && status !== '-1')
  return {
    ...invoice,
    money: total(order_list),
    pay_voucher_thumb_small: invoice.pay_voucher.split(',').filter(Boolean),
    header_type_name: Number(invoice.header_type) === 2 ? '企业' : '个人',
    invoice_type_name: STATES[invoice.is_invoice],
    order_list,
  }
}

/** Those whose orders were all closed are gone. */
const invoicesOf = (call: Call) => {
  const { member_id } = member(call)
  return invoices(call).filter(invoice => invoice.member_id === member_id).map(invoice => record(call, invoice)).filter(({ order_list }) => order_list.length)
}

/** The orders that an invoice is asked for. */
function openOrders(call: Call, ids: unknown[] = []) {
  const orders = ids.map(id => findOrder(call, id))
  // The length needs its own test, because `some` is false for an empty list. One unsuitable order
  // refuses the whole request.
  if (!orders.length || orders.some(order => !order.is_can_invoice)) throw fail('所选订单不能开票')
  return orders
}

/** The one that is changed or cancelled. */
function openInvoice(call: Call) {
  const { member_id } = member(call)
  const invoice = invoices(call).find(invoice => invoice.id === Number(call.req.param('id')) && invoice.member_id === member_id)
  // One test covers an unknown id, another member's invoice and a state other than 2. Of the
  // invoices at the start, number 2 passes while 1 and 3 are refused.
  if (invoice?.is_invoice !== 2) throw fail('发票状态已变化，请刷新后重试')
  return invoice
}

async function sentEntries(call: Call) {
  // The money sent along is dropped, since `record` works it out from the orders. `trade_ids` is
  // kept apart from the entries, so an edit doesn't change which orders the invoice covers.
  const { money: _, trade_ids, ...entries } = await body<InvoiceEntries & { money: unknown, trade_ids?: unknown[] }>(call)
  if (!entries.header_name) throw fail('请输入发票抬头')
  // Takes letters and digits only, at least one, so a number with spaces fails. Personal headers
  // skip the test.
  if (Number(entries.header_type) === 2 && !/^[\da-z]+$/i.test(entries.tax_number)) throw fail('请输入正确的纳税人识别号')
  return { entries, trade_ids }
}

export default function invoice(api: Api) {
  api.get('shop/config/invoice', () => ok({ is_invoice: 1, invoice_type: ['1', '2'], invoice_content: ['商品明细', '宠物用品'] }))

  api.post('shop/order/invoice/calculate', async call => ok({ invoice_money: total(openOrders(call, (await body<{ trade_ids?: unknown[] }>(call)).trade_ids)) }))

  api.post('shop/order/invoice/apply', async (call) => {
    const { entries, trade_ids } = await sentEntries(call)
    // `openOrders` runs as an argument, so its refusal comes before the invoice is added or an
    // order is touched.
    addInvoice(call, openOrders(call, trade_ids), entries, 2)
    return ok(null, '申请成功')
  })

  api.post('shop/order/invoice/edit/:id', async (call) => {
    // Both the state of the invoice and the form are checked before `Object.assign` runs, so a
    // refused form leaves the invoice as it was. The state stays 2, and it can be changed again.
    Object.assign(openInvoice(call), (await sentEntries(call)).entries)
    return ok(null, '修改成功')
  })

  api.delete('shop/order/invoice/cancel/:id', (call) => {
    const invoice = openInvoice(call)
    // Sets the orders free first, undoing what `addInvoice` wrote on them; otherwise they would
    // name an invoice that is gone and could not be invoiced again.
    for (const order of allOrders(call)) if (order.invoice_id === invoice.id) Object.assign(order, { invoice_id: 0, invoice: null, is_can_invoice: 1 })
    invoices(call).splice(invoices(call).indexOf(invoice), 1)
    return ok(null, '已取消申请')
  })

  api.get('shop/order/invoice/list', (call) => {
    const { status = '', ...asked } = query(call)
    // No status lists everything, '1' the issued ones, and any other value those not issued. With
    // '2' the member sees states 0 and 2 together, at the start invoices 2 and 3.
    return ok(rows(invoicesOf(call).filter(({ is_invoice }) => !status || (is_invoice === 1) === (status === '1')), asked))
  })

  // The pattern takes digits only, so `list` doesn't land here. The search goes through
  // `invoicesOf`, which makes another member's invoice look the same as one that doesn't exist.
  api.get('shop/order/invoice/:id{\\d+}', (call) => {
    const found = invoicesOf(call).find(({ id }) => id === Number(call.req.param('id')))
    return found ? ok(found) : fail('发票不存在')
  })
}
