import { mkdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, isAbsolute, join } from 'node:path'
import { isRecord, type JsonRecord } from '#contracts/readers.ts'

const FLUSH_EVERY_MS = 5000

interface Options {
  name: string
  maxBytes: number
  /** The list that a file must have to be ours. */
  listKey: string
  restore(stored: JsonRecord): void
  /** Runs after the load, so that what was stored is merged before it is first written over. */
  save(): Promise<void>
  onFailure(cause: 'corrupt' | 'storage'): void
}

/**
 * A file in the `diagnostics` folder that is read once and then written every few seconds. A stream runs meanwhile,
 * so nothing here blocks, and a failure is counted instead of thrown. Without a folder nothing is kept.
 */
export function createDiagnosticsFile({ name, maxBytes, listKey, restore, save, onFailure }: Options) {
  let path: string | undefined
  let loading: Promise<void> | undefined
  let isLoaded = false
  let flushing: Promise<void> | undefined
  let timer: NodeJS.Timeout | undefined

  async function load(path: string): Promise<void> {
    try {
      const bytes = (await stat(path)).size <= maxBytes ? await readFile(path) : undefined
      if (!bytes || bytes.length > maxBytes) throw new Error('The file is too large.')
      const stored: unknown = JSON.parse(bytes.toString('utf8'))
      if (!isRecord(stored) || stored.schemaVersion !== 1 || !Array.isArray(stored[listKey])) {
        throw new Error('The file has another form.')
      }
      restore(stored)
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException
      if (code !== 'ENOENT') onFailure(code ? 'storage' : 'corrupt')
    }
    isLoaded = true
  }

  async function ready(): Promise<void> {
    if (path) loading ??= load(path)
    await loading
  }

  function flush(): Promise<void> {
    flushing ??= ready()
      .then(save)
      .catch(() => onFailure('storage'))
      .finally(() => {
        flushing = undefined
      })
    return flushing
  }

  return {
    ready,
    flush,

    /** The first absolute folder wins. */
    configure(root: string): void {
      if (isAbsolute(root)) path ??= join(root, 'diagnostics', name)
    },

    persistence(): 'memory_only' | 'loading' | 'enabled' {
      if (!path) return 'memory_only'
      return isLoaded ? 'enabled' : 'loading'
    },

    async write(text: string): Promise<void> {
      if (!path) return
      if (Buffer.byteLength(text) > maxBytes) throw new Error('The text is too large.')
      await mkdir(dirname(path), { recursive: true })
      await writeFile(`${path}.tmp`, text, { mode: 0o600 })
      await rename(`${path}.tmp`, path)
    },

    async remove(): Promise<void> {
      if (path) await rm(path, { force: true })
    },

    /** `beforeEach` runs even while a slow disk holds up the flush before. */
    keepFlushing(beforeEach?: () => void): void {
      timer ??= setInterval(() => {
        beforeEach?.()
        void flush()
      }, FLUSH_EVERY_MS).unref()
    },

    close: (): void => clearInterval(timer),
  }
}
