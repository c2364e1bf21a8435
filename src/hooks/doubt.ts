import { translate } from '@/locale'
import { readJson } from '@/utils/json'
import { recordOwner } from '@/utils/memberRecord'
import { goToPage, type NavigationMode } from '@/routing/navigation'
import { askConfirm } from '@/utils/toast'

const DOUBTS_KEY = 'openWrites'
const DAY_MS = 86_400_000

/** Holds nothing of what was sent but what the write says may be kept: some of it is secret. */
interface StoredDoubt {
  /** Empty for a guest's, which goes over to whoever logs in. */
  member: string
  name: string
  since: number
  before?: object
}

export type Doubt = ReturnType<typeof doubtAbout>

/** Whether something may have been done without the member knowing: kept on the phone by member and name, for a day. */
export function doubtAbout(name: string) {
  const member = recordOwner() ?? ''
  const isIt = (doubt: StoredDoubt) => doubt.name === name && (!doubt.member || doubt.member === member)
  const read = () => readJson<StoredDoubt[]>(uni.getStorageSync(DOUBTS_KEY), []).filter(({ since }) => Date.now() - since < DAY_MS)
  const others = () => read().filter(doubt => !isIt(doubt))
  return {
    stands: () => read().some(isIt),
    /** What was known before the first attempt. */
    before: () => read().find(isIt)?.before,
    raise: (before?: object) => uni.setStorageSync(DOUBTS_KEY, [...others(), { member, name, since: Date.now(), before }]),
    settle: () => uni.setStorageSync(DOUBTS_KEY, others()),
  }
}

/** The member looks first (false), which the phone's back key means too, or wants another attempt. */
export async function askAgain(records?: string, mode?: NavigationMode): Promise<boolean> {
  const again = await askConfirm({
    content: translate('write.askAgain'),
    confirmText: translate('write.again'),
    cancelText: records && translate('write.look'),
    danger: true,
  })
  if (!again && records) goToPage({ url: records, mode })
  return again
}
