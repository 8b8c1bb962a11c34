import { openPage } from '../browser.ts'

const WIDTH = 320
const SAMPLE_RATE = 8000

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

/** A WebP picture holds one key frame of VP8, so the browser encodes a minute of video in a moment. */
async function drawFrames(count: number): Promise<Buffer[]> {
  const page = await openPage('about:blank')
  const pictures = await page.evaluate<string[]>(`Array.from({ length: ${count} }, (_, second) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: ${WIDTH}, height: ${WIDTH} })
    const pen = canvas.getContext('2d', { alpha: false })
    pen.fillStyle = 'hsl(' + second * 12 + ' 60% 50%)'
    pen.fillRect(0, 0, canvas.width, canvas.height)
    Object.assign(pen, { fillStyle: 'white', font: '120px sans-serif' }).fillText(second, 90, 190)
    return canvas.toDataURL('image/webp', 0.8).split(',')[1]
  })`)
  await page.context().close()
  return pictures.map(picture => {
    const webp = Buffer.from(picture, 'base64')
    const start = webp.indexOf('VP8 ') + 8
    return webp.subarray(start, start + webp.readUInt32LE(start - 4))
  })
}

/** A video that browsers play and seek in: it counts its seconds, over a silent sound track. */
export async function levelVideo(seconds: number): Promise<Buffer> {
  const silence = Buffer.alloc(SAMPLE_RATE * 2)
  const clusters = (await drawFrames(seconds)).map((frame, second) =>
    element('1f43b675', whole('e7', second * 1000), block(1, frame), block(2, silence)),
  )
  const info = element('1549a966', whole('2ad7b1', 1_000_000), real('4489', seconds * 1000))
  const tracks = element(
    '1654ae6b',
    track(1, 1, 'V_VP8', element('e0', whole('b0', WIDTH), whole('ba', WIDTH))),
    track(2, 2, 'A_PCM/INT/LIT', element('e1', real('b5', SAMPLE_RATE), whole('9f', 1), whole('6264', 16))),
  )
  return Buffer.concat([
    element('1a45dfa3', text('4282', 'webm')),
    element('18538067', info, tracks, ...clusters),
  ])
}
