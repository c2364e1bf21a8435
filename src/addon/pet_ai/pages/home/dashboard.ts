import type { PetAiDataSource, PetProfile, TimelineEvent } from '@/addon/pet_ai/api'
import { pickDefaultPet } from '@/addon/pet_ai/utils/petSelection'
import { createTicket } from '@/utils/async'
import { getToken } from '@/utils/currentPage'

const OPEN = ['OBSERVING', 'ONGOING', 'WORSENED']

/** What the assistant's home tells. Whatever nobody has answered yet is undefined; null says that there is none. */
export class PetDashboard {
  pet: PetProfile | null | undefined
  followUp: TimelineEvent | null | undefined
  /** The last read didn't come to its end; what stood there still stands. */
  failed = false
  private login: string | undefined
  private readonly reads = createTicket()

  constructor(private readonly source: PetAiDataSource) {}

  async load() {
    const isLatest = this.reads.take()
    this.failed = false
    const login = getToken()
    if (login !== this.login) {
      // Guests have no pets here, and another member has others.
      this.pet = this.followUp = login ? undefined : null
      this.login = login
    }
    if (!login) return
    try {
      const pet = pickDefaultPet(await this.source.listPets())
      if (!isLatest()) return
      if (pet?.id !== this.pet?.id) this.followUp = undefined
      this.pet = pet
      const events = pet ? await this.source.listTimelineEvents(pet.id) : []
      if (isLatest()) this.followUp = events.find(({ status }) => OPEN.includes(status)) ?? null
    } catch {
      if (isLatest()) this.failed = true
    }
  }
}
