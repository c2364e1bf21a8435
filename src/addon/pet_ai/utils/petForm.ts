/*
 * Keeps a pet's form from its opening to its check. It starts blank or is filled from a stored
 * profile, and the check gives back one message per faulty field. Birth dates are held as text and
 * judged by the server's clock, not the phone's.
 */
import { serverNow } from '@/utils/clock'
import { parseDateText } from '@/utils/time'
import type { Gender, NeuteredStatus, PetProfile, Species } from './records'

/** What the member fills in about a pet. */
export interface PetForm {
  avatarUrl: string
  name: string
  species: Species
  breedCode: string
  breedDisplayName: string
  breedId: number | null
  breedStatus?: string
  /** 2023-05-01 */
  birthDate: string
  gender: Gender
  neuteredStatus: NeuteredStatus
  /**
   * Null until a weight is chosen; a profile without one brings 0, which the check calls out of
   * range, not missing.
   */
  weightKg: number | null
}

export const newPetForm = (): PetForm => ({
  avatarUrl: '',
  name: '',
  species: 'cat',
  breedCode: '',
  breedDisplayName: '',
  breedId: null,
  birthDate: '',
  gender: 'unknown',
  neuteredStatus: 'unknown',
  weightKg: null,
})

export const petFormOf = (pet: PetProfile): PetForm => ({
  avatarUrl: pet.avatarUrl,
  name: pet.name,
  species: pet.species,
  breedCode: pet.breedCode,
  breedDisplayName: pet.breedDisplayName === '未知品种' ? '' : pet.breedDisplayName,
  breedId: pet.breedId,
  birthDate: pet.birthDate ?? '',
  gender: pet.gender,
  neuteredStatus: pet.neuteredStatus,
  weightKg: pet.weightKg,
})

export const hasBreed = ({ breedCode, breedDisplayName }: Pick<PetForm, 'breedCode' | 'breedDisplayName'>) =>
  !!(breedCode || breedDisplayName)

export const firstBirthDate = new Date(1900, 0, 1)

export type PetFormErrors = Partial<Record<keyof PetForm, string>>

/** What is missing or wrong, in the order of the form's rows. */
export function checkPetForm(form: PetForm): PetFormErrors {
  // Trimmed for the check only: the form keeps its spaces, so whoever sends it must trim again.
  const name = form.name.trim()
  const errors: PetFormErrors = {
    name: !name
      ? '请输入宠物名称'
      : name.length < 2 ? '宠物名称至少 2 个字符' : name.length > 20 ? '宠物名称不能超过 20 个字符' : '',
    breedDisplayName: hasBreed(form) ? '' : '请选择宠物品种',
    birthDate: !form.birthDate ? '请选择出生日期' : isBirthDate(form.birthDate) ? '' : '出生日期不合法',
    weightKg: form.weightKg === null
      ? '请选择爱宠体重'
      : form.weightKg >= 0.1 && form.weightKg <= 100 ? '' : '体重应在 0.1-100 kg 之间',
  }
  // Fields with an empty message drop out, so an object without keys means that the form passes.
  return Object.fromEntries(Object.entries(errors).filter(([, text]) => text))
}

function isBirthDate(text: string) {
  const seconds = parseDateText(text)
  // Both bounds count as valid. Seconds become milliseconds here to match the two others.
  return seconds !== null && seconds * 1000 >= firstBirthDate.getTime() && seconds * 1000 <= serverNow()
}
