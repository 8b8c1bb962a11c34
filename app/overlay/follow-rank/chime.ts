import { isOutOfSight } from '../shared/page-mode.ts'

/** A major chord, upwards. */
const NOTES_HZ = [523.25, 659.25, 783.99, 1046.5]
const NOTE_GAP_S = 0.09
const RING_S = 0.9
/** All notes together stay below full scale. */
const NOTE_LEVEL = 0.24

/** A context of its own each time: one that stays open keeps the audio thread busy between follows. */
export function playChime(volume: number): void {
  if (volume === 0 || isOutOfSight()) return
  const audio = new AudioContext()
  for (const [index, frequency] of NOTES_HZ.entries()) {
    const start = audio.currentTime + 0.05 + index * NOTE_GAP_S
    const level = new GainNode(audio, { gain: 0 })
    level.gain.setValueAtTime(0, start)
    level.gain.linearRampToValueAtTime(NOTE_LEVEL * volume, start + 0.01)
    level.gain.exponentialRampToValueAtTime(0.0001, start + RING_S)
    const tone = new OscillatorNode(audio, { type: 'triangle', frequency })
    tone.connect(level).connect(audio.destination)
    tone.start(start)
    tone.stop(start + RING_S)
  }
  setTimeout(() => audio.close(), 2000)
}
