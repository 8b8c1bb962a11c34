export interface Film {
  /** Of the square picture, in pixels. */
  size: number
  framesPerSecond: number
  /** Each is a WebP picture. */
  pictures: Buffer[]
  sampleRate: number
  /** Mono, 16 bits, as long as the pictures last. */
  samples: Buffer
}

/** One element of Matroska, of which WebM is a kind: its id, its length in four bytes, its content. */
function element(id: string, ...contents: Buffer[]): Buffer {
  const body = Buffer.concat(contents)
  const length = Buffer.alloc(4)
  length.writeUInt32BE(0x1000_0000 + body.length)
  return Buffer.concat([Buffer.from(id, 'hex'), length, body])
}

function encoded(size: number, write: (bytes: Buffer) => void): Buffer {
  const bytes = Buffer.alloc(size)
  write(bytes)
  return bytes
}

const text = (id: string, value: string) => element(id, Buffer.from(value))
const whole = (id: string, value: number) =>
  element(
    id,
    encoded(4, bytes => bytes.writeUInt32BE(value)),
  )
const real = (id: string, value: number) =>
  element(
    id,
    encoded(8, bytes => bytes.writeDoubleBE(value)),
  )

/** A key frame at the start of its cluster. */
const block = (track: number, frame: Buffer) => element('a3', Buffer.of(0x80 + track, 0, 0, 0x80), frame)

function track(number: number, type: number, codec: string, details: Buffer): Buffer {
  return element(
    'ae',
    whole('d7', number),
    whole('73c5', number),
    whole('83', type),
    text('86', codec),
    details,
  )
}

/** A WebP picture holds one key frame of VP8, so a browser encodes a minute of video in a moment. */
function frameOf(webp: Buffer): Buffer {
  const start = webp.indexOf('VP8 ') + 8
  return webp.subarray(start, start + webp.readUInt32LE(start - 4))
}

/** A video that browsers play, and seek in. */
export function toWebm({ size, framesPerSecond, pictures, sampleRate, samples }: Film): Buffer {
  const msAt = (index: number) => Math.round((index * 1000) / framesPerSecond)
  const byteAt = (index: number) => 2 * Math.round((index * sampleRate) / framesPerSecond)
  const clusters = pictures.map((picture, index) =>
    element(
      '1f43b675',
      whole('e7', msAt(index)),
      block(1, frameOf(picture)),
      block(2, samples.subarray(byteAt(index), byteAt(index + 1))),
    ),
  )
  const info = element('1549a966', whole('2ad7b1', 1_000_000), real('4489', msAt(pictures.length)))
  const tracks = element(
    '1654ae6b',
    track(1, 1, 'V_VP8', element('e0', whole('b0', size), whole('ba', size))),
    track(2, 2, 'A_PCM/INT/LIT', element('e1', real('b5', sampleRate), whole('9f', 1), whole('6264', 16))),
  )
  return Buffer.concat([
    element('1a45dfa3', text('4282', 'webm')),
    element('18538067', info, tracks, ...clusters),
  ])
}
