/**
 * Anybody may listen to the show, so any web site can come a thousand times over, stop reading, or talk without end.
 * Within these bounds it costs the show no more than a few overlays do.
 */

/** Listeners have nothing to say to us, so what they send is short. */
export const MAX_INBOUND_BYTES = 1024
/**
 * What may wait for one that has stopped reading: several of our largest messages, clips of half a minute. Beyond it the
 * listener is dropped, and can connect again.
 */
export const MAX_WAITING_BYTES = 16 * 1024 * 1024
const MAX_MESSAGES_A_SECOND = 20
const GUEST_PLACES = 30
/** So that nobody comes and goes without end: each welcome has a price. */
const PLACE_RESTS_MS = 3000

/** The places of foreign web sites. Our own pages, and programs, need none. */
export function createGuestPlaces() {
  let taken = 0
  return {
    isFull: () => taken >= GUEST_PLACES,
    take(guest: { once(event: 'close', listener: () => void): unknown }): void {
      taken += 1
      guest.once('close', () => {
        setTimeout(() => {
          taken -= 1
        }, PLACE_RESTS_MS).unref()
      })
    },
  }
}

/** Asked at each message of one listener: true once it talks faster than any has reason to. */
export function createChatterCheck(monotonicNow = () => performance.now()): () => boolean {
  let since = monotonicNow()
  let messages = 0
  return () => {
    if (monotonicNow() - since > 1000) {
      since = monotonicNow()
      messages = 0
    }
    messages += 1
    return messages > MAX_MESSAGES_A_SECOND
  }
}
