import { Hash } from 'fast-sha256'
import { fileSize, readAsBase64 } from '@/platform/files'

/** A phone can't hold a whole package in memory. */
const PART_BYTES = 1024 * 1024

/** SHA-256 of a local file, in hexadecimal digits. */
export async function digestOfFile(filePath: string): Promise<string> {
  const size = await fileSize(filePath)
  const hash = new Hash()
  for (let read = 0; read < size;) {
    const part = new Uint8Array(uni.base64ToArrayBuffer(await readAsBase64(filePath, PART_BYTES, read)))
    if (!part.length) throw new Error(`unreadable from byte ${read} on: ${filePath}`)
    hash.update(part)
    read += part.length
  }
  return Array.from(hash.digest(), byte => byte.toString(16).padStart(2, '0')).join('')
}
