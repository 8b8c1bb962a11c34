import { toWebm } from '../../scripts/path-pack/webm.ts'
import { openPage } from '../browser.ts'

const SIZE = 320
const SAMPLE_RATE = 8000

/** A silent video that counts its seconds. */
export async function levelVideo(seconds: number): Promise<Buffer> {
  const page = await openPage('about:blank')
  const pictures = await page.evaluate<string[]>(`Array.from({ length: ${seconds} }, (_, second) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: ${SIZE}, height: ${SIZE} })
    const pen = canvas.getContext('2d', { alpha: false })
    pen.fillStyle = 'hsl(' + second * 12 + ' 60% 50%)'
    pen.fillRect(0, 0, canvas.width, canvas.height)
    Object.assign(pen, { fillStyle: 'white', font: '120px sans-serif' }).fillText(second, 90, 190)
    return canvas.toDataURL('image/webp', 0.8).split(',')[1]
  })`)
  await page.context().close()
  return toWebm({
    size: SIZE,
    framesPerSecond: 1,
    pictures: pictures.map(picture => Buffer.from(picture, 'base64')),
    sampleRate: SAMPLE_RATE,
    samples: Buffer.alloc(2 * SAMPLE_RATE * seconds),
  })
}
