import { reactive, ref, watch } from 'vue'
import { getPetAiDataSource, type CapabilityAvailability, type PetProfile, type ProviderConsent } from '../api'
import { analysisOf } from '../utils/analyses'
import type { CapabilityCode } from '../utils/capabilityRecords'
import { answerOf } from '../utils/errors'
import { usePageRecord } from '@/hooks/usePageRecord'
import { createBusy } from '@/utils/async'
import { getToken, markPage } from '@/routing/currentPage'
import { takeIdentity } from '@/stores/identity'
import { setLoginBack } from '@/routing/loginBack'
import { showToast } from '@/utils/toast'

export interface AnalysisGate {
  /** What the member is asked or told now, for `AnalysisGateSheets` to show. */
  readonly sheet: '' | 'pet' | 'closed' | 'consent'
  /** What is closed. */
  readonly code?: CapabilityCode
  /** The agreement about what is passed on. */
  readonly agreement: string
  readonly granting: boolean
  /** Whether the server offers an analysis now. */
  isOpen(code: CapabilityCode): boolean
  /**
   * Whether the member may begin, asked before anything is sent. What is missing leads to the login or opens a sheet;
   * the answer waits for the consent. Without a code it stands before the chat.
   */
  pass(pet: PetProfile | null | undefined, code?: CapabilityCode): Promise<boolean>
  grant(): Promise<void>
  close(): void
}

const GRANT_FAILED = '授权失败，请稍后重试'

/** What the server has told; nothing where it couldn't. */
interface Terms {
  offers?: CapabilityAvailability[] | null
  consent?: ProviderConsent | null
}

/** What stands before every analysis: the login, a pet, whether it is offered, and the consent to pass on what it needs. */
export function useAnalysisGate(): AnalysisGate {
  const source = getPetAiDataSource()
  const sheet = ref<AnalysisGate['sheet']>('')
  const closedCode = ref<CapabilityCode>()
  const { busy: granting, run } = createBusy()
  let answer = (_agreed: boolean) => {}

  const terms = usePageRecord<Terms>(async () => {
    const [offers, consent] = await Promise.all([
      source.getCapabilityAvailability?.().catch(() => null),
      source.getProviderConsent?.().catch(() => null),
    ])
    return { offers, consent }
  })
  const isAgreed = () => !source.getProviderConsent || !!terms.value?.consent?.granted

  function isOpen(code: CapabilityCode) {
    const { provider, open } = analysisOf(code)
    const offers = terms.value?.offers
    if (!offers) return open || source.sourceMode === 'fixture'
    return offers.some(({ provider_capability, available }) => provider_capability === provider && available)
  }

  function ask(what: AnalysisGate['sheet']) {
    close()
    sheet.value = what
    return false
  }

  function close(agreed = false) {
    sheet.value = ''
    answer(agreed)
  }

  async function pass(pet: PetProfile | null | undefined, code?: CapabilityCode) {
    if (!getToken()) {
      setLoginBack()
      return false
    }
    if (!pet) return ask('pet')
    const [login, isOnTop] = [takeIdentity(), markPage()]
    const isHere = () => login.holds() && isOnTop()
    if (!isAgreed()) await terms.load()
    if (!isHere()) return false
    if (code && !isOpen(code)) {
      closedCode.value = code
      return ask('closed')
    }
    if (isAgreed()) return true
    ask('consent')
    return await new Promise<boolean>((resolve) => { answer = resolve }) && isHere()
  }

  const grant = () => run(async () => {
    const login = takeIdentity()
    const answered = await answerOf(source.grantProviderConsent!(), GRANT_FAILED).catch(() => null)
    if (!answered || !login.holds()) return
    if (!answered.data.granted) return showToast(GRANT_FAILED)
    terms.put({ ...terms.value, consent: answered.data })
    close(true)
    // It may open more.
    void terms.reread()
  })

  // Whoever comes next is asked anew.
  watch(getToken, () => close())

  return reactive({
    sheet,
    code: closedCode,
    get agreement() { return terms.value?.consent?.agreement_key ?? '' },
    granting,
    isOpen,
    pass,
    grant,
    close: () => close(),
  }) as AnalysisGate
}
