import { createTurns } from '#contracts/in-turn.ts'
import { isWordOpen } from './open-word.ts'

/** What a panel that saves by itself tells its autosave. */
export interface AutosavePanel<Value> {
  /** The value to write, taken at the moment a save starts. */
  read(): Value
  persist(value: Value): Promise<unknown>
  /** The newest edit is on disk. Not called for a save that a later edit has overtaken. */
  accepted?(result: unknown): void
  failed(error: unknown): void
}

export interface DashboardAutosave {
  /** Reports one edit; `immediate` skips the pause and answers when that save has settled. */
  edit(immediate?: boolean): Promise<void>
  /** Fulfils once every edit reported so far is written. */
  flush(): Promise<void>
  /** The revision that settings loaded from now on may overwrite, or null when they may overwrite nothing. */
  prepareForSettingsReload(): Promise<number | null>
  canHydrate(expectedRevision?: number | null): boolean
}

/** Long enough to gather a run of keystrokes, short enough that nobody waits for it. */
const PAUSE_MS = 260

export function createDashboardAutosave<Value>(panel: AutosavePanel<Value>): DashboardAutosave {
  let revision = 0
  let savedRevision = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  const inTurn = createTurns()
  const saves = new Map<number, Promise<void>>()

  function stopTimer(): boolean {
    const wasRunning = timer !== undefined
    clearTimeout(timer)
    timer = undefined
    return wasRunning
  }

  async function write(value: Value, writing: number): Promise<void> {
    let result: unknown
    try {
      result = await panel.persist(value)
    } catch (error) {
      panel.failed(error)
      throw error
    } finally {
      saves.delete(writing)
    }
    savedRevision = writing
    if (revision === writing) panel.accepted?.(result || value)
  }

  function save(): Promise<void> {
    stopTimer()
    const writing = revision
    if (writing <= savedRevision) return inTurn(() => {})
    const running = saves.get(writing)
    if (running) return running
    let value: Value
    try {
      value = panel.read()
    } catch (error) {
      panel.failed(error)
      return Promise.reject(error)
    }
    const step = inTurn(() => write(value, writing))
    saves.set(writing, step)
    return step
  }

  /** Half a word would be on the show, or in the chat. */
  function saveSoon(): void {
    timer = setTimeout(() => (isWordOpen() ? saveSoon() : save().catch(() => {})), PAUSE_MS)
  }

  async function flush(): Promise<void> {
    do await save()
    while (savedRevision < revision)
  }

  return {
    edit(immediate = false) {
      revision += 1
      stopTimer()
      // The panel has heard of a failure through `failed`.
      if (immediate) return save().catch(() => {})
      saveSoon()
      return Promise.resolve()
    },
    flush,
    async prepareForSettingsReload() {
      const expected = revision
      try {
        await flush()
      } catch {
        return null
      }
      return revision === expected ? expected : null
    },
    canHydrate(expectedRevision) {
      if (savedRevision < revision) {
        if (!isWordOpen() && stopTimer()) save().catch(() => {})
        return false
      }
      return expectedRevision === undefined || expectedRevision === revision
    },
  }
}
