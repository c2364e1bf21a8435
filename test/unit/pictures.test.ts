/*
 * Takes pictures from a local path to the upload call, with the files, the compressor and parts of
 * the uni API played by doubles. A picture that is large, of unknown size or of another format is
 * compressed first, and a file without an ending gets one from its leading bytes. The tests judge
 * this by the names that reach uni.uploadFile and by the recorded compression passes. The doubles
 * share sizes, passes and shrinksTo, which are reset before each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { compressImageToLimit, uploadImage } from '@/utils/image'
import { normalizeUploadImage } from '@/utils/imageFormat'
import { apiClient, path } from '@/utils/request'
import { android, playAndroid } from './support/android'
import { phone } from './support/phone'

const JPEG = [0xff, 0xd8, 0xff, 0xe0]
const PNG = [0x89, 0x50, 0x4e, 0x47]
/**
 * A sound can begin with the same bytes, so they alone don't prove a picture.
 */
const WEBP = [0x52, 0x49, 0x46, 0x46]

/** Bytes of a picture by its path, and what each compression pass was asked for and makes of it. */
let sizes: Record<string, number>
let passes: { src: string; width: string; quality: number }[]
/**
 * A queue with one result size for each pass. Once it is empty, the compressor fails.
 */
let shrinksTo: number[]

beforeEach(() => {
  playAndroid()
  sizes = {}
  passes = []
  shrinksTo = []
  Object.assign(uni, {
    // A path without an entry reports 0 bytes, which the code under test treats as an unknown
    // size.
    getFileInfo: ({ filePath, success }: { filePath: string; success: (info: object) => void }) =>
      success({ size: sizes[filePath] ?? 0 }),
    getImageInfo: ({ success }: { success: (info: object) => void }) => success({ width: 4000, height: 3000 }),
  })
  Object.assign(plus, {
    zip: {
      compressImage({ src, dst, width, quality }: Record<string, string>, done: (result: object) => void, fail: () => void) {
        passes.push({ src, width, quality: Number(quality) })
        if (!shrinksTo.length) return fail()
        // The result becomes a file of its own with bytes and a size, because the steps after
        // compression read both.
        android.files[dst] = JPEG
        sizes[dst] = shrinksTo.shift()!
        done({ target: dst })
      },
    },
  })
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

/** The name under which the picture reached the server. */
const sentNames = async (send: Promise<unknown>) => {
  const sent: string[] = []
  const { uploadFile } = uni
  Object.assign(uni, {
    uploadFile: (options: UniApp.UploadFileOption) => {
      sent.push(String(options.filePath))
      return uploadFile(options)
    },
  })
  // Some uploads are meant to be refused. Their rejection is swallowed, and the empty list tells
  // the result.
  await send.catch(() => {})
  Object.assign(uni, { uploadFile })
  return sent
}

describe('the format of an upload', () => {
  // Only a name without an ending leads to a copy. A named format goes as it is, and so does a
  // file that can't be read.
  it.each([
    ['a PNG without an ending', 'temp/1', PNG, /^_doc\/lys_upload_.*\.png$/],
    ['a JPEG without an ending', 'temp/2', JPEG, /\.jpg$/],
    ['one that names its format', 'temp/3.webp', WEBP, /^temp\/3\.webp$/],
    ['one that can\'t be read', 'gone', undefined, /^gone$/],
  ])('%s', async (_name, file, head, sentAs) => {
    if (head) android.files[file] = head
    expect(await sentNames(apiClient.upload(path`file/image`, { filePath: file }))).toEqual([expect.stringMatching(sentAs)])
  })

  it('a WebP without an ending is refused and not sent', async () => {
    android.files['temp/4'] = WEBP
    expect(await sentNames(apiClient.upload(path`file/image`, { filePath: 'temp/4' }))).toEqual([])
    expect(phone.toasts()).toEqual(['图片格式不支持，请选择 JPG/PNG/GIF 格式的图片'])
  })

  it('a sound begins like a WebP and is sent as it is', async () => {
    android.files['temp/5'] = WEBP
    expect(await sentNames(apiClient.upload(path`file/audio`, { filePath: 'temp/5', fileKind: 'audio' }))).toEqual(['temp/5'])
  })

  // All three start together, so names can't rest on the time alone, and the second call for 'a'
  // has to share the first one's copy.
  it('pictures sent at the same moment keep names of their own, one sent twice is copied once', async () => {
    Object.assign(android.files, { a: PNG, b: PNG })
    const [a, b, again] = await Promise.all([normalizeUploadImage('a'), normalizeUploadImage('b'), normalizeUploadImage('a')])
    expect(a).not.toEqual(b)
    expect(again).toBe(a)
  })
})

describe('an uploaded picture', () => {
  const MB = 1024 * 1024

  // Exactly what passes unchanged is a known ending with a known size of up to 1 MB, whatever the
  // case of the ending. A size of 0 means unknown and leads to compression.
  it.each([
    ['small and of a known format: as it is', 'cat.JPG', 900_000, 0],
    ['large: smaller first', 'cat.jpg', MB + 1, 1],
    ['of another format: as a JPEG', 'cat.webp', 1000, 1],
    ['of unknown size: smaller first', 'cat.jpg', 0, 1],
  ])('%s', async (_name, filePath, size, count) => {
    shrinksTo = [500_000]
    const [sent] = await sentNames(uploadImage({ filePath, size }))
    expect(passes).toHaveLength(count)
    expect(sent).toMatch(count ? /^_doc\/lys_upload_.*\.jpg$/ : filePath)
  })

  // The limit of 9 MB is inclusive. One byte more leads to a second pass, narrower and of lower
  // quality: 1000px at 50 after 1280px at 80.
  it.each([
    ['at the limit', [9 * MB], 1],
    ['above it: once more', [9 * MB + 1, 3 * MB], 2],
  ])('%s', async (_name, results, count) => {
    shrinksTo = results
    expect(await compressImageToLimit('cat.jpg', { maxWidth: 1280 })).toMatch(/^_doc/)
    expect(passes.map(({ width, quality }) => [width, quality])).toEqual([['1280px', 80], ['1000px', 50]].slice(0, count))
  })

  it('keeps its proportions on HarmonyOS', async () => {
    vi.stubEnv('UNI_PLATFORM', 'app-harmony')
    phone.answers.compressImage = { tempFilePath: 'small' }
    expect(await compressImageToLimit('cat.jpg', { maxWidth: 1280 })).toBe('small')
    // The height is worked out from the picture's own size: 1280 × 3000 / 4000 = 960.
    expect(phone.asked('compressImage')).toMatchObject([{ compressedWidth: 1280, compressedHeight: 960 }])
  })

  it.each(['app', 'app-harmony'])('%s: one that the phone never answers for goes as it is', async (platform) => {
    vi.useFakeTimers()
    vi.stubEnv('UNI_PLATFORM', platform)
    const silent = () => {}
    Object.assign(plus, { zip: { compressImage: silent } })
    Object.assign(uni, { compressImage: silent })
    // Started under the fake clock, so that its time limit runs on that clock too. Real timers
    // return before the result is awaited.
    const sent = sentNames(uploadImage({ filePath: 'cat.jpg' }))
    await vi.advanceTimersByTimeAsync(20_000)
    vi.useRealTimers()
    expect(await sent).toEqual(['cat.jpg'])
  })

  it('that stays too large or can\'t be read is not sent, and the member is told', async () => {
    // Two sizes for two passes: 10 MB is still above the limit, so the first picture is given up.
    // The queue is then empty, and compressing the second one fails.
    shrinksTo = [20 * MB, 10 * MB]
    expect(await sentNames(uploadImage({ filePath: 'cat.jpg' }))).toEqual([])
    expect(await sentNames(uploadImage({ filePath: 'temp/heic' }))).toEqual([])
    expect(phone.toasts()).toEqual(Array(2).fill('图片处理失败，请重拍或选择较小的 JPG/PNG 图片'))
  })
})
