import { once } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { WebSocket } from 'ws'
import type { Clock } from '#core/clock.ts'
import { DATA_ROOT } from '#core/paths.ts'
import { createSettingsStore } from '#core/settings/store.ts'
import { createEngines, type World } from '#server/engines.ts'
import { createLocalServer } from '#server/local-server.ts'
import { startLiveRoom } from '#test/live-room/room.ts'
import { OUTSIDE, SIGNS_OF_LIFE, switchEverythingOn } from './every-feature.ts'
import { openPages } from './pages.ts'

export type Sent = [event: string, ...payload: unknown[]]

export const CHAT_EVENT = 'multichat-message'

/** The whole core with every feature on, connected to a room of its own. */
export async function openShow(clock?: Clock & Pick<World, 'uptimeNow'>) {
  const room = await startLiveRoom()
  const folder = mkdtempSync(join(DATA_ROOT!, 'show-'))
  const settings = createSettingsStore({ configDir: folder })
  settings.setProtectedStorage()
  settings.updateSettings({ tiktokUsername: 'anna', tiktokSign: { apiKey: 'bench' } })
  const unheard = new Set(SIGNS_OF_LIFE)
  let onSent = (_message: Sent) => {}
  /** Not while pages connect: the engines tick on, and some pages would hear more than others. */
  let isOnAir = false
  let onChat = () => {}

  const engines = createEngines({
    ...OUTSIDE,
    ...clock,
    settings,
    databasePath: join(folder, 'database.db'),
    analyticsPath: join(folder, 'analytics.sqlite'),
    dataRoot: folder,
    broadcast(...message) {
      unheard.delete(message[0])
      if (isOnAir) {
        onSent(message)
        server.broadcast(...message)
      }
      if (message[0] === CHAT_EVENT) onChat()
    },
  })
  const server = createLocalServer(engines)
  const port = await server.listen(0)
  await engines.eventApi.start({ enabled: true, port: 0 })
  const tool = new WebSocket(`ws://127.0.0.1:${engines.eventApi.getPort()}`)
  await once(tool, 'open')
  engines.start()
  const screenUrl = await switchEverythingOn(engines, port)
  engines.tiktok.connect()
  while (!engines.tiktok.getStatus()?.connected) await pause(10)
  // Only now, or the live page would be tried first.
  settings.updateSettings({ tiktokSessionId: 'session', tiktokTargetIdc: 'idc' })

  /** Resolves when that many more frames of the audience have been handled. */
  function handled(frames: number): Promise<void> {
    let missing = frames
    return new Promise(resolve => {
      onChat = () => {
        if (--missing === 0) resolve()
      }
    })
  }

  return {
    port,
    screenUrl,
    io: server.io,
    send: room.sendBytes,
    handled,

    goOnAir(): void {
      isOnAir = true
    },

    play(frames: Buffer[]): Promise<void> {
      frames.forEach(room.sendBytes)
      return handled(frames.length)
    },

    /** `received` waits until they have all that was sent since the last time, and tells when each arrived. */
    async openCountingPages({ keepsPayloads = true } = {}) {
      let greetings = 1
      engines.greetPage(() => void greetings++)
      const pages = await openPages(port, greetings)
      isOnAir = true
      const kept: Sent[] = []
      onSent = message => kept.push(keepsPayloads ? message : [message[0]])
      return {
        close: pages.close,
        async received() {
          const latest = kept.splice(0)
          return { sent: latest, arrivals: await pages.received(latest.length) }
        },
      }
    },

    async close(): Promise<void> {
      engines.close()
      await Promise.all([server.close(), room.close()])
      if (unheard.size > 0) throw new Error(`The show was played without ${[...unheard].join(', ')}.`)
    },
  }
}
