import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import type { PlatformStatus } from '#contracts/features/platforms.ts'
import type { Broadcast } from '#contracts/socket-events.ts'

export type Status = ReturnType<typeof createStatus>

/** Tells the pages how the connection stands, and keeps it for those that open later. */
export function createStatus(broadcast: Broadcast) {
  let last: PlatformStatus | null = null

  function emit(status: Omit<PlatformStatus, 'platform'>): void {
    last = { platform: 'tiktok', ...status }
    broadcast('platform-status', last)
  }

  return {
    /** Null as long as there has been nothing to say. */
    last: () => last,

    /** "Connected" is said once, perhaps hours before a dashboard is reloaded. */
    greetPage(send: Broadcast): void {
      if (last) send('platform-status', last)
    },

    up(receiving: boolean): void {
      emit({ connected: true, state: 'connected', detail: null, receiving })
    },

    down(
      state: 'joining' | 'reconnecting' | 'awaiting-live' | 'disconnected',
      detail: DiagnosticCode | null,
    ): void {
      emit({ connected: false, state, detail, receiving: false })
    },
  }
}
