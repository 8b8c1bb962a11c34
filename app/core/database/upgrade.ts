import type { DatabaseSync } from 'node:sqlite'

/** It may hold what this version would not keep. */
export class NewerDatabaseError extends Error {
  readonly code = 'ERR_NEWER_DATABASE'
  constructor(path: string) {
    super(`A newer version of Zintra has written ${path}.`)
  }
}

/**
 * Brings the tables of a file to today's. `steps` is their whole history, which a new file goes through as well. Files
 * of every release are out there, each as its last step has left it: so a step never changes once it is released, and
 * whatever is to be different takes one more at the end.
 */
export function upgradeTables(db: DatabaseSync, steps: readonly string[]): void {
  const version = Number(db.prepare('PRAGMA user_version').get()?.user_version)
  if (version > steps.length) throw new NewerDatabaseError(db.location() ?? '')
  for (const [index, step] of steps.entries()) {
    if (index < version) continue
    // With its number, or a crash between the two would have the step taken twice.
    db.exec('BEGIN IMMEDIATE')
    try {
      db.exec(`${step}; PRAGMA user_version = ${index + 1}; COMMIT`)
    } catch (error) {
      // A full disk has already ended the transaction.
      if (db.isTransaction) db.exec('ROLLBACK')
      throw error
    }
  }
}
