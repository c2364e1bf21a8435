import { computed, ref, type Ref } from 'vue'
import { getPetAiDataSource, type PetProfile } from '@/addon/pet_ai/api'
import { leaveSoon } from '@/addon/pet_ai/utils/leave'
import type { PetForm } from '@/addon/pet_ai/utils/petForm'
import { markPetListStale } from '@/addon/pet_ai/utils/petSelection'
import { createWrite } from '@/hooks/createWrite'
import { markPage } from '@/utils/currentPage'
import { showToast } from '@/utils/toast'

type Work = 'save' | 'delete'

const doneTexts = { save: '档案已保存', delete: '档案已删除' }

/** Saves or deletes a pet, once, and leaves the page. The id is 0 for a new pet. */
export function usePetWrites(petId: Ref<number>, form: Ref<PetForm>) {
  const source = getPetAiDataSource()
  const work = ref<Work>('save')
  /** After a success it stands until the page is left. */
  const working = computed(() => (busy.value ? work.value : ''))

  const { busy, run } = createWrite<Work, PetProfile | null>({
    name: () => `pet:${petId.value}`,
    send: async work => ({ code: 1, msg: '', data: await (work === 'save' ? store() : source.deletePet(petId.value).then(() => null)) }),
    isDone,
    records: '/addon/pet_ai/pages/home/index',
  })

  function store() {
    const pet = { ...form.value, name: form.value.name.trim() }
    return petId.value ? source.updatePet(petId.value, pet) : source.addPet(pet)
  }

  async function isDone(work: Work) {
    // A change can be sent again without harm.
    if (work === 'save' && petId.value) return false
    const pets = await source.listPets({ silentFailure: true })
    if (work === 'delete') return pets.some(({ id }) => id === petId.value) ? false : null
    const { name, species, birthDate } = form.value
    return pets.find(pet => pet.name === name.trim() && pet.species === species && pet.birthDate === birthDate) ?? false
  }

  async function write(wanted: Work) {
    if (busy.value) return
    const isOnTop = markPage()
    work.value = wanted
    const outcome = await run(wanted)
    // The pages below show the pets as they were.
    markPetListStale()
    if (outcome.end === 'done') {
      // The pet is there, whether or not it could be made the default one.
      if (!petId.value && outcome.data) await source.setDefaultPet(outcome.data.id).catch(() => {})
      if (!outcome.here) return
      uni.showToast({ title: doneTexts[wanted], icon: 'success' })
      leaveSoon(600, isOnTop)
    } else if (outcome.end === 'refused' && !outcome.msg) {
      showToast(wanted === 'delete' ? '删除失败' : petId.value ? '保存失败' : '保存失败，请重试')
    }
  }

  return { working, write }
}
