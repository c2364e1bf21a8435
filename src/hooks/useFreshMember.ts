import { computed, ref } from 'vue'
import { useMemberStore } from '@/stores/member'
import { registerRead } from './pageReads'
import { reloadOnShow } from './reloadOnShow'

/** The logged-in member with what they hold, read anew on every show of the page; what was known stays until it has come. */
export function useFreshMember() {
  const store = useMemberStore()
  /** Whether the last reading has brought them; nothing while one is under way. */
  const isRead = ref<boolean>()

  async function load() {
    isRead.value = undefined
    isRead.value = !!await store.getMemberInfo(null, true)
  }
  reloadOnShow(load)
  const isUnread = () => !!store.token && isRead.value === false
  registerRead(isUnread, load, isUnread)

  return {
    member: computed(() => store.info),
    /** The same for what they hold: absent where it couldn't be read anew. */
    holdings: computed(() => store.holdings),
    /** There is nobody to show, and nobody on the way. */
    failed: computed(() => !store.info && isRead.value === false),
    load,
  }
}
