/*
 * Checks the PNG that renderQrPng writes by taking it apart again. chunksOf splits the file and
 * verifies its checksums, then the test inflates the image data and compares each pixel row with
 * the modules that uqr gives for the same text. Options out of range must fall back to usable
 * values.
 */
import { crc32, inflateSync } from 'node:zlib'
import { encode } from 'uqr'
import { expect, it } from 'vitest'
import { renderQrPng, type QrPngOptions } from '@/utils/qrPng'

/** The chunks of a PNG file, each with a sound checksum. */
function chunksOf(base64: string) {
  const png = Buffer.from(base64, 'base64')
  expect([...png.subarray(0, 8)]).toEqual([137, 80, 78, 71, 13, 10, 26, 10])
  const chunks: Record<string, Buffer> = {}
  // A chunk is a length of 4 bytes, a type of 4, the data and a checksum of 4. The checksum covers
  // type and data but not the length, so it starts at at + 4.
  for (let at = 8; at < png.length;) {
    const end = at + 8 + png.readUInt32BE(at)
    expect(png.readUInt32BE(end)).toBe(crc32(png.subarray(at + 4, end)))
    chunks[png.toString('latin1', at + 4, at + 8)] = png.subarray(at + 8, end)
    at = end + 4
  }
  return chunks
}

it.each<[string, QrPngOptions | undefined, number, number]>([
  ['as it is drawn by default', undefined, 4, 2],
  ['without a border, in single pixels', { scale: 0, quietZone: -1 }, 1, 0],
  ['too large for one block of data', { scale: 60, errorCorrectionLevel: '' }, 60, 2],
])('a code %s', (_, options, scale, quietZone) => {
  const { data, size } = encode('LANYUSHE', { ecc: 'L', border: 0 })
  const { base64, error } = renderQrPng('LANYUSHE', options)
  const { IHDR, IDAT, IEND } = chunksOf(base64)
  // The code has 21 modules a side, so the defaults give (21 + 4) * 4 = 100 pixels and rows of 1 +
  // 13 bytes. At scale 60 it is 1500 pixels, or 283,500 bytes, more than the 65,535 a stored
  // deflate block can hold.
  const side = (size + 2 * quietZone) * scale
  expect([error, [...IHDR!], IEND!.length]).toEqual(['', [0, 0, side >> 8, side & 255, 0, 0, side >> 8, side & 255, 1, 0, 0, 0, 0], 0])

  const bits = (bytes: Buffer) => Array.from(bytes, byte => byte.toString(2).padStart(8, '0')).join('')
  const pixels = inflateSync(IDAT!)
  const rowBytes = 1 + Math.ceil(side / 8)
  expect(pixels).toHaveLength(side * rowBytes)
  for (let y = 0; y < side; y++) {
    // In the border the index falls outside the code, and what is missing there counts as light, a
    // 1 bit.
    const modules = data[Math.floor(y / scale) - quietZone] ?? []
    const row = Array.from({ length: side }, (_, x) => (modules[Math.floor(x / scale) - quietZone] ? '0' : '1')).join('')
    // Each row starts with filter byte 0, and the bits left over in its last byte are 1.
    expect(bits(pixels.subarray(y * rowBytes, (y + 1) * rowBytes))).toBe(`00000000${row.padEnd(8 * (rowBytes - 1), '1')}`)
  }
})

it('a text that fits into no code gives a short reason', () => {
  const { base64, error } = renderQrPng('long'.repeat(2000))
  expect([base64, error.length <= 160]).toEqual(['', true])
  expect(error).toMatch(/^Data too long/)
})
