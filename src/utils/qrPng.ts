import { encode } from 'uqr'

export interface QrPngOptions {
  /** Pixels to a module. */
  scale?: number
  /** Modules of white around the code. */
  quietZone?: number
  errorCorrectionLevel?: 'L' | 'M' | 'Q' | 'H' | ''
}

/** A text as the picture of its QR code: a PNG file as base64 text, or why there is none. */
export function renderQrPng(text: string, { scale = 4, quietZone = 2, errorCorrectionLevel }: QrPngOptions = {}): { base64: string; error: string } {
  try {
    const { size, data } = encode(text, { ecc: errorCorrectionLevel || 'L', border: 0 })
    const file = pngOf(size, (row, column) => data[row]![column]!, Math.max(1, scale), Math.max(0, quietZone))
    return { base64: uni.arrayBufferToBase64(file.buffer), error: '' }
  } catch (failure) {
    return { base64: '', error: textOf(failure) }
  }
}

function textOf(failure: unknown) {
  const { message, stack = '' } = (failure ?? {}) as Partial<Error>
  const calls = stack.split('\n').slice(1, 3).join(' | ').trim()
  return `${message || String(failure ?? '') || '未知错误'}${calls && ` @ ${calls}`}`.slice(0, 160)
}

/** One bit a pixel, 1 for white; each row begins with the byte for "no filter". */
function pngOf(size: number, isDark: (row: number, column: number) => boolean, scale: number, quietZone: number) {
  const side = (size + 2 * quietZone) * scale
  const rowBytes = 1 + Math.ceil(side / 8)
  const pixels = new Uint8Array(side * rowBytes).fill(255)
  for (let y = 0; y < side; y++) {
    pixels[y * rowBytes] = 0
    const row = Math.floor(y / scale) - quietZone
    if (row < 0 || row >= size) continue
    for (let x = quietZone * scale; x < side - quietZone * scale; x++) {
      if (isDark(row, Math.floor(x / scale) - quietZone)) pixels[y * rowBytes + 1 + (x >> 3)]! &= ~(128 >> (x & 7))
    }
  }
  return joined([
    [137, 80, 78, 71, 13, 10, 26, 10],
    chunk('IHDR', [...int32(side), ...int32(side), 1, 0, 0, 0, 0]),
    chunk('IDAT', stored(pixels)),
    chunk('IEND', []),
  ])
}

type Bytes = ArrayLike<number>

const int32 = (value: number) => [value >>> 24, (value >>> 16) & 255, (value >>> 8) & 255, value & 255]

function joined(parts: Bytes[]) {
  const all = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let end = 0
  for (const part of parts) {
    all.set(part, end)
    end += part.length
  }
  return all
}

function chunk(type: string, data: Bytes) {
  const body = joined([Array.from(type, letter => letter.charCodeAt(0)), data])
  return joined([int32(data.length), body, int32(crc32(body))])
}

function crc32(bytes: Uint8Array) {
  let crc = -1
  for (const byte of bytes) {
    crc ^= byte
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 && 0xedb88320)
  }
  return ~crc
}

const BLOCK = 65_535

/** A zlib stream that holds the data as it is: a code is so small that packing it isn't worth a library. */
function stored(data: Uint8Array) {
  const parts: Bytes[] = [[0x78, 0x01]]
  for (let from = 0; from < data.length; from += BLOCK) {
    const { length } = data.subarray(from, from + BLOCK)
    const isLast = from + length === data.length
    parts.push([isLast ? 1 : 0, length & 255, length >> 8, ~length & 255, (~length >> 8) & 255], data.subarray(from, from + length))
  }
  return joined([...parts, int32(adler32(data))])
}

function adler32(data: Uint8Array) {
  let [low, high] = [1, 0]
  for (const byte of data) {
    low = (low + byte) % 65_521
    high = (high + low) % 65_521
  }
  return high * 65_536 + low
}
