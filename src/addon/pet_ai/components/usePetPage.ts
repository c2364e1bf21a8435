import { onLoad } from '@dcloudio/uni-app'
import { computed, reactive, ref, watch } from 'vue'
import { getPetAiDataSource, type PetProfile } from '../api'
import { resolvePetSelection, type PetSelection } from '../utils/petSelection'
import { useMemberPage } from '@/hooks/useMemberPage'
import { usePageRecord, type PageRecordOptions } from '@/hooks/usePageRecord'
import { getCurrentPage, getToken, type LoadQuery } from '@/routing/currentPage'
import type { PageParam } from '@/routing/navigation'

export interface PetPage {
  readonly pets: PetProfile[]
  /** The one that the address names or the member has turned to, else the default one. */
  readonly pet?: PetProfile
  readonly state: 'loading' | 'failed' | PetSelection['state']
  /** The server's own words, where it has refused to name the pets. */
  readonly refusal: string
  changePet(petId: number): void
}

interface PetPageOptions {
  /** Takes what the address says beside the pet; runs again for another member. */
  open?: (query: LoadQuery) => void
  /** What the page opens with after a login, beside its pet. */
  param?: () => PageParam
  /** Guests see it, too, without any pet. */
  guests?: boolean
}

/** A page about one of the member's pets, for `PetPageFrame` to draw. Guests are led to the login and back, unless it is for them, too. */
export function usePetPage({ open, param, guests = false }: PetPageOptions = {}): PetPage {
  const source = getPetAiDataSource()
  const requested = ref<string | number>()
  /** The page would like to show that pet, but does with another one: it has been deleted since, or belongs to whoever was logged in before. */
  let isWish = false
  let hasOpened = false
  if (guests) {
    onLoad((query) => { requested.value = query?.pet_id })
    // Whoever comes next has other pets.
    watch(getToken, () => { requested.value = undefined }, { flush: 'sync' })
  } else useMemberPage((query) => {
    isWish = hasOpened || !!query.after_login
    hasOpened = true
    requested.value = query.pet_id
    open?.(query)
  }, () => ({ ...getCurrentPage().params, ...(requested.value && { pet_id: requested.value }), ...param?.(), after_login: 1 }))

  const list = usePageRecord(async () => ({ pets: getToken() ? await source.listPets() : [] }), { open: guests, settles: true })
  const selection = computed(() => list.value && resolvePetSelection(list.value.pets, requested.value))
  const pet = computed(() => selection.value?.pet)
  watch(selection, (found) => {
    if (found?.pet) {
      // The page stays with its pet, also when another one becomes the default.
      requested.value = found.pet.id
      isWish = true
    } else if (found?.state === 'empty' || (found && isWish)) {
      // Whoever had none, or has deleted the last one, comes back to the next one.
      requested.value = undefined
    }
  }, { flush: 'sync' })

  return reactive({
    pets: computed(() => list.value?.pets ?? []),
    pet,
    state: computed(() => selection.value?.state ?? (list.failed ? 'failed' : 'loading')),
    refusal: computed(() => list.refusal),
    changePet: (petId: number) => { requested.value = petId },
  }) as PetPage
}

/** Something that a page shows of its pet: with another one it goes at once, and a late answer stands under no other name. */
export const usePetRecord = <Value extends object>(
  page: PetPage,
  read: (pet: PetProfile) => Promise<Value>,
  options: Pick<PageRecordOptions, 'once' | 'outdated'> = {},
) => usePageRecord(async () => (page.pet ? read(page.pet) : null), { ...options, filter: () => page.pet?.id })
