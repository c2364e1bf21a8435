import { computed, reactive, ref, watch } from 'vue'
import { getPetAiDataSource } from '../../api'
import { useAnalysisGate } from '../useAnalysisGate'
import { usePetPage } from '../usePetPage'
import { analysisOf, type Analysis } from '../../utils/analyses'
import type { CapabilityCode } from '../../utils/capabilityRecords'
import { keepTyped } from '@/hooks/keepTyped'
import { rereadWhile } from '@/hooks/rereadWhile'
import { usePageShown } from '@/hooks/usePageShown'
import { useMemberStore } from '@/stores/member'
import { takeIdentity } from '@/stores/identity'
import { goToPage } from '@/routing/navigation'
import { askConfirm } from '@/utils/toast'
import { runOf, type AnalysisRun } from './analysisRun'

const isUnderway = (run: ReturnType<typeof runOf>) => !!run && run.state !== 'empty' && run.state !== 'done'

/** A page on which these analyses run, one at a time for each pet. */
export function useAnalysisPage(codes: CapabilityCode[]) {
  const gate = useAnalysisGate()
  const chosen = ref<CapabilityCode>()
  /** What the member has chosen and not sent yet, by what an analysis asks for. */
  const files = ref<{ [asks in Analysis['asks']]?: string }>({})
  const description = ref('')
  /** Goes out with one of them: the others don't take it for theirs. */
  const sending = ref<{ run: AnalysisRun; file?: string }>()

  const code = computed(() => chosen.value ?? codes[0]!)
  const asks = computed(() => analysisOf(code.value).asks)
  const file = computed({
    get() {
      const path = files.value[asks.value]
      return path && path === sending.value?.file && run.value !== sending.value.run ? undefined : path
    },
    set: (path) => { files.value = { ...files.value, [asks.value]: path } },
  })

  keepTyped(() => `analysis:${codes[0]}`, reactive({ files, description }))

  const page = usePetPage({
    open(query) { chosen.value = codes.find(code => code === query.capability) },
    param: () => ({ capability: code.value }),
  })

  const runWith = (code: CapabilityCode) => {
    // Who has just logged in isn't known at once.
    takeIdentity({ member: true })
    return page.pet && runOf(code, page.pet.id)
  }
  const run = computed(() => runWith(code.value))
  // Nothing can start for a member whom the app doesn't know yet.
  rereadWhile(() => !!page.pet && !run.value, async () => useMemberStore().getMemberInfo(null, true))

  watch(() => page.pet, (pet) => {
    if (pet) chosen.value ??= codes.find(code => isUnderway(runWith(code))) ?? codes.find(code => runWith(code)?.result) ?? codes[0]
  }, { immediate: true })

  const isGiven = computed(() => asks.value === 'answers' || !!(asks.value === 'description' ? description.value.trim() : file.value))

  async function start() {
    const current = run.value
    if (!current || !isGiven.value || !await gate.pass(page.pet, current.analysis.code)) return
    // Whoever has turned to another pet or analysis meanwhile starts neither.
    if (run.value !== current || !isGiven.value) return
    const { asks } = current.analysis
    const given = { file: file.value, description: description.value.trim() }
    sending.value = { run: current, file: given.file }
    try {
      const isOut = await current.start(given)
      if (isOut && files.value[asks] === given.file) files.value = { ...files.value, [asks]: undefined }
    } finally {
      if (sending.value?.run === current) sending.value = undefined
    }
  }

  function openReport() {
    const { result: task_id } = run.value!
    run.value!.see()
    goToPage({ url: '/addon/pet_ai/pages/report/index', param: { task_id }, mode: 'redirectTo' })
  }

  async function giveUp() {
    const current = run.value!
    const content = '这次分析可能已经开始，并扣除了积分。放弃后，这里不再显示它的进展；重新分析可能会再次扣除积分。'
    if (await askConfirm({ title: '放弃这次分析？', content, confirmText: '放弃', cancelText: '再等等', danger: true }) && isUnderway(current)) current.giveUp()
  }

  const shown = usePageShown()
  watch([shown, run], () => { if (shown.value) void run.value?.resume() }, { immediate: true })
  rereadWhile(() => run.value?.state === 'underway', () => run.value!.look())
  // Whoever waits here is led on; below another page the result waits.
  watch([run, () => run.value?.result], ([now, result], [before]) => {
    if (result && now === before && shown.value) openReport()
  })

  /** The server has no consultation yet. */
  const closed = codes[0] === 'consultation' && getPetAiDataSource().sourceMode !== 'fixture'

  return reactive({ closed, page, gate, code, asks, choose: (code: CapabilityCode) => { chosen.value = code }, run, file, description, isGiven, start, proceed: () => run.value!.proceed(), giveUp, openReport })
}
