import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { getMachineId } from './machine-id.ts'

test('an installation keeps the number that it made at its first start', () => {
  const folder = join(mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'id-')), 'not-there-yet')
  const id = getMachineId(folder)
  expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
  expect(readFileSync(join(folder, 'machine-id'), 'utf8')).toBe(id)
  expect(getMachineId(folder)).toBe(id)

  writeFileSync(join(folder, 'machine-id'), ' from-support \n')
  expect(getMachineId(folder)).toBe('from-support')
  writeFileSync(join(folder, 'machine-id'), ' \n')
  expect(getMachineId(folder)).not.toBe(id)
})
