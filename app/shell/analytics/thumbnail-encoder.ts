import { type EncodeThumbnail, MAX_PICTURE_BYTES } from '#core/analytics/thumbnails.ts'
import { pictureSize } from './picture-size.ts'

const MAX_SIDE = 1024

/** Runs in the page. A function of a base64 picture that answers a base64 JPEG. */
const SHRINK = `async base64 => {
  const bytes = Uint8Array.from(atob(base64), character => character.charCodeAt(0))
  const picture = await createImageBitmap(new Blob([bytes]))
  const side = Math.min(picture.width, picture.height)
  const canvas = Object.assign(document.createElement('canvas'), { width: 48, height: 48 })
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  pen.fillStyle = 'white'
  pen.fillRect(0, 0, 48, 48)
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(picture, (picture.width - side) / 2, (picture.height - side) / 2, side, side, 0, 0, 48, 48)
  picture.close()
  return canvas.toDataURL('image/jpeg', 0.55).split(',')[1]
}`

/** Makes a 48 × 48 JPEG of a picture's centre. A page decodes it: the shell's own images know no WebP. */
export function createThumbnailEncoder(runInPage: (script: string) => Promise<unknown>): EncodeThumbnail {
  return async picture => {
    if (picture.length > MAX_PICTURE_BYTES) throw new Error('The picture is too large.')
    const bytes = Buffer.from(picture)
    // Before decoding: a few kilobytes can unfold into gigabytes.
    const isFit = pictureSize(bytes)?.every(side => side >= 1 && side <= MAX_SIDE)
    if (!isFit) throw new Error('Not a picture of a size that we take.')
    const jpeg = await runInPage(`(${SHRINK})('${bytes.toString('base64')}')`)
    if (typeof jpeg !== 'string' || !jpeg) throw new Error('The picture could not be drawn.')
    return Buffer.from(jpeg, 'base64')
  }
}
