import { onLoad } from '@dcloudio/uni-app'
import { computed, ref } from 'vue'
import { getPetAiDataSource, type PetProfile } from '../../api'
import { answerOf } from '../../utils/errors'
import { leaveSoon } from '../../utils/leave'
import { checkPetForm, newPetForm, petFormOf, type PetForm, type PetFormErrors } from '../../utils/petForm'
import { markPetListStale } from '../../utils/petSelection'
import { createWrite } from '@/hooks/createWrite'
import { holdsAll, lookFor } from '@/hooks/lookFor'
import { usePageForm } from '@/hooks/usePageForm'
import { markPage } from '@/routing/currentPage'
import { showToast } from '@/utils/toast'

/** Names all of the member's pets. */
const PETS = '/addon/pet_ai/pages/pet-life/index'

/** The pet that is added, changed or deleted. */
export function usePetForm() {
  const source = getPetAiDataSource()
  /** 0 for a new pet. */
  const petId = ref(0)
  const errors = ref<PetFormErrors>({})

  let isOnTop = () => true

  onLoad((query) => {
    petId.value = Math.max(0, Number(query?.pet_id) || 0)
    isOnTop = markPage()
  })

  /** The pages below show the pets as they were, also when nobody knows how it ended. */
  const write = <Reply>(work: Promise<Reply>, failureText: string) => answerOf(work, failureText).finally(markPetListStale)

  function leave(told: string) {
    uni.showToast({ title: told, icon: 'success' })
    leaveSoon(600, isOnTop)
  }

  async function add(pet: PetForm) {
    const added = await source.addPet(pet)
    return added && makeDefault(added)
  }

  /** The pet is there, whether or not it could be made the default one. */
  async function makeDefault(pet: PetProfile) {
    await source.setDefaultPet(pet.id).catch(() => {})
    return pet
  }

  const findNew = lookFor(async (pet: PetForm) => {
    const added = (await source.listPets({ silentFailure: true })).find(stored => holdsAll(stored, pet))
    return added ? makeDefault(added) : false
  })

  const form = usePageForm<PetForm, { pet?: PetProfile }, PetProfile | null>({
    name: () => `pet:${petId.value}`,
    entries: newPetForm(),
    async read() {
      if (!petId.value) return {}
      const pet = (await source.listPets()).find(({ id }) => id === petId.value)
      if (pet) return { pet }
      showToast('宠物档案不存在')
      leaveSoon(800, isOnTop)
      return null
    },
    fill: ({ pet }) => (pet ? petFormOf(pet) : {}),
    together: ['species', 'breedCode', 'breedDisplayName', 'breedId', 'breedStatus'],
    check(pet) {
      errors.value = checkPetForm(pet)
      return Object.values(errors.value)[0]
    },
    send: pet => (petId.value ? write(source.updatePet(petId.value, pet), '保存失败') : write(add(pet), '保存失败，请重试')),
    // Changes can be sent again without harm.
    isDone: async pet => !petId.value && findNew(pet),
    records: PETS,
    sent: () => leave('档案已保存'),
  })

  const removal = createWrite<void, true>({
    name: () => `pet:${petId.value}:delete`,
    send: () => write(source.deletePet(petId.value).then(() => true), '删除失败'),
    isDone: async () => !(await source.listPets({ silentFailure: true })).some(({ id }) => id === petId.value),
    records: PETS,
  })

  async function remove() {
    const outcome = await removal.run()
    if (outcome.end === 'done' && outcome.here) leave('档案已删除')
  }

  return {
    form, petId, errors, remove,
    /** What is being written. After a success it stands until the page is left. */
    working: computed(() => (removal.busy.value ? 'delete' : form.busy ? 'save' : '')),
  }
}
