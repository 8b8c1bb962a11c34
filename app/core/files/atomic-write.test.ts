import { mkdtempSync, readdirSync, readFileSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { atomicWrite } from './atomic-write.ts'

vi.mock('node:fs', async importOriginal => {
  const original = await importOriginal<typeof import('node:fs')>()
  return { ...original, renameSync: vi.fn(original.renameSync) }
})

/** As on Windows, where nobody can replace a file that a virus scanner has open. */
function holdFileFor(tries: number) {
  const held = Object.assign(new Error('held'), { code: 'EPERM' })
  for (let count = 0; count < tries; count++) {
    vi.mocked(renameSync).mockImplementationOnce(() => {
      throw held
    })
  }
}

test('a file that another program holds for a moment is written all the same', () => {
  const path = join(mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'write-')), 'settings.json')
  holdFileFor(3)
  atomicWrite(path, 'first')
  expect(readFileSync(path, 'utf8')).toBe('first')

  holdFileFor(100)
  expect(() => atomicWrite(path, 'second')).toThrow('held')
  expect(readFileSync(path, 'utf8')).toBe('first')
  expect(readdirSync(join(path, '..'))).toEqual(['settings.json'])
})
