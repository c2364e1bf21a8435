import { defineStore } from 'pinia'
import { fetchAiMemberSummary } from '../api'
import type { CardSummary } from '@/api/cards'
import { serverNow } from '@/utils/clock'
import { takeIdentity, type LoginIdentity } from '@/stores/identity'

const FRESH_MS = 60_000

/** What the member's AI cards unlock, remembered for a minute so that not every tap has to ask. */
export const useCardSummaryStore = defineStore('aiCardSummary', () => {
  let known: { summary: CardSummary; at: number; identity: LoginIdentity } | null = null

  /** Null when it can't be read. */
  async function read(): Promise<CardSummary | null> {
    const at = serverNow()
    if (known && at - known.at < FRESH_MS && known.identity.holds()) return known.summary
    known = null
    const identity = takeIdentity()
    const summary = await fetchAiMemberSummary().then(({ data }) => data, () => null)
    if (typeof summary !== 'object' || !summary || !identity.holds()) return null
    known = { summary, at, identity }
    return summary
  }

  /** Call it where the member may get a card: they come back and expect to use it at once. */
  function forget() {
    known = null
  }

  return { read, forget }
})
