import { expect, test } from 'vitest'
import { normalizeSoundLibrary } from './sound-library.ts'

const horn = {
  id: 'sound_1',
  name: 'Horn',
  source: 'upload',
  localPath: 'data/sounds/horn.mp3',
  createdAt: '2026-03-01T10:20:30.123Z',
}

test.each([
  ['soundLibrary 2 must be an object.', 'broken'],
  ['soundLibrary 2 must include an id.', { ...horn, id: {} }],
  ['soundLibrary 2 must include a name.', { ...horn, id: 'b', name: ' ' }],
  ['soundLibrary 2 has an invalid source.', { ...horn, id: 'b', source: 'web' }],
  ['soundLibrary 2 must include a localPath.', { ...horn, id: 'b', localPath: null }],
  ['Duplicate soundLibrary id: sound_1', horn],
])('refused with "%s", or read without the entry when the caller can do without', (message, broken) => {
  const library = [horn, broken, { ...horn, id: 'sound_3', extra: true }]
  expect(() => normalizeSoundLibrary(library)).toThrow(message)
  const dropped: string[] = []
  const read = normalizeSoundLibrary(library, { onDropped: error => dropped.push(error.message) })
  expect(read).toEqual([horn, { ...horn, id: 'sound_3' }])
  expect(dropped).toEqual([message])
})

test('what is not a list is refused', () => {
  expect(() => normalizeSoundLibrary({})).toThrow('soundLibrary must be an array.')
  expect(normalizeSoundLibrary({}, { onDropped: () => {} })).toEqual([])
})
