import { translate } from '@/locale'
import { failureText } from '@/platform/call'
import { hasDocuments, openDocuments } from '@/platform/documents'
import { chooseImages } from '@/utils/mediaPicker'
import { markPicked } from '@/utils/picked'
import { showToast } from '@/utils/toast'
import type { StoredFile } from './fields'

interface Picked { path: string; name?: string }

/** What the member picked, pictures where the phone opens no other files; none when they turned back. */
export async function chooseDocuments(count: number): Promise<Picked[]> {
  if (!hasDocuments()) return chooseImages({ count })
  return openDocuments(count).catch((failure: unknown) => {
    if (!/cancel/i.test(failureText(failure))) showToast(translate('uploadFileNotReadable'))
    return []
  })
}

/** What a form keeps of a picked file until it has arrived. */
export const keepDocument = ({ path, name }: Picked): StoredFile => ({ url: markPicked(path), name: name ?? translate('upload.picture') })
