import { signal } from '@preact/signals'
import type { CreatorLayer } from '#contracts/features/creator.ts'
import { safeLocalId, textOf } from '#contracts/readers.ts'
import { alertTimes } from '#overlay/shared/creator/timing.ts'
import { soundUrl } from '../../sound-library/library.ts'
import { createPreview } from '../../sound-library/preview.ts'
import { volumePercent } from './layer-tables.ts'

export type Phase = 'idle' | 'wait' | 'in' | 'hold' | 'out' | 'gone'

/** Long enough for a frame without the layers, after which their entrances start from the beginning. */
const WAIT_MS = 30
const GONE_MS = 400

function startSound(layer: CreatorLayer) {
  const id = safeLocalId(layer.audio?.id)
  const address = id ? soundUrl(id) : textOf(layer.audio?.url).trim()
  if (!address) return []
  const player = createPreview(() => console.warn(`[creator] could not play the sound of "${layer.name}"`))
  player.play(address, volumePercent(layer))
  return [player]
}

/** Plays a design on the stage as a Screen would. */
export function createTestRun() {
  const phase = signal<Phase>('idle')
  let timers: ReturnType<typeof setTimeout>[] = []
  let players: { stop(): void }[] = []

  function enter(next: Phase): void {
    phase.value = next
  }

  function stop(): void {
    for (const timer of timers) clearTimeout(timer)
    for (const player of players) player.stop()
  }

  function play(layers: CreatorLayer[], seconds: number): void {
    stop()
    players = layers.filter(layer => layer?.type === 'audio' && layer.visible !== false).flatMap(startSound)
    const { hold, out, end } = alertTimes(seconds)
    const steps: [Phase, number][] = [
      ['in', 0],
      ['hold', hold],
      ['out', out],
      ['gone', end],
      ['idle', end + GONE_MS],
    ]
    enter('wait')
    timers = steps
      // The shortest alerts are over before they could rest or leave.
      .filter(([name, at]) => at <= end || name === 'idle')
      .map(([name, at]) => setTimeout(enter, WAIT_MS + at, name))
  }

  return { phase, play, stop }
}
