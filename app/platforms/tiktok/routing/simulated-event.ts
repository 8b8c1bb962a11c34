import type { SampleEvent } from '#contracts/features/engagement.ts'
import { type Engagement, RETRACT_MS } from '#core/engagement/engagement.ts'
import { tolerate } from '#core/tolerate.ts'
import type { EventHandlers, FeedEvent } from './event-handlers.ts'

const HANDLERS = new Map<string, FeedEvent>([
  ['follow', 'follow'],
  ['likes', 'like'],
  ['share', 'share'],
  ['subscribe', 'subscribe'],
  ['join', 'member'],
  ['gift', 'gift'],
  ['chat', 'chat'],
])

/** Shows the streamer how everything reacts to an event of the live room, and takes it back a moment later. */
export function createSimulator(engagement: Engagement, handlers: EventHandlers) {
  let count = 0

  return function simulateEvent(type: string, body: SampleEvent = {}): { simId: string; retractMs: number } {
    const handler = HANDLERS.get(type)
    const raw = engagement.buildRawEvent(type, body)
    if (!handler || !raw) throw new Error(`Cannot simulate ${type}`)

    count += 1
    const simId = `sim-${Date.now().toString(36)}-${count}`
    engagement.scheduleSimulationRetract(simId)
    try {
      handlers[handler](raw, { simId })
    } catch (error) {
      tolerate('taking a simulation back', () => engagement.retractSimulation(simId))
      throw error
    }
    return { simId, retractMs: RETRACT_MS }
  }
}
