import { onScopeDispose, type Ref, ref } from 'vue'
import { registerRead } from '@/hooks/pageReads'
import { createTicket } from '@/utils/async'
import { isRefusal, type ApiResponse } from '@/utils/request'

/** Something beside the price that the order can't be placed without knowing. */
export interface OrderPart {
  /** It couldn't be had. */
  readonly lost: Readonly<Ref<boolean>>
  load(): Promise<void>
}

/** The parts of one order. `waitFor` keeps it from being placed while one is read. */
export function createOrderParts(waitFor: (work: Promise<void>) => Promise<void>) {
  /** What nobody has answered, to be asked again before the order is placed. What the server has refused to tell, it can go without. */
  const unanswered = new Set<OrderPart['load']>()

  /** Adds a part, to be read by its `load`. Where the server refuses to tell it, what was known before stays. */
  function needs<Value>(ask: () => Promise<ApiResponse<Value>>, take: (value: Value) => unknown): OrderPart {
    const lost = ref(false)
    const reads = createTicket()
    const load = () => waitFor(read())

    async function read() {
      const isLatest = reads.take()
      let isRefused = false
      const answer = await ask().catch((failure) => { isRefused = isRefusal(failure) })
      if (!isLatest()) return
      lost.value = !answer
      if (answer || isRefused) unanswered.delete(load)
      else unanswered.add(load)
      if (answer) await take(answer.data)
    }

    onScopeDispose(() => {
      reads.take()
      unanswered.delete(load)
    })
    registerRead(() => lost.value, load)
    return { lost, load }
  }

  return { needs, unanswered }
}
