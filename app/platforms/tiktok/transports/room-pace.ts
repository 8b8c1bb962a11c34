import type { Clock } from '#core/clock.ts'

/** A lively room is never silent for so long. */
const PAUSE_MS = 12_000
/** After so much talk without a pause a room is lively. The one visitor of a quiet room is done sooner. */
const LIVELY_MS = 2 * 60_000
/** Of a room that we don't know yet, twenty seconds are enough. */
const HEAD_START_MS = 100_000

export type RoomPace = ReturnType<typeof createRoomPace>

/**
 * Whether a silence is the line's or the room's. A lively room that stops talking has lost its line. A quiet one only
 * pauses, and to join it anew would cost the streamer's key, and at times a gift.
 */
export function createRoomPace({ monotonicNow }: Pick<Clock, 'monotonicNow'>) {
  let room: string | undefined
  let heardAt = 0
  let isMute = false
  /** Without a pause. Half of it outlasts one: a single pause of a lively room was the network's. */
  let talkedMs = 0

  return {
    /** On a new line. How long there was none says nothing about the room. */
    joined(roomId: string): void {
      if (roomId !== room) talkedMs = HEAD_START_MS
      // The line before has said nothing at all, so that was rather the room.
      else if (isMute) talkedMs = 0
      room = roomId
      isMute = true
      heardAt = monotonicNow()
    },

    heard(): void {
      const silentMs = monotonicNow() - heardAt
      talkedMs = silentMs < PAUSE_MS ? Math.min(talkedMs + silentMs, 2 * LIVELY_MS) : talkedMs / 2
      heardAt += silentMs
      isMute = false
    },

    isLively: () => talkedMs >= LIVELY_MS,
  }
}
