import { mix, noise, tone, toWav, type Voice } from '../art/synthesiser.ts'

const VOTE_SECONDS = 30
const CHORDS = [
  [0, 3, 7],
  [-4, 0, 3],
  [-9, -5, -2],
  [-5, -1, 2],
]

/** Semitones above the A below the middle C. */
const note = (semitones: number) => 220 * 2 ** (semitones / 12)

/** Half a minute that grows more restless towards its end. */
export function tune(): Buffer {
  const beats = Array.from({ length: 4 * VOTE_SECONDS }, (_, beat) => beat)
  const voices = beats.flatMap((beat): Voice[] => {
    const at = beat / 4
    const chord = CHORDS[Math.floor(beat / 8) % CHORDS.length]!
    const isLate = at >= VOTE_SECONDS - 10
    return [
      tone({
        at,
        seconds: 0.3,
        from: note(chord[beat % 3]! + (beat % 4 === 3 ? 24 : 12)),
        overtones: [1, 0.3, 0.1],
      }),
      ...(beat % 4 === 0
        ? [tone({ at, seconds: 0.8, from: note(chord[0]! - 24), overtones: [1, 0.6, 0.4, 0.2] })]
        : []),
      ...(isLate || beat % 2 === 1 ? [noise({ at, seconds: 0.04, from: 4200, level: 0.5 })] : []),
    ]
  })
  return toWav(mix(voices))
}

/** Steps that come nearer, a growl, and a run that ends in a blow. */
export function levelSound(pitch: number, seconds: number): Buffer {
  const step = (at: number, level: number) => tone({ at, seconds: 0.2, from: pitch, to: pitch / 3, level })
  return toWav(
    mix([
      ...[0.2, 0.6, 1, 1.4, 1.8].map((at, index) => step(at, 0.3 + 0.15 * index)),
      tone({
        at: 2.6,
        seconds: 1.2,
        from: pitch,
        to: 0.7 * pitch,
        overtones: [0.7, 0.8, 1, 0.8, 0.6, 0.4],
        level: 0.5,
        attack: 0.2,
        vibrato: 0.03,
        decay: 1,
      }),
      ...[4.5, 4.75, 5, 5.2, 5.4].map((at, index) => step(at, 0.8 + 0.1 * index)),
      noise({ at: 5.4, seconds: 0.6, from: 1800, to: 200, level: 1.4 }),
      // Silence up to the end.
      tone({ at: 0, seconds, from: 30, level: 0.001, decay: 0 }),
    ]),
  )
}
