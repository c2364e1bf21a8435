import { computed, shallowRef } from 'vue'
import { getPetAiDataSource } from '../../api'
import type { Analysis } from '../../utils/analyses'
import { isValidRetryOriginalOperation, type CapabilityTask } from '../../utils/capabilityRecords'
import { serverNow } from '@/utils/clock'
import { takeIdentity } from '@/stores/identity'
import { memberRecord } from '@/utils/memberRecord'
import { answerTo, readQuestions, type Answer, type Question } from './questionnaire'

/** What the phone keeps of a run, so that it goes on after its page, or the app, was closed. */
interface StoredRun {
  /** When it began, in milliseconds. */
  since: number
  request_key: string
  /** The uploaded files. */
  media_urls: string[]
  description?: string
  answers: Answer[]
  /** The operation that went out last: none goes out twice by itself. */
  asked?: string
  /** Nobody is sure about it: the member looks first. */
  held?: boolean
  /** Its result has been there. */
  done?: boolean
  /** As last read. */
  task?: CapabilityTask
}

const DAYS_KEPT = 7
const DAY_MS = 86_400_000

/** The run that the phone keeps under this key, and what is to be done next for it. */
export function openKeptRun(key: string, { code, steps }: Analysis) {
  const login = takeIdentity()
  const record = memberRecord<StoredRun>(key)
  const stored = record.read()

  const kept = shallowRef(stored && serverNow() - stored.since < DAYS_KEPT * DAY_MS ? stored : undefined)
  const task = computed(() => kept.value?.task)
  const offer = computed(() => (task.value && isValidRetryOriginalOperation(task.value) ? task.value.retryOriginalOperation : undefined))

  /** The operation that is due, also when it went out already. Made-up tasks have no stages: they get theirs in turn. */
  const due = computed(() => {
    if (!task.value) return undefined
    const { stage, status } = task.value
    if (stage) return status === 'SUCCEEDED' ? undefined : steps.find(([at]) => at === stage)?.[1]
    return getPetAiDataSource().sourceMode === 'fixture' ? steps[steps.findIndex(([, operation]) => operation === kept.value?.asked) + 1]?.[1] : undefined
  })
  const needsAnswers = computed(() => due.value === 'answer' || (code === 'consultation' && due.value === 'report'))
  const questions = computed(() => (needsAnswers.value ? readQuestions(task.value?.data) : []))
  const answered = computed(() => questions.value.every(question => answerTo(kept.value?.answers ?? [], question)))

  function keep(change: Partial<StoredRun>) {
    const changed = { ...kept.value!, ...change }
    // First: what the phone has no room for doesn't go out.
    record.write(changed)
    kept.value = changed
  }

  function forget() {
    // Its key names the member: it goes after their login has ended, too, unless a newer run stands there.
    if ((uni.getStorageSync(key) as Partial<StoredRun>).request_key === kept.value?.request_key) uni.removeStorageSync(key)
    kept.value = undefined
  }

  /** Tells whether what is awaited now still concerns this run: it was not given up, and nobody else has logged in. */
  function mark() {
    const { request_key } = kept.value!
    return () => login.holds() && kept.value?.request_key === request_key
  }

  function update(news: CapabilityTask) {
    const { task: before } = kept.value!
    keep({
      held: news.status === 'RECONCILIATION_REQUIRED',
      task: before ? {
        ...news,
        id: before.id,
        vendor_session_id: news.vendor_session_id || before.vendor_session_id,
        data: { ...before.data, ...news.data },
      } : news,
    })
  }

  function answer(question: Question, option_id: string | number) {
    const others = kept.value!.answers.filter(({ question_id }) => question_id !== question.id)
    keep({ answers: [...others, { question_id: question.id, option_id }] })
  }

  return { login, kept, task, offer, due, needsAnswers, questions, answered, keep, forget, mark, update, answer }
}
