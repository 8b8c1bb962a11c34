import type { DatabaseSync } from 'node:sqlite'
import { createReads } from './reads.ts'
import { createWrites } from './writes.ts'

export const createOperations = (db: DatabaseSync) => ({ ...createReads(db), ...createWrites(db) })

/** All that the store's thread can be asked. Only plain data crosses. */
export type Operations = ReturnType<typeof createOperations>

export type Request = { name: keyof Operations; args: unknown[] } | { closed: Int32Array }
export type Reply = { value: unknown } | { failure: string }
