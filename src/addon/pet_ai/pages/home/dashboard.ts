import { getPetAiDataSource } from '../../api'
import { pickDefaultPet } from '../../utils/petSelection'
import { usePageRecord } from '@/hooks/usePageRecord'
import { getToken } from '@/routing/currentPage'

const OPEN = ['OBSERVING', 'ONGOING', 'WORSENED']

/** What the assistant's home tells: the pet, and what is to be watched about it. Guests have none here. */
export function usePetDashboard() {
  const source = getPetAiDataSource()
  const pet = usePageRecord(async () => (getToken() ? pickDefaultPet(await source.listPets()) : null), { open: true })
  const followUp = usePageRecord(async () => {
    const events = pet.value ? await source.listTimelineEvents(pet.value.id) : []
    return events.find(({ status }) => OPEN.includes(status)) ?? null
  }, { open: true, filter: () => pet.value?.id })
  return { pet, followUp }
}
