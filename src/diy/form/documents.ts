import { translate } from '@/locale'
import { failureText } from '@/platform/call'
import { hasDocuments, openDocuments } from '@/platform/documents'
import { uploadDocument } from '@/utils/image'
import { chooseImages } from '@/utils/mediaPicker'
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

/** Sends a picked file and gives what a form keeps of it; nothing when it failed, which the member has been told. */
export async function sendDocument({ path, name }: Picked): Promise<StoredFile | undefined> {
  const url = await uploadDocument({ filePath: path, name: 'file' }).then(({ data }) => data.url, () => '')
  return url ? { url, name: name ?? translate('upload.picture') } : undefined
}
