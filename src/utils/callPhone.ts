import { translate } from '@/locale'
import { dial } from '@/platform/phoneCall'
import { showToast } from './toast'

/** Opens the phone's dialler with a number as people write it. */
export async function callPhone(phoneNumber: string | number | undefined) {
  const text = String(phoneNumber ?? '')
  if (text) await dial(text).catch(() => showToast(translate('contact.notCalled', { phone: text })))
}
