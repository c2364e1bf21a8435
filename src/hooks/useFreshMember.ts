import { computed, ref } from 'vue'
import { useMemberStore } from '@/stores/member'
import { reloadOnShow } from './reloadOnShow'

/** The logged-in member with what they hold, read anew on every show of the page; what was known stays until it has come. */
export function useFreshMember() {
  const store = useMemberStore()
  const answered = ref(false)

  async function load() {
    answered.value = false
    await store.getMemberInfo(null, true)
    answered.value = true
  }
  reloadOnShow(load)

  return {
    member: computed(() => store.info),
    /** The same for what they hold: absent where it couldn't be read anew. */
    holdings: computed(() => store.holdings),
    /** There is nobody to show, and nobody on the way. */
    failed: computed(() => !store.info && answered.value),
    load,
  }
}
