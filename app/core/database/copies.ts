import { readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { DatabaseSync } from 'node:sqlite'
import { temporaryPathFor } from '../files/atomic-write.ts'
import { renameWithRetrySync } from '../files/rename-with-retry.ts'

/** Enough to go back past a release that was mended by another. */
const KEPT_COPIES = 3

/** Latest first. `zintra.sqlite.tables-2` has the tables that two steps make, for the versions that know no third. */
function copiesOf(path: string) {
  const start = `${basename(path)}.tables-`
  return readdirSync(dirname(path))
    .filter(name => name.startsWith(start) && /^\d+$/.test(name.slice(start.length)))
    .map(name => ({ path: join(dirname(path), name), version: Number(name.slice(start.length)) }))
    .sort((a, b) => statSync(b.path).mtimeMs - statSync(a.path).mtimeMs)
}

/** The latest copy for a version of Zintra that knows so many steps. */
export const findCopy = (path: string, steps: number): string | undefined =>
  copiesOf(path).find(({ version }) => version <= steps)?.path

/** Whole also while the journal has more than the file, as a plain copy would not be. */
export function keepCopy(db: DatabaseSync, path: string, version: number): void {
  const temporary = temporaryPathFor(path)
  try {
    // SQLite fills an empty file, and leaves its rights as they are.
    writeFileSync(temporary, '', { flag: 'wx', mode: 0o600 })
    db.prepare('VACUUM INTO ?').run(temporary)
    renameWithRetrySync(temporary, `${path}.tables-${version}`)
  } finally {
    rmSync(temporary, { force: true })
  }
  for (const old of copiesOf(path).slice(KEPT_COPIES)) rmSync(old.path)
}
