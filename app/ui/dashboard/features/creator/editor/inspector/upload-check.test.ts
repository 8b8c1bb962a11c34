import { expect, test } from 'vitest'
import { clientImageUploadError } from './upload-check.ts'

test.each([
  ['photo.PNG', 'image/png', 5, ''],
  ['photo.png', '', 6, 'Images must be 5MB or smaller.'],
  ['party.gif', 'image/gif', 6, ''],
  ['party.gif', '', 11, 'GIFs must be 10MB or smaller.'],
  ['photo.png', 'image/bmp', 1, 'Use PNG, JPG, WebP, or GIF.'],
  ['photo', 'image/png', 1, 'Use PNG, JPG, WebP, or GIF.'],
])('%s of type %j and %i MiB: %j', (name, type, mebibytes, error) => {
  expect(clientImageUploadError({ name, type, size: mebibytes * 2 ** 20 })).toBe(error)
})
