import { computed, reactive, ref, shallowRef } from 'vue'
import { getOrderDetail } from '@/api/aiMemberCard'
import { applePhase } from '@/kits/card/cardOrder'
import type { CardPayment } from '@/kits/card/feature'
import { translate } from '@/locale'
import { getAppStore, type AppleTransaction, type AppStore } from '@/platform/appStore'
import { createBusy, createTicket } from '@/utils/async'
import { serverNow } from '@/utils/clock'
import { type LoginIdentity, takeIdentity } from '@/stores/identity'
import { memberRecord } from '@/utils/memberRecord'
import { isRefusal } from '@/utils/request'
import { askConfirm, showToast } from '@/utils/toast'
import { prepareAppleOrder, sendAppleTransaction } from './api'
import { useCardSummaryStore } from './stores/cardSummary'

const READ_MS = 5000
const READ_FOR_MS = 5 * 60_000

/** How the purchase of this moment stands, whichever page began it. Nobody but its own login gets to see it. */
const standing = shallowRef<{ login: LoginIdentity; text: string; waits: boolean }>()
const shown = computed(() => (standing.value?.login.holds() ? standing.value : undefined))
const changes = ref(0)
const { busy, run } = createBusy()
/** Who looks again takes over from who is still reading. */
const rounds = createTicket()

/** The account of a purchase that the member has begun here, until it is settled. */
const begun = (account: string) => memberRecord<true>(`appleAccount:${account}`)

const isSettled = (phase: string | undefined) => phase === 'fulfilled' || phase === 'refunded'
const pause = () => new Promise(resolve => setTimeout(resolve, READ_MS))

/** Pays for AI cards through Apple; nothing where `PayPopup` does. */
export function createApplePayment(): CardPayment | undefined {
  const store = getAppStore()
  if (!store) return undefined
  /** The order that the page holds is still to be paid. */
  let isOpen = true

  return reactive({
    busy,
    text: computed(() => shown.value?.text ?? ''),
    waits: computed(() => shown.value?.waits ?? false),
    changes,
    get payInfo() { return { status: isOpen ? 1 as const : 2 as const } },
    open: async (_type: string, orderId: number | string) => {
      if (!shown.value?.waits) isOpen = await run(() => buy(store, orderId)) ?? true
    },
    restore: () => restore(store, true),
    watch() {
      void restore(store, false)
      return store.watch(() => void restore(store, false))
    },
    refusal: (price: number | string) => (Number(price) ? '' : translate('trialNotSupported')),
  })
}

/** Whether the order can still be bought by another tap. */
async function buy(store: AppStore, orderId: number | string): Promise<boolean> {
  const login = takeIdentity()
  const tell = (key: string) => { standing.value = { login, text: translate(key), waits: false } }
  const end = (key = '') => {
    if (login.holds()) {
      standing.value = undefined
      showToast(key && translate(key))
    }
    return true
  }

  tell('iapPreparing')
  if (!await store.isAvailable()) return end('storekitUnavailable')
  // What was bought before has to be known first.
  if (!await store.getUnfinished()) return end('purchaseUnavailable')
  let order, named
  try {
    order = (await getOrderDetail(orderId)).data
    if (!login.holds()) return true
    named = (await prepareAppleOrder(orderId)).data
  } catch (failure) {
    end()
    return !isRefusal(failure)
  }
  const product = await store.getProduct(named.product_id)
  if (!login.holds()) return true
  if (!product || !order) return end('purchaseUnavailable')
  if (Number(product.price) !== Number(order.order_money) && !await askConfirm({
    title: translate('confirmPriceTitle'),
    content: translate('confirmPriceContent', { price: product.displayPrice, order: order.order_money }),
    confirmText: translate('confirmContinue'),
    cancelText: translate('cancel'),
  })) return end()
  if (!login.holds()) return true

  tell('iapWaitingApple')
  begun(named.account_token).write(true)
  const purchase = await store.purchase(named.product_id, named.account_token)
  if (!login.holds()) return true
  if (purchase.state === 'cancelled') return end()
  if (purchase.state === 'pending') {
    standing.value = { login, text: translate('iapPendingNoRepeat'), waits: true }
    return false
  }
  // Apple can have taken the money and fail after that.
  const transaction = purchase.state === 'purchased'
    ? purchase.transaction
    : (await store.getUnfinished())?.find(({ accountToken }) => accountToken === named.account_token)
  if (!transaction) return end('purchaseFailed')
  void follow(store, [transaction], login, 'purchaseSuccess')
  return false
}

/** Looks for purchases that Apple has signed and nobody has finished: after a crash, or when the member asks. */
async function restore(store: AppStore, asked: boolean) {
  const login = takeIdentity()
  // Nothing is bought before this is known, nor looked for while something is bought.
  const look = login.token ? await run(async () => ({ transactions: await store.getUnfinished() })) : undefined
  if (!look || !login.holds()) return
  const { transactions } = look
  if (!transactions) return showToast(asked ? translate('purchaseUnavailable') : '')
  if (transactions.length && await follow(store, transactions, login, asked ? 'restoreSuccess' : 'membershipSynced')) return
  if (!asked || !login.holds()) return
  standing.value = undefined
  changes.value++
  showToast(translate('membershipSynced'))
}

/**
 * Hands transactions in and reads their orders until they are settled; whatever isn't by then still waits. False when all
 * of them belong to other members of this phone.
 */
async function follow(store: AppStore, transactions: AppleTransaction[], login: LoginIdentity, success: string): Promise<boolean> {
  const isLatest = rounds.take()
  const holds = () => login.holds() && isLatest()
  const wait = (text: string) => { standing.value = { login, text: text || translate('iapPendingNoRepeat'), waits: true } }

  async function settle({ id, signed, accountToken }: AppleTransaction): Promise<string | undefined> {
    let phase: string | undefined
    const isOwn = !!begun(accountToken).read()
    wait(translate('iapVerifying'))
    try {
      const { data } = await sendAppleTransaction(signed, !isOwn)
      phase = data.iap_phase
      const until = serverNow() + READ_FOR_MS
      while (holds() && !isSettled(phase) && serverNow() < until) {
        wait(applePhase({ iap_phase: phase }))
        await pause()
        if (holds()) phase = (await getOrderDetail(data.order_id, true).catch(() => undefined))?.data?.iap_phase ?? phase
      }
    } catch (failure) {
      // Its owner will hand it in. What this member has paid waits, even if the server says no.
      if (!isOwn && isRefusal(failure)) return 'none'
    }
    if (!holds()) return undefined
    if (isSettled(phase)) {
      await store.finish(id)
      begun(accountToken).remove()
    } else wait(applePhase({ iap_phase: phase }))
    return phase
  }

  const phases = await Promise.all(transactions.map(settle))
  if (!holds()) return true
  if (phases.includes('fulfilled')) {
    useCardSummaryStore().forget()
    changes.value++
  }
  if (!phases.every(phase => phase === 'none' || isSettled(phase))) return true
  standing.value = undefined
  if (phases.includes('fulfilled')) showToast(translate(success))
  else if (phases.includes('refunded')) showToast(translate('iapRefunded'))
  return phases.some(isSettled)
}
