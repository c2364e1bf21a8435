import { computed, onScopeDispose, ref } from 'vue'
import { sendSmsCode, type SmsRequest } from '@/api/login'
import { translate } from '@/locale'

const WAIT_SECONDS = 60

/** Sends SMS codes, one a minute, and tells how long the next one has to wait. */
export function useSmsCode() {
  const seconds = ref(0)
  let end = 0
  let timer: ReturnType<typeof setInterval> | undefined

  // By the clock: a phone that slept has waited, too.
  function count() {
    seconds.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
    if (!seconds.value) clearInterval(timer)
  }
  function wait(length: number) {
    clearInterval(timer)
    end = Date.now() + length * 1000
    if (length) timer = setInterval(count, 250)
    count()
  }
  onScopeDispose(() => clearInterval(timer))

  const canGetCode = computed(() => !seconds.value)
  const tips = computed(() => (canGetCode.value ? translate('getSmsCode') : seconds.value + translate('smsCodeChangeText')))

  /** The key of the message; false when it wasn't sent, nothing while the last one is too fresh. */
  async function send(request: SmsRequest): Promise<string | false | undefined> {
    if (!canGetCode.value) return undefined
    wait(WAIT_SECONDS)
    try {
      return (await sendSmsCode(request)).data.key
    } catch {
      wait(0)
      return false
    }
  }

  return { seconds, canGetCode, tips, send, free: () => wait(0) }
}
