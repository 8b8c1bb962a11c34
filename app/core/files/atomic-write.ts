import { randomUUID } from 'node:crypto'
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { tolerate } from '../tolerate.ts'
import { fileExists } from './file-exists.ts'
import { renameWithRetrySync } from './rename-with-retry.ts'

/** The names that `temporaryPathFor` makes, with the id of the writing process. */
const TEMPORARY = /^\..+\.(\d+)\.\d+\.[0-9a-f-]{36}\.tmp$/

export function temporaryPathFor(path: string): string {
  return join(dirname(path), `.${basename(path)}.${process.pid}.${Date.now()}.${randomUUID()}.tmp`)
}

/** Whatever happens on the way, the path holds either its old content or the new one. Only the owner can read it. */
export function atomicWrite(path: string, content: string | Buffer): void {
  const folder = dirname(path)
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const temporary = temporaryPathFor(path)
  try {
    writeFileSync(temporary, content, { flag: 'wx', mode: 0o600, flush: true })
    renameWithRetrySync(temporary, path)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/** What a running process has written so far of a file that is not whole yet. */
export function findUnfinished(path: string): string | undefined {
  const folder = dirname(path)
  const names = fileExists(folder) ? readdirSync(folder) : []
  const isOfPath = (name: string) => name.startsWith(`.${basename(path)}.`)
  const name = names.find(name => isOfPath(name) && isRunning(Number(TEMPORARY.exec(name)?.[1])))
  return name && join(folder, name)
}

/** Removes what killed processes left half written. */
export function sweepTemporaryFiles(folder: string): void {
  if (!fileExists(folder)) return
  for (const name of readdirSync(folder)) {
    const writer = TEMPORARY.exec(name)?.[1]
    if (!writer || isRunning(Number(writer))) continue
    tolerate(`removing ${name}`, () => rmSync(join(folder, name), { force: true }))
  }
}
