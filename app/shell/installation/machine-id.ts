import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { atomicWrite } from '#core/files/atomic-write.ts'

function readId(path: string): string {
  try {
    return readFileSync(path, 'utf8').trim()
  } catch {
    return ''
  }
}

/** The random number of this installation, made at its first start. Whatever text stands in the file counts. */
export function getMachineId(folder: string): string {
  const path = join(folder, 'machine-id')
  const stored = readId(path)
  if (stored) return stored
  const id = randomUUID()
  atomicWrite(path, id)
  return id
}
