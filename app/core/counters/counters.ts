import {
  type Changed,
  type CounterPublicState,
  type CounterShortcutStatus,
  MAX_STEP,
  type WinLossPublicState,
} from '#contracts/features/counters.ts'
import { clampFloor } from '#contracts/readers.ts'
import type { Broadcast } from '#contracts/socket-events.ts'
import type { Clock } from '../clock.ts'
import { tolerate } from '../tolerate.ts'
import { createCountersFile, STORE_PATH } from './counters-file.ts'
import { describeTally, EMPTY_TALLY, MAX_VALUE, recordResult, type Tally, undoResult } from './win-loss.ts'

export type Counters = ReturnType<typeof createCounters>

interface CountersOptions extends Partial<Clock> {
  broadcast: Broadcast
  path?: string
}

/** The two tallies that the streamer keeps by hand. No operation fails: whatever it is given is made to fit. */
export function createCounters({ broadcast, path = STORE_PATH, ...clock }: CountersOptions) {
  const file = createCountersFile(path, clock)
  const listeners = new Set<() => void>()
  let shortcutStatus: CounterShortcutStatus = {}
  let lastDelta = 0
  let counterSeq = 0
  let winlossSeq = 0

  const count = () => file.get().counter.value
  const tally = () => file.get().winloss
  const counterPublic = (): CounterPublicState => ({ value: count(), lastDelta, seq: counterSeq })
  const winlossPublic = () => describeTally(tally(), winlossSeq)

  function counterSet(wanted: unknown): Changed<CounterPublicState> {
    const value = clampFloor(wanted, -MAX_VALUE, MAX_VALUE, count())
    lastDelta = value - count()
    counterSeq++
    file.change({ counter: { value } })
    const state = counterPublic()
    broadcast('counter-state', state)
    return { status: 'ok', state }
  }

  function setTally(winloss: Tally): Changed<WinLossPublicState> {
    if (winloss !== tally()) {
      winlossSeq++
      file.change({ winloss })
      broadcast('winloss-state', winlossPublic())
    }
    return { status: 'ok', state: winlossPublic() }
  }

  return {
    counterPublic,
    counterSet,
    counterAdd: (delta: unknown) => counterSet(count() + clampFloor(delta, -MAX_STEP, MAX_STEP, 0)),
    counterReset: () => counterSet(0),

    winlossPublic,
    win: () => setTally(recordResult(tally(), 'w')),
    loss: () => setTally(recordResult(tally(), 'l')),
    undo: () => setTally(undoResult(tally())),
    winlossReset: () => setTally({ ...EMPTY_TALLY }),

    isSaved: file.isSaved,
    /** Writes what still waits. */
    close: file.flush,

    /** The hotkeys live in the shell, which hears of saved settings here and tells how its keys fared. */
    onConfigure(listener: () => void): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    configure(): void {
      for (const listener of listeners) tolerate("following the counters' settings", listener)
    },
    setShortcutStatus(status: CounterShortcutStatus): void {
      shortcutStatus = { ...status }
    },
    getShortcutStatus: (): CounterShortcutStatus => ({ ...shortcutStatus }),
  }
}
