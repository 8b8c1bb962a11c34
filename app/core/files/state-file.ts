import { readFileSync, renameSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { asideName } from './aside-name.ts'
import { atomicWrite, sweepTemporaryFiles } from './atomic-write.ts'
import { fileExists } from './file-exists.ts'

/** How an engine keeps its state in a JSON file between starts. */
export function createStateFile<State>(path: string) {
  return {
    /**
     * For the engine to check, since anybody can edit a file. Undefined when it is missing, or damaged and now put
     * aside. Throws when it is out of reach: taken for missing, it would be overwritten.
     */
    read(): unknown {
      sweepTemporaryFiles(dirname(path))
      if (!fileExists(path)) return undefined
      const text = readFileSync(path, 'utf8')
      try {
        return JSON.parse(text)
      } catch {
        renameSync(path, asideName(path, Date.now()))
        console.warn(`[files] ${basename(path)} was damaged and has been put aside.`)
        return undefined
      }
    },

    /** Waits for the disk: not for every event. */
    write: (state: State): void => atomicWrite(path, `${JSON.stringify(state)}\n`),
  }
}
