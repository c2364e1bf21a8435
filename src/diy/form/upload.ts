import { failureText } from '@/platform/call'
import { hasDocuments, openDocuments } from '@/platform/documents'
import { translate } from '@/locale'
import { uploadDocument, uploadImage, uploadVideo } from '@/utils/image'
import { chooseImages, chooseVideo } from '@/utils/mediaPicker'
import { showToast } from '@/utils/toast'
import type { ControlSetup, StoredFile } from './fields'

interface Picked { path: string; size: number; name?: string }

async function pickDocuments(count: number): Promise<Picked[]> {
  if (!hasDocuments()) return chooseImages({ count })
  return openDocuments(count).catch((failure: unknown) => {
    if (!/cancel/i.test(failureText(failure))) showToast(translate('uploadFileNotReadable'))
    return []
  })
}

/** What the member picked; none when they turned back. */
export const pickers: Record<NonNullable<ControlSetup['file']>, (count: number) => Promise<Picked[]>> = {
  image: count => chooseImages({ count }),
  video: async () => [await chooseVideo()].flatMap(video => video ?? []),
  document: pickDocuments,
}

const senders = { image: uploadImage, video: uploadVideo, document: uploadDocument }

/** Sends a picked file and gives what a form keeps of it; nothing when it failed, which the member has been told. */
export async function send(kind: keyof typeof senders, { path, size, name }: Picked): Promise<string | StoredFile | undefined> {
  const url = await senders[kind]({ filePath: path, name: 'file', ...(kind === 'image' && { size }) }).then(({ data }) => data.url, () => '')
  if (!url) return undefined
  return kind === 'document' ? { url, name: name ?? translate('diyForm.picture') } : url
}
