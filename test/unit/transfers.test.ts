/*
 * Drives the transfer form through its two steps: confirm() checks the entries, asks the shop who
 * the recipient is and puts up the question, and give() sends what was checked. Around that it
 * tries taps that come twice, answers that get lost, a login that ends and a page that is left.
 * The mocked shop logs its requests, so the tests can count them beside what the page shows.
 */
import { beforeEach, expect, it } from 'vitest'
import type { TransferConfig } from '@/addon/xk_transfer/api'
import { balanceToPoint, balanceTransfer, commissionToBalance, pointToBalance, pointTransfer, type AmountTransfer } from '@/addon/xk_transfer/components/transfers'
import { useTransfer, type TransferOptions } from '@/addon/xk_transfer/components/useTransfer'
import { useMemberStore } from '@/stores/member'
import { path } from '@/utils/request'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const names = { balance_text: '余额', point_text: '积分', commission_text: '佣金' }

// Zero or missing rates give no hint, and strings count like numbers. For points the unit and type
// fields pick the wording together: with unit 2, type 1 reads 积分 and type '3' reads 元.
it.each<[AmountTransfer, TransferConfig, string]>([
  [balanceTransfer, { transfer_balance_fee: '1.5' }, '温馨提示: 转赠需扣除1.5%手续费'],
  [balanceTransfer, { transfer_balance_fee: 0 }, ''],
  [pointTransfer, { transfer_point_fee: 2, transfer_point_fee_unit: 1, transfer_point_fee_type: 2 }, '温馨提示: 转赠需扣除2 % 手续费'],
  [pointTransfer, { transfer_point_fee: 2, transfer_point_fee_unit: 2, transfer_point_fee_type: 1 }, '温馨提示: 转赠需扣除2 积分 手续费'],
  [pointTransfer, { transfer_point_fee: 2, transfer_point_fee_unit: 2, transfer_point_fee_type: '3' }, '温馨提示: 转赠需扣除2 元 手续费'],
  [pointToBalance, { point_balance_rate: 0.01 }, '兑换比例: 每1积分可兑换0.01元余额'],
  [balanceToPoint, { point_balance_rate: 0.01 }, '兑换比例: 每1积分可兑换0.01元余额'],
  [balanceToPoint, {}, ''],
  [commissionToBalance, { commission_balance_rate: '1' }, '兑换比例: 每1佣金可兑换1元余额'],
])('$way.text with %j says "%s"', (transfer, config, note) => {
  expect(transfer.note({ ...names, ...config })).toBe(note)
})

const settle = () => new Promise<void>(resolve => setTimeout(resolve))
const sent = (way = 'transfer_balance') => shop.log(`xk_transfer/${way}`)
const asked = () => shop.log('xk_transfer/checkmember')

async function open(options: TransferOptions = { way: path`transfer_balance`, records: '/ledger' }) {
  const opened = openPage(() => useTransfer(options))
  opened.fire('onShow')
  // Two turns of the event loop let what onShow asks for come in before the test goes on.
  await settle()
  await settle()
  const fill = () => Object.assign(opened.page.form, { to_account: ' zhouyi ', number: '10', password: '123456' })
  return { ...opened, transfer: opened.page, fill }
}

beforeEach(async () => {
  await useMemberStore().setToken('member-1-test')
  // Logging in asks the shop too, and those requests would spoil the counts.
  shop.clearLog()
})

it('names the first line that isn\'t right, and asks for no more than the shop does', async () => {
  shop.trouble({ path: 'xk_transfer/config', data: { is_sms: '1', is_password: 1 } })
  const { transfer, fill } = await open()
  // Entries add up from step to step. 'abc' is no amount, while '0' passes this check and moves
  // the complaint on to the code.
  const steps = [{}, { to_account: 'zhouyi', number: 'abc' }, { number: '0' }, { mobile_code: '1234' }]
  for (const step of steps) {
    Object.assign(transfer.form, step)
    await transfer.confirm()
  }
  expect(phone.toasts()).toEqual(['请填写对方手机号或者账号', '请填写转出数量', '请输入验证码', '请填写安全密码'])
  useMemberStore().info!.mobile = ''
  fill()
  await transfer.confirm()
  expect([phone.toasts().pop(), asked()]).toEqual(['未绑定手机号码', []])
})

it('sends nothing before the shop has said what it asks for, and asks again at the next tap', async () => {
  // Both silences are used up by the end of the first tap, so the second one gets the config and
  // goes straight on to the check.
  shop.trouble({ path: 'xk_transfer/config', noAnswer: true, times: 2 })
  const { transfer, fill } = await open()
  fill()
  await transfer.confirm()
  expect([phone.toasts().pop(), asked()]).toEqual(['转赠配置加载失败，请点击确认重试', []])
  await transfer.confirm()
  expect(transfer.checked.value?.recipient.nickname).toBe('周一航')
})

it('gives what was checked, once, and leaves nothing of it behind', async () => {
  const { transfer, fill } = await open()
  fill()
  // Both calls start before either ends, so the second has to be turned away because the first is
  // still under way.
  await Promise.all([transfer.confirm(), transfer.confirm()])
  expect(asked()).toHaveLength(1)
  // Typed after the check, so 200 must not go out: the recipient was confirmed for 10.
  transfer.form.number = '200'
  await Promise.all([transfer.give(), transfer.give()])
  expect(sent().map(({ query }) => query)).toEqual([
    { mobile: '13812346207', mobile_code: '', mobile_key: '', to_account: 'zhouyi', number: '10', password: '123456' },
  ])
  expect(new Set(Object.values(transfer.form))).toEqual(new Set(['']))
  expect(JSON.stringify([...phone.storage])).not.toContain('123456')
})

it('doesn\'t give again after a lost answer before the member has looked', async () => {
  const { transfer, fill } = await open()
  const before = Number(transfer.member.value?.balance)
  fill()
  await transfer.confirm()
  // The shop carries the transfer out and then answers 502. The page can't tell from that, but the
  // balance it reads again is down by 10.
  shop.trouble({ path: 'xk_transfer/transfer_balance', done: true, text: '', status: 502, times: 1 })
  await transfer.give()
  await settle()
  await settle()
  expect([transfer.form.number, Number(transfer.member.value?.balance)]).toEqual(['10', before - 10])
  // Turning the question down leads to the records, and give() then has nothing to send.
  phone.answers.showModal = { confirm: false }
  await transfer.confirm()
  await transfer.give()
  expect([sent().length, phone.asked('navigateTo')]).toMatchObject([1, [{ url: '/ledger' }]])
})

it('forgets what a member has typed and checked when their login ends', async () => {
  const { transfer, fill } = await open()
  fill()
  await transfer.confirm()
  await useMemberStore().setToken('member-3-test')
  await transfer.give()
  expect([transfer.form.password, transfer.asking.value, sent()]).toEqual(['', false, []])
})

it('asks nobody who has left the page while the recipient was looked up', async () => {
  const { transfer, fill } = await open()
  fill()
  // The delay keeps the lookup open while the page is left. It is made once, but its answer must
  // open no question.
  shop.trouble({ path: 'xk_transfer/checkmember', late: 20 })
  const confirmed = transfer.confirm()
  uni.navigateTo({ url: '/app/pages/member/index' })
  await confirmed
  expect([asked().length, transfer.asking.value]).toEqual([1, false])
})
