/*
 * Routes live engagement events to sound: the fixed event sounds and the rule engine share one
 * queue, and only the engine writes to the activity log. Events come in through
 * handleEngagementEvent and settings through applySettings, while the queue and the log report
 * back by writing the two signals. Nothing plays before settings are applied, because both sides
 * start with an empty sound library.
 */
import { signal } from '@preact/signals'
import type { EngagementEvent } from '#contracts/engagement.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { createActivityLog, type SoundAlertLogEntry } from './activity-log.ts'
import { createRuleEngine } from './engine.ts'
import { createLegacySounds } from './legacy-sounds.ts'
import { createSoundQueue, type SoundQueueState } from './queue.ts'

export type AlertSettings = Pick<Settings, 'soundAlerts' | 'soundEvents' | 'soundLibrary'>

interface AlertPlayerOptions {
  createAudio(soundId: string): HTMLAudioElement
  monotonicNow?(): number
  random?(): number
}

/** From live events to sound: the old Event Sounds and the rules, on one queue. */
export function createAlertPlayer({
  createAudio,
  monotonicNow = () => performance.now(),
  random = Math.random,
}: AlertPlayerOptions) {
  const queueState = signal<SoundQueueState>({ playing: false, pending: 0 })
  const activity = signal<readonly SoundAlertLogEntry[]>([])
  const queue = createSoundQueue({
    createAudio,
    onQueueChange(state) {
      queueState.value = state
    },
  })
  const log = createActivityLog(entries => {
    activity.value = entries
  })
  const legacy = createLegacySounds(queue, monotonicNow)
  const engine = createRuleEngine({ queue, log, monotonicNow, random })

  return {
    queueState,
    activity,
    clearQueue: queue.clearQueue,
    clearLog: log.clearLog,

    handleEngagementEvent(event: EngagementEvent): void {
      if ('history' in event.payload && event.payload.history) return
      // Where both sides answer the same event, the fixed sound is queued ahead of the rule's.
      legacy.handleEngagementEvent(event)
      engine.handleEngagementEvent(event)
    },

    applySettings(settings: AlertSettings): void {
      legacy.applySettings(settings)
      engine.applySettings(settings)
      // Has to come last: queued jobs answer live() and level() from the settings that the two
      // calls above have just replaced.
      queue.recheck()
    },

    resetSession(): void {
      queue.clearQueue()
      legacy.resetSession()
      engine.resetSession()
    },
  }
}
