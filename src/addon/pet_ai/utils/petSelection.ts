import { serverNow } from '@/utils/clock'
import type { PetProfile } from './records'

export const petNotFoundText = '宠物不存在或已被删除，请返回重新选择宠物。'

export const pickDefaultPet = (pets: PetProfile[]): PetProfile | null => pets.find(pet => pet.isDefault) ?? pets[0] ?? null

export interface PetSelection {
  pet?: PetProfile
  /** "missing": the pet that was asked for isn't among them; "empty": there is none at all. */
  state: 'success' | 'missing' | 'empty'
}

/** The pet that a page's query names, else the default one; 0 and the empty text name none. */
export function resolvePetSelection(pets: PetProfile[], requested: string | number | null | undefined): PetSelection {
  const id = Number(requested ?? 0)
  const pet = id === 0 ? pickDefaultPet(pets) : pets.find(pet => pet.id === id)
  return pet ? { pet, state: 'success' } : { state: pets.length ? 'missing' : 'empty' }
}

/** Notes when the member's pets changed last. Every page reads them when it shows, so none of them needs it. */
export function markPetListStale() {
  try {
    uni.setStorageSync('pet-ai:pet-list-stale', serverNow())
  } catch {
    // Without room for it nobody misses it.
  }
}
