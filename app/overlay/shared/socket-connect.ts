import type { io as connectSocket, Socket } from 'socket.io-client'
import type { PageSettings } from '#contracts/features/settings.ts'
import type { ServerToClientEvents } from '#contracts/socket-events.ts'
import { ask } from './ask.ts'
import { element } from './element.ts'
import { fetchLostFiles } from './lost-files.ts'
import { isPreview } from './page-mode.ts'

/** Loaded by every page from `/socket.io/socket.io.js`. */
declare const io: typeof connectSocket

export type OverlaySocket = Socket<ServerToClientEvents, Record<never, never>>
export type SocketStatus = 'connected' | 'disconnected' | 'reconnecting'

export interface ConnectOptions {
  /** After every successful connection, the first one included. */
  onResync?: (socket: OverlaySocket) => unknown
  onStatus?: (status: SocketStatus) => void
  /** Connect at once when the page comes into view again; on unless false. */
  wakeOnVisible?: boolean
}

const showsBadge = location.search.includes('zintraStatus=1') && !location.search.includes('preview')

/** How often the server has pushed settings. Whatever a watcher remembers from before a push is out of date. */
let settingsPushes = 0

let badge: ReturnType<typeof createBadge> | undefined

/** To whoever has asked for it in the page's address. */
export function showStatus(status: SocketStatus): void {
  if (!showsBadge) return
  badge ??= createBadge()
  badge(status)
}

/** A source may stay open for weeks, and the script that it runs on changes with an update. */
const script = document.currentScript instanceof HTMLScriptElement && !isPreview && document.currentScript.src

async function readScriptVersion(): Promise<string | null> {
  if (!script) return null
  try {
    return (await fetch(script, { method: 'HEAD', cache: 'no-store' })).headers.get('etag')
  } catch {
    return null
  }
}
const ownVersion = readScriptVersion()

async function reloadIfUpdated(): Promise<void> {
  const [own, present] = await Promise.all([ownVersion, readScriptVersion()])
  if (own && present && own !== present) location.reload()
}

/** The page's one connection. It mends itself for as long as the page lives. */
export function connect({ onResync, onStatus, wakeOnVisible }: ConnectOptions = {}): OverlaySocket {
  const socket: OverlaySocket = io({ transports: ['websocket'], reconnectionDelayMax: 5000 })
  const signal = (status: SocketStatus) => {
    showStatus(status)
    onStatus?.(status)
  }

  socket.on('connect', () => {
    signal('connected')
    void reloadIfUpdated()
    fetchLostFiles()
    try {
      onResync?.(socket)
    } catch (error) {
      console.error(error)
    }
  })
  socket.on('disconnect', reason => {
    signal('disconnected')
    // The one loss after which the client would not try again by itself.
    if (reason === 'io server disconnect') socket.connect()
  })
  socket.io.on('reconnect_attempt', () => signal('reconnecting'))
  socket.on('overlay-config-update', () => {
    settingsPushes++
  })

  if (wakeOnVisible !== false) {
    document.addEventListener('visibilitychange', () => {
      // Only a client that was told to disconnect gives up the delay it is waiting out.
      if (document.visibilityState === 'visible' && !socket.connected) socket.disconnect().connect()
    })
  }
  return socket
}

export function readSettings(): Promise<PageSettings> {
  return ask('GET /settings')
}

export interface SettingsWatcher {
  /** Remembers settings that the page has applied by itself. */
  seed(settings: PageSettings): void
  /** Reads the settings again and applies them if what the page depends on has changed. Never rejects. */
  resync(): Promise<void>
}

export function watchSettings(
  select: (settings: PageSettings) => unknown,
  apply: (settings: PageSettings) => unknown,
): SettingsWatcher {
  let remembered: { key: string | null; pushes: number } | undefined

  const keyOf = (settings: PageSettings) => {
    try {
      return JSON.stringify(select(settings) || null)
    } catch {
      return null
    }
  }

  return {
    seed(settings) {
      remembered = { key: keyOf(settings ?? {}), pushes: settingsPushes }
    },
    async resync() {
      try {
        let settings: PageSettings
        let pushes: number
        do {
          pushes = settingsPushes
          settings = await readSettings()
          // A push overtook the answer, which may be the older one.
        } while (pushes !== settingsPushes)
        const key = keyOf(settings)
        if (remembered?.key === key && remembered.pushes === pushes) return
        remembered = { key, pushes }
        await apply(settings)
      } catch (error) {
        console.warn('The page keeps what it shows until the next connection:', error)
      }
    },
  }
}

const BADGES: Record<SocketStatus, { text: string; color: string }> = {
  connected: { text: '● Zintra connected', color: '#16a34a' },
  reconnecting: { text: '⟳ Reconnecting to Zintra…', color: '#d97706' },
  disconnected: { text: '● Zintra offline', color: '#dc2626' },
}
const CONNECTED_BADGE_MS = 2500

function createBadge(): (status: SocketStatus) => void {
  const badge = element('div')
  badge.style.cssText = `
    position: fixed; left: 10px; bottom: 10px; z-index: 2147483647; padding: 5px 11px; border-radius: 999px;
    color: #fff; font: 600 12px/1.3 system-ui, sans-serif; pointer-events: none; opacity: 0;
    transition: opacity 250ms`
  if (document.body) document.body.append(badge)
  else document.addEventListener('DOMContentLoaded', () => document.body.append(badge))

  let hiding: ReturnType<typeof setTimeout> | undefined
  return status => {
    clearTimeout(hiding)
    badge.textContent = BADGES[status].text
    badge.style.background = BADGES[status].color
    badge.style.opacity = '1'
    if (status === 'connected') {
      hiding = setTimeout(() => {
        badge.style.opacity = '0'
      }, CONNECTED_BADGE_MS)
    }
  }
}

export const ZintraSocket = { connect, watchSettings }
Object.assign(window, { ZintraSocket })
