import type { KeyPress } from '../../desktop-shell.ts'

/** What the core process and the worker that holds its keys say to each other. */

export interface Combination {
  ctrl: boolean
  alt: boolean
  shift: boolean
  /** `A`, `7`, `F13` or `num5`. */
  key: string
}

export const ANSWER = { pending: 0, yes: 1, no: 2 }

export interface KeyRequest {
  id: number
  /** Absent to give the key up. */
  combination?: Combination
  /** Shared memory, because the core process waits for it without its event loop. */
  answer: Int32Array
}

/** Posted for each press, and for each repeat of a held key. Its time has 32 bits and goes round. */
export interface KeyReport extends KeyPress {
  id: number
}

export function reply({ answer }: KeyRequest, isDone: boolean): void {
  Atomics.store(answer, 0, isDone ? ANSWER.yes : ANSWER.no)
  Atomics.notify(answer, 0)
}

interface KeyCodes {
  character(character: string): number
  f1: number
  num0: number
}

/** Both systems number the function keys and the keypad's digits in a row. */
export function codeOf(key: string, codes: KeyCodes): number {
  if (key.length === 1) return codes.character(key)
  return key.startsWith('num') ? codes.num0 + Number(key.slice(3)) : codes.f1 + Number(key.slice(1)) - 1
}
