import { serverNow } from '@/utils/clock'
import type { PetProfile } from './records'

export type PetSelection =
  | { kind: 'not-requested' }
  | { kind: 'found'; pet: PetProfile }
  /** `petId` is 0 when what was asked for is no id at all. */
  | { kind: 'not-found'; petId: number }

export const petNotFoundText = '宠物不存在或已被删除，请返回重新选择宠物。'

export class PetNotFoundError extends Error {
  override name = 'PetNotFoundError'

  constructor(readonly petId: number) {
    super(petNotFoundText)
  }
}

/** Finds the pet that a page's query names; 0 and the empty text name none. */
export function resolvePetSelection(pets: PetProfile[], requested: string | number | null | undefined): PetSelection {
  const id = Number(requested ?? 0)
  if (id === 0) return { kind: 'not-requested' }
  if (!Number.isInteger(id) || id < 0) return { kind: 'not-found', petId: 0 }
  const pet = pets.find(pet => pet.id === id)
  return pet ? { kind: 'found', pet } : { kind: 'not-found', petId: id }
}

export const pickDefaultPet = (pets: PetProfile[]): PetProfile | null => pets.find(pet => pet.isDefault) ?? pets[0] ?? null

/** The pet to work on: the one asked for, else the default one; null without pets. */
export function requirePetSelection(pets: PetProfile[], requested: string | number | null | undefined): PetProfile | null {
  const selection = resolvePetSelection(pets, requested)
  if (selection.kind === 'not-found') throw new PetNotFoundError(selection.petId)
  return selection.kind === 'found' ? selection.pet : pickDefaultPet(pets)
}

/** Tells pages below that hold a list of pets to read it again. */
export function markPetListStale() {
  try {
    uni.setStorageSync('pet-ai:pet-list-stale', serverNow())
  } catch {
    // Then they show the old list until they are opened afresh.
  }
}
