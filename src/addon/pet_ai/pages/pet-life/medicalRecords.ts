import { computed, reactive, shallowRef, watch } from 'vue'
import { getPetAiDataSource, type MedicalRecord } from '../../api'
import { usePetRecord, type PetPage } from '../../components/usePetPage'
import { answerOf, tellFailure } from '../../utils/errors'
import { absoluteMediaUrl } from '../../utils/media'
import { createWrite } from '@/hooks/createWrite'
import { chooseImages, fitting, showPermissionSettingsModal } from '@/utils/mediaPicker'
import type { RequestOptions } from '@/utils/request'
import { translate } from '@/locale'
import { askConfirm, showToast } from '@/utils/toast'
import { isUnderway, markUnderway } from '@/hooks/underway'

export const medicalRecordStateLabels: Record<string, string | undefined> = {
  local: '本地草稿', uploading: '上传中', ready: '已归档', failed: '上传失败',
}

export const recordsUnreadText = '病历档案暂时无法读取，请重试。'

const MOST_PHOTOS = 3
const NOT_SAVED = '病历保存失败，草稿已保留'

interface Photo {
  /** On the phone. */
  path: string
  /** On the server, once it is there: another attempt doesn't send it again. */
  address: string
}

/** Outlives the page: who has to log in again before the photos are saved finds them on the way back. */
const draft = reactive({ petId: 0, photos: [] as Photo[], open: false })

interface Change {
  petId: number
  /** Left out, only the server's list tells what has changed. */
  made?: (before: MedicalRecord[]) => MedicalRecord[]
}

/** The latest one, for every page that shows the records: the page that has asked for it may have been left and opened again. */
const changed = shallowRef<Change>()

interface NewRecord { petId: number; addresses: string[] }
interface OldRecord { petId: number; id: string }

/** Under this name a record is busy, for `isUnderway`. */
export const medicalRecordWrite = ({ id }: Pick<MedicalRecord, 'id'>) => `medical-record:${id}`
const photosWrite = (petId: number) => `medical-photos:${petId}`

/** The medical records of the page's pet, and the photos chosen for a new one: they stay until the server has it. */
export function useMedicalRecords(page: PetPage) {
  const source = getPetAiDataSource()
  const readOf = async (petId: number, options?: RequestOptions) => (await source.listMedicalRecords?.(petId, options)) ?? []
  const records = usePetRecord(page, ({ id }) => readOf(id), { outdated: recordsUnreadText })

  // Without a pet the list of pets is on its way, as after a login.
  watch(() => page.pet?.id, (id) => { if (id && id !== draft.petId) draft.open = false })

  /** What was done shows at once, unless the member has turned to another pet. */
  watch(changed, (change) => {
    if (!change || page.pet?.id !== change.petId) return
    if (records.value && change.made) records.put(change.made(records.value))
    else void records.load()
  }, { flush: 'sync' })

  async function choose() {
    const petId = page.pet?.id
    const chosen = await chooseImages({
      count: MOST_PHOTOS,
      sizeType: ['compressed'],
      onDenied: () => showPermissionSettingsModal({
        title: '相册/相机权限未开启',
        content: '未获得相册或相机权限，无法添加病历照片，请在系统设置中手动开启后重试。',
      }),
    })
    if (!chosen.length || !petId || petId !== page.pet?.id) return
    const photos = fitting(chosen, MOST_PHOTOS, translate('upload.mostPictures', { most: MOST_PHOTOS })).map(({ path }) => ({ path, address: '' }))
    Object.assign(draft, { petId, photos, open: true })
  }

  const hasPhotos = (addresses: string[]) => {
    const wanted = addresses.map(absoluteMediaUrl).join()
    return ({ image_paths: paths }: MedicalRecord) => paths.join() === wanted
  }
  const creation = createWrite<NewRecord, MedicalRecord>({
    name: ({ petId }) => `medical-record-of:${petId}`,
    send: ({ petId, addresses }) => answerOf(source.saveMedicalRecordDraft!(petId, addresses), NOT_SAVED),
    isDone: async ({ petId, addresses }) => (await readOf(petId, { silentFailure: true })).find(hasPhotos(addresses)) ?? false,
    repeats: true,
  })

  const saving = computed(() => isUnderway(photosWrite(draft.petId)))
  async function save() {
    if (saving.value) return
    const end = markUnderway(photosWrite(draft.petId))
    await send(draft.petId, draft.photos).finally(end)
  }

  async function send(petId: number, photos: Photo[]) {
    if (!source.uploadMedicalImage || !source.saveMedicalRecordDraft) return showToast('病历上传接口暂未接入，草稿已保留')
    try {
      for (const photo of photos) photo.address ||= await source.uploadMedicalImage(photo.path)
    } catch (failure) {
      return tellFailure(failure, NOT_SAVED)
    }
    const addresses = photos.map(({ address }) => address)
    if (addresses.includes('')) return showToast(NOT_SAVED)
    const outcome = await creation.run({ petId, addresses })
    if (outcome.end !== 'done') return
    // The member may have chosen others meanwhile.
    if (draft.photos === photos) draft.open = false
    const { data: record } = outcome
    // A server that doesn't tell the record has it in its list.
    changed.value = { petId, made: record.id ? before => [record, ...before.filter(({ id }) => id !== record.id)] : undefined }
    if (outcome.here) uni.showToast({ title: '病历草稿已保存', icon: 'success' })
  }

  const removal = createWrite<OldRecord, true>({
    name: medicalRecordWrite,
    send: ({ id }) => answerOf(source.deleteMedicalRecord!(id).then(() => true), '病历删除失败，请重试'),
    isDone: async ({ petId, id }) => !(await readOf(petId, { silentFailure: true })).some(record => record.id === id),
    repeats: true,
  })

  async function remove({ id }: MedicalRecord) {
    const petId = page.pet?.id
    if (!id || !petId) return
    if (!(await askConfirm({ title: '删除病历', content: '是否删除该病历？', confirmText: '删除', danger: true }))) return
    if (!source.deleteMedicalRecord) return showToast('病历删除接口暂未接入')
    const outcome = await removal.run({ petId, id })
    if (outcome.end === 'done') {
      changed.value = { petId, made: before => before.filter(record => record.id !== id) }
      if (outcome.here) uni.showToast({ title: '病历已删除', icon: 'success' })
    } else if (outcome.end !== 'none') {
      // It may have been deleted elsewhere.
      void records.load()
    }
  }

  function cancel() {
    draft.open = false
    // Once they were sent, nobody may know whether the record is there.
    if (draft.photos.some(({ address }) => address)) void records.load()
  }

  return reactive({
    records,
    /** Whether the source has medical records at all. */
    available: !!source.listMedicalRecords,
    photos: computed(() => draft.photos.map(({ path }) => path)),
    /** The sheet with the chosen photos is open. */
    confirming: computed(() => draft.open && draft.petId === page.pet?.id),
    saving,
    choose,
    save,
    cancel,
    remove,
  })
}

export type MedicalRecords = ReturnType<typeof useMedicalRecords>
