import { afterAll, onTestFinished, TestRunner, vi } from 'vitest'
import type { Engines } from '#server/engines.ts'
import { type LiveRoom, type RoomState, startLiveRoom } from './room.ts'

/** With these, the application joins the room of `startLiveRoom` by itself: `startApplication({ settings })`. */
export const STREAMER_WITH_KEY = { tiktokUsername: 'streamer', tiktokSign: { apiKey: 'key-of-their-own' } }

/** What a sign-in leaves in the settings. */
export const SIGNED_IN = {
  tiktokSessionId: 'session-cookie-value',
  tiktokTargetIdc: 'idc-cookie-value',
  tiktokIdentity: { openId: 'open-id-1', username: 'streamer', updatedAt: null },
}

/**
 * The real engines in a room on loopback, over the real client, until the end of the test or, outside one, the file.
 *
 *     const server = await startLocalServer()
 *     const room = await joinLiveRoom(server)
 *     room.chat('anna', 'hello')
 */
export async function joinLiveRoom(
  { settings, tiktok }: Pick<Engines, 'settings' | 'tiktok'>,
  state: Partial<RoomState> = {},
): Promise<LiveRoom> {
  const room = await startLiveRoom(state)
  const atEnd = TestRunner.getCurrentTest() ? onTestFinished : afterAll
  atEnd(async () => {
    await room.close()
    // Otherwise the next test would find the engines still connected, to a room that is gone.
    await vi.waitUntil(() => !tiktok.getStatus()?.connected)
  })
  settings.updateSettings(STREAMER_WITH_KEY)
  tiktok.connect()
  await vi.waitUntil(() => tiktok.getStatus()?.connected)
  return room
}
