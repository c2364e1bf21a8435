import { computed, reactive, ref, shallowRef, toRef, watch, type Ref } from 'vue'
import type { MemberCoupon } from '@/components/coupon'
import { createPurchase } from '@/kits/order/purchase'
import { keepTyped } from '@/hooks/keepTyped'
import { registerRead } from '@/hooks/pageReads'
import { useFreshMember } from '@/hooks/useFreshMember'
import { translate } from '@/locale'
import { createBusy } from '@/utils/async'
import { getToken, markPage } from '@/routing/currentPage'
import { isMobile, mobileOrName } from '@/utils/mobile'
import { isOn } from '@/utils/record'
import { isRefusal, UNSENT, type ApiPath } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { checkTransferMember, getTransferConfig, sendTransfer, type Recipient, type TransferConfig, type TransferForm, type TransferTrade } from '../api'
import { assetName, tradeOf } from './transfers'

export interface TransferOptions {
  way: ApiPath
  /** Nobody else gets it. */
  exchange?: boolean
  /** The one that is given in place of an amount. */
  coupon?: Ref<MemberCoupon | undefined>
  /** The page that shows whether it has gone, where `isDone` can't tell. */
  records?: string
  isDone?: (form: TransferForm) => Promise<null | false | undefined>
  /** It has gone for sure. */
  done?: (form: TransferForm) => void
  /** Reads again what the page shows beside the member's holdings, after every attempt. */
  reload?: () => void
}

export type Transfer = ReturnType<typeof useTransfer>

const emptyForm = () => ({ mobile_code: '', mobile_key: '', to_account: '', number: '', password: '' })

/**
 * The form of a transfer or an exchange. Another member is looked up first and shown; what then goes is the form as it
 * was checked. Password and SMS code live on the page only.
 */
export function useTransfer({ way, exchange = false, coupon, records, isDone, done, reload }: TransferOptions) {
  const verb = exchange ? '兑换' : '转赠'
  const { member, holdings, failed, load } = useFreshMember()

  const config = shallowRef<TransferConfig | null>(null)
  /** The configuration has come, or the form has to show without it. */
  const isReady = ref(false)
  async function loadConfig() {
    config.value ??= await getTransferConfig().catch(() => null)
    isReady.value = true
  }
  void loadConfig()
  const isUnknown = () => isReady.value && !config.value
  registerRead(isUnknown, loadConfig, isUnknown)
  const asksCode = computed(() => isOn(config.value?.is_sms))
  const asksPassword = computed(() => isOn(config.value?.is_password))

  const form = reactive(emptyForm())
  /** Who gets it, and the form as it was checked with them. */
  const checked = shallowRef<{ recipient: Recipient; given: TransferForm }>()
  const asking = ref(false)

  function clear() {
    Object.assign(form, emptyForm())
    asking.value = false
    checked.value = undefined
  }
  // What the former member has typed is none of the next one's business.
  watch(getToken, clear)
  keepTyped(() => way.text, reactive({ to_account: toRef(form, 'to_account'), number: toRef(form, 'number') }))

  const { payment, busy: sending, isOrdered, buy } = createPurchase<TransferForm, Partial<TransferTrade> | null>({
    name: coupon ? ({ my_coupon_id }) => `${way.text}:${my_coupon_id}` : way.text,
    // Who gets it can be named in several ways.
    things: coupon ? undefined : ({ number }) => [String(Number(number))],
    brings: ({ to_account, number }) => [`${Number(number)}:${to_account}`],
    choice: () => '',
    send: given => sendTransfer(way, given),
    records,
    isDone,
    trade: tradeOf,
  })

  /** Why the form can't be sent, by the first of its lines that isn't right. */
  function faultOf(given: TransferForm) {
    const faults: [boolean, string][] = [
      [!exchange && !given.to_account, '请填写对方手机号或者账号'],
      [!coupon && (!given.number || Number.isNaN(Number(given.number))), '请填写转出数量'],
      [asksCode.value && !isMobile(given.mobile), '未绑定手机号码'],
      [asksCode.value && !given.mobile_code, translate('codePlaceholder')],
      [asksPassword.value && !given.password, '请填写安全密码'],
    ]
    return faults.find(([isWrong]) => isWrong)?.[1]
  }

  const { busy, run } = createBusy()

  const confirm = () => run(async () => {
    if (coupon && !coupon.value) return showToast(`请选择${assetName(config.value, 'coupon')}`)
    const isHere = markPage()
    if (!config.value) await loadConfig()
    if (!isHere()) return
    if (!config.value) return showToast(`${verb}配置加载失败，请点击确认重试`)
    const given: TransferForm = {
      ...form,
      mobile: member.value?.mobile ?? '',
      to_account: mobileOrName(form.to_account),
      number: form.number.trim(),
      ...(coupon?.value && { my_coupon_id: coupon.value.id }),
    }
    const fault = faultOf(given)
    if (fault) return showToast(fault)
    // Ordered and not paid yet, it needs no other look: its SMS code has served, too.
    if (exchange || isOrdered(given)) return carryOut(given)
    const recipient = await findRecipient(given)
    if (!recipient || !isHere()) return
    checked.value = { recipient, given }
    asking.value = true
  })

  async function findRecipient(given: TransferForm) {
    try {
      const { data } = await checkTransferMember(given)
      if (data) return data
    } catch (failure) {
      if (failure === UNSENT || isRefusal(failure)) return
    }
    showToast('核对受赠人失败，请重试')
  }

  const give = () => run(async () => {
    asking.value = false
    if (checked.value) await carryOut(checked.value.given)
  })

  const isUnanswered = ref(false)

  async function carryOut(given: TransferForm) {
    isUnanswered.value = false
    const outcome = await buy(given)
    isUnanswered.value = outcome.end === 'unknown'
    if (outcome.end === 'none') return
    void load()
    reload?.()
    if (outcome.end !== 'done') return
    done?.(given)
    // Who has gone elsewhere finds the form as it was, and is asked before it goes again.
    if (!outcome.here || tradeOf(outcome.data)) return
    clear()
    uni.showToast({ title: `${verb}成功`, icon: 'success' })
  }

  return {
    member, holdings, failed, load, config, isReady, asksCode, asksPassword, form, checked, asking, payment, isUnanswered,
    busy: computed(() => busy.value || sending.value),
    confirm, give,
  }
}
