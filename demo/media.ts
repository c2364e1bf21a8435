import { readdirSync, readFileSync } from 'node:fs'
import type { Call } from './kit'

const folder = new URL('clips/', import.meta.url)
/** Short films, by name: "park-run.webm". */
const clips = Object.fromEntries(readdirSync(folder).map(name => [name, new Blob([readFileSync(new URL(name, folder))], { type: 'video/webm' })]))

const RATE = 8000

/** A cheerful tune of three seconds, as an uncompressed sound file. */
function tune() {
  const notes = [523, 659, 784, 1047, 784, 659, 523, 0]
  const length = RATE * 3
  const head = Buffer.alloc(44)
  head.write('RIFF')
  head.writeUInt32LE(36 + length, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(RATE, 24)
  head.writeUInt32LE(RATE, 28)
  head.writeUInt16LE(1, 32)
  head.writeUInt16LE(8, 34)
  head.write('data', 36)
  head.writeUInt32LE(length, 40)
  const waves = Uint8Array.from({ length }, (_, at) => {
    const note = Math.floor(at / length * notes.length)
    const fading = 1 - (at / length * notes.length - note)
    return 128 + 60 * fading * Math.sin(at / RATE * Math.PI * 2 * notes[note]!)
  })
  return new Blob([head, waves], { type: 'audio/wav' })
}

/** The film or sound at an address; any name gives one. */
export function mediaAt(path: string): Blob | undefined {
  if (/\.(mp3|wav|m4a|aac|ogg)$/i.test(path)) return tune()
  if (/\.(mp4|webm|mov)$/i.test(path)) return clips[path.split('/').at(-1)!] ?? Object.values(clips)[0]
}

/** A file, or the part of it that the call asks for: players jump in a film by that. */
export function fileAnswer(call: Call, file: Blob) {
  // Members upload them: what is opened as a page of its own must run no script under the shop's address.
  const headers = { 'content-type': file.type, 'accept-ranges': 'bytes', 'content-security-policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'", 'x-content-type-options': 'nosniff' }
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(call.req.header('range') ?? '') ?? []
  if (!from) return new Response(file, { headers })
  const part = file.slice(Number(from), to ? Number(to) + 1 : file.size)
  return new Response(part, { status: 206, headers: { ...headers, 'content-range': `bytes ${from}-${Number(from) + part.size - 1}/${file.size}` } })
}
