import type { LiveViewer } from '#core/engagement/live-records.ts'
import type { LiveMessage } from '../transports/live-message.ts'
import { viewerIdOf } from './announcements.ts'

const SUPER_FAN_BANNER = 'ttlive_superfan'
/** A super fan who enters the room, or who gives a box away. */
const SUPER_FAN_BANNER_NOT_NEW = ['superfanjoined', 'superfanbox']
const MAX_LOG_KEY_LENGTH = 80

/** A banner is the only word of a new subscriber. One reader serves one connection, and names each viewer once. */
export function createSuperFanReader() {
  const counted = new Set<string>()

  function refusal(key: string, viewerId: string): string | undefined {
    if (SUPER_FAN_BANNER_NOT_NEW.some(word => key.includes(word))) return 'not-new'
    if (!viewerId) return 'no-viewer'
    return counted.has(viewerId) ? 'duplicate' : undefined
  }

  return function readNewSuperFan({ type, record }: LiveMessage): LiveViewer | undefined {
    if (type !== 'WebcastBarrageMessage') return undefined
    const texts = [record.content, record.commonBarrageContent]
    const key = texts
      .map(text => text?.displayType?.toLowerCase() ?? '')
      .find(name => name.includes(SUPER_FAN_BANNER))
    if (!key) return undefined

    const subscriber = texts
      .flatMap(text => text?.piecesList ?? [])
      .map(piece => piece.userValue?.user)
      .find(user => user !== undefined)
    const viewerId = viewerIdOf(subscriber)
    const reason = refusal(key, viewerId)
    const logKey = key.replace(/[^a-z0-9_]/g, '').slice(0, MAX_LOG_KEY_LENGTH)
    console.log(
      `[TIKTOK] super fan banner key=${logKey} counted=${reason ? `false reason=${reason}` : 'true'}`,
    )
    if (reason) return undefined
    counted.add(viewerId)
    return subscriber
  }
}
