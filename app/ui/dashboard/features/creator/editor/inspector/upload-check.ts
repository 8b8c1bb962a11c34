import { MAX_GIF_BYTES, MAX_PICTURE_BYTES } from '#contracts/features/creator.ts'

const IMAGE_UPLOAD_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif']
const IMAGE_UPLOAD_EXTENSIONS = ['.png', '.jpg', '.jpeg', '.webp', '.gif']

export const ACCEPTED_IMAGES = [...IMAGE_UPLOAD_EXTENSIONS, ...IMAGE_UPLOAD_TYPES].join(',')

/** Empty for a file that is worth sending. The server looks at what is in it. */
export function clientImageUploadError(file: Pick<File, 'name' | 'type' | 'size'> | undefined): string {
  if (!file) return 'Choose an image or GIF first.'
  const name = file.name.toLowerCase()
  const type = file.type.toLowerCase()
  const hasOtherType = type && !IMAGE_UPLOAD_TYPES.includes(type)
  if (hasOtherType || !IMAGE_UPLOAD_EXTENSIONS.some(extension => name.endsWith(extension)))
    return 'Use PNG, JPG, WebP, or GIF.'
  if (type === 'image/gif' || name.endsWith('.gif'))
    return file.size > MAX_GIF_BYTES ? 'GIFs must be 10MB or smaller.' : ''
  return file.size > MAX_PICTURE_BYTES ? 'Images must be 5MB or smaller.' : ''
}
