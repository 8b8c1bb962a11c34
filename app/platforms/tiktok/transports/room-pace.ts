import type { Clock } from '#core/clock.ts'

/** Whatever the room, after so long its line is dead. */
const LONGEST_MS = 4 * 60_000
/** A pause that is so many times as long as usual comes once in a hundred evenings. */
const TIMES_USUAL = 6
/** Of a room that we don't know yet. It counts no more than half a minute there. */
const FIRST_GUESS = { usualMs: 20_000, knownMs: 30_000 }
const MEMORY_MS = 10 * 60_000
/** For no more does a single pause count, such as one in which the streamer was away or the computer slept. */
const LONGEST_PAUSE_MS = 90_000
/** Whoever joins is told the latest messages and the viewer count, however quiet the room is. */
const GREETING_MS = 10_000

export type RoomPace = ReturnType<typeof createRoomPace>

/**
 * Whether a silence is the line's or the room's. A lively room that stops talking has lost its line. A quiet one only
 * pauses, and to join it anew would cost the streamer's key, and at times a gift.
 */
export function createRoomPace({ monotonicNow }: Pick<Clock, 'monotonicNow'>) {
  let room: string | undefined
  /** The pause in which one finds the room at any moment: a long one counts for more than many short ones. */
  let { usualMs, knownMs } = FIRST_GUESS
  let joinedAt = 0
  let heardAt = 0

  const pauseMs = () => Math.min(monotonicNow() - heardAt, LONGEST_PAUSE_MS)

  /** From the pause that ends now, by its share of the time. */
  function learn(ofMs: number): void {
    usualMs += ((pauseMs() - usualMs) * pauseMs()) / ofMs
  }

  return {
    /** On a new line. How long there was none says nothing about the room. */
    joined(roomId: string): void {
      if (roomId !== room) ({ usualMs, knownMs } = FIRST_GUESS)
      room = roomId
      joinedAt = monotonicNow()
      heardAt = joinedAt
    },

    heard(): void {
      knownMs = Math.min(knownMs + pauseMs(), MEMORY_MS)
      learn(knownMs)
      heardAt = monotonicNow()
    },

    /** How long its line may say nothing. */
    patienceMs: () => Math.min(TIMES_USUAL * usualMs, LONGEST_MS),

    /** The line was left. If it had been silent from its start, that was the room, and else it may have been. */
    leftSilent(): void {
      if (heardAt - joinedAt < GREETING_MS) usualMs = LONGEST_MS / TIMES_USUAL
      else learn(MEMORY_MS)
    },
  }
}
