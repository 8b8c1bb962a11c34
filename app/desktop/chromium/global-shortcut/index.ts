import { canonicalShortcut } from '#contracts/shortcut.ts'
import type { GlobalShortcut, KeyPress } from '../../desktop-shell.ts'
import { ANSWER, type Combination, type KeyReport } from './protocol.ts'
import { type KeyWorker, startKeyWorker } from './workers.ts'

/**
 * Real registrations with the system, held by a worker. Electron's `register` answers at once, so ours blocks until the
 * worker has: about a millisecond, or as long as it still takes to start.
 */

const FIRST_ANSWER_MS = 3000
const ANSWER_MS = 500

const held = new Map<string, { id: number; callback(press: KeyPress): void }>()
let keys: KeyWorker | undefined
let lastAnswer: Int32Array | undefined
let keyTime = 0

function deliver({ id, time, isRepeat }: KeyReport): void {
  // The system's clock starts again from 0 every 49 days; this one goes on.
  keyTime += (time - keyTime) >>> 0
  for (const key of held.values()) if (key.id === id) key.callback({ time: keyTime, isRepeat })
}

/**
 * Called long before the first key is wanted. On a computer that has just been switched on the worker can take seconds,
 * and a key that gave up waiting would stay dead for the whole show.
 */
export function startKeys(): void {
  try {
    keys ??= start()
  } catch (error) {
    console.warn('[shortcuts] The way to the system is closed:', error)
  }
}

function start(): KeyWorker | undefined {
  const started = startKeyWorker()
  started?.worker
    .on('message', deliver)
    .on('error', error => console.warn('[shortcuts] Global shortcuts have stopped:', error))
    .on('exit', () => {
      held.clear()
      keys = undefined
      lastAnswer = undefined
    })
    .unref()
  return started
}

function ask(id: number, combination?: Combination): boolean {
  startKeys()
  if (!keys) {
    console.warn('[shortcuts] This system has no global shortcuts that we can use.')
    return false
  }
  // A system that has stopped answering holds the show up once, and not once a key.
  const isStuck = lastAnswer && Atomics.load(lastAnswer, 0) === ANSWER.pending
  const patience = lastAnswer ? ANSWER_MS : FIRST_ANSWER_MS
  const answer = new Int32Array(new SharedArrayBuffer(4))
  lastAnswer = answer
  keys.send({ id, combination, answer })
  if (!isStuck) Atomics.wait(answer, 0, ANSWER.pending, patience)
  const result = Atomics.load(answer, 0)
  // A key that we call refused must not be swallowed after all.
  if (result === ANSWER.pending && combination) ask(id)
  return result === ANSWER.yes
}

function combinationOf(shortcut: string): Combination {
  const parts = shortcut.split('+')
  const has = (modifier: string) => parts.includes(modifier)
  return { ctrl: has('Ctrl'), alt: has('Alt'), shift: has('Shift'), key: parts.at(-1)! }
}

/** Windows takes ids up to this one. They go round, so that a late press of a key given up finds nobody. */
const MAX_ID = 0xbfff
let lastId = 0

export const globalShortcut: GlobalShortcut = {
  register(accelerator, callback) {
    const shortcut = canonicalShortcut(accelerator)
    if (!shortcut || held.has(shortcut)) return false
    lastId = (lastId % MAX_ID) + 1
    if (!ask(lastId, combinationOf(shortcut))) return false
    held.set(shortcut, { id: lastId, callback })
    return true
  },

  isRegistered: accelerator => held.has(canonicalShortcut(accelerator) ?? ''),

  unregister(accelerator) {
    const shortcut = canonicalShortcut(accelerator) ?? ''
    const registration = held.get(shortcut)
    held.delete(shortcut)
    if (registration) ask(registration.id)
  },
}
