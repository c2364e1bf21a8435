import { ref, watch } from 'vue'
import { getAddressList, type ListedAddress } from '@/api/member'
import { createTicket } from '@/utils/async'
import { getToken } from '@/utils/currentPage'
import { reloadOnShow } from './reloadOnShow'

/** The member's addresses, read whenever the page shows; with `isWanted`, only while that says so. */
export function useAddressList(isWanted = () => true) {
  const addresses = ref<ListedAddress[]>()
  const failed = ref(false)
  const reads = createTicket()

  async function load() {
    if (!getToken() || !isWanted()) return
    const isLatest = reads.take()
    failed.value = false
    const list = await getAddressList().then(({ data }) => data ?? [], () => undefined)
    if (!isLatest()) return
    // A list that is shown already stays when it can't be read again.
    if (list) addresses.value = list
    else failed.value = !addresses.value
  }
  reloadOnShow(load)
  // The next member must not see them.
  watch(getToken, () => {
    reads.take()
    addresses.value = undefined
  })

  return { addresses, failed, load }
}
