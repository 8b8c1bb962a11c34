import { posix } from 'node:path'

export const MAX_AUDIO_BYTES = 5 * 1024 * 1024

export const AUDIO_CONTENT_TYPES_BY_EXTENSION: ReadonlyMap<string, string> = new Map([
  ['.mp3', 'audio/mpeg'],
  ['.wav', 'audio/wav'],
  ['.ogg', 'audio/ogg'],
])

export const ALLOWED_EXTENSIONS: ReadonlySet<string> = new Set(AUDIO_CONTENT_TYPES_BY_EXTENSION.keys())

const ALLOWED_CONTENT_TYPES = new Set([
  'audio/mpeg',
  'audio/mp3',
  'audio/wav',
  'audio/wave',
  'audio/x-wav',
  'audio/ogg',
  'application/ogg',
  'application/octet-stream',
])

export const TOO_LARGE = 'Audio file is too large.'
export const TYPE_NOT_ALLOWED = 'Audio file type is not allowed.'

export const ADPCM_NOT_PLAYED = "Browsers can't play ADPCM sounds. Save it as MP3 or as a plain WAV first."

const TEXT = /^[^\p{Cc}\uFFFD]+$/u
const OTHER_FORMAT = /^(\x89PNG|\xff\xd8\xff|GIF8|%PDF|PK|MZ)/

export function validateContentType(contentType: string): boolean {
  const mediaType = contentType.split(';')[0]!.trim().toLowerCase()
  return !mediaType || ALLOWED_CONTENT_TYPES.has(mediaType)
}

export function extensionFromUrlOrName(text: string): string {
  // "Take: 2.mp3" parses as an address too, but one without a host.
  const url = URL.parse(text)
  return posix.extname(url?.host ? url.pathname : text).toLowerCase()
}

/**
 * An error page or a renamed picture. We look for what can't be a sound and not for what is one: browsers play
 * clips that were cut mid-frame or sit in another container than their name says.
 */
export function isPlainlyNoAudio(bytes: Buffer): boolean {
  const head = bytes.subarray(0, 512)
  // Streaming holds back a character that the cut has halved.
  const text = new TextDecoder().decode(head, { stream: true }).replace(/[\t\r\n]/g, ' ')
  return TEXT.test(text) || OTHER_FORMAT.test(head.toString('latin1'))
}

/** The one kind of WAV that old sound effects come in and no browser plays. */
export function isAdpcm(bytes: Buffer): boolean {
  const format = bytes.subarray(0, 512).indexOf('fmt ')
  const isWav = bytes.toString('latin1', 0, 4) === 'RIFF' && format > 0 && bytes.length > format + 10
  return isWav && [0x02, 0x11].includes(bytes.readUInt16LE(format + 8))
}
