/** Synthesises the boss battle's sounds. Run `npm run art` after a change here. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { mix, noise, tone, toWav, type Voice } from './synthesiser.ts'

const FOLDER = join(import.meta.dirname, '..', '..', 'app', 'overlay', 'public', 'sounds', 'boss')

const BELL = [1, 0.45, 0.2, 0.1]
const BRASS = [1, 0.7, 0.55, 0.4, 0.28, 0.18, 0.1]
const GROWL = [0.7, 0.8, 1, 0.8, 0.9, 0.6, 0.5, 0.4, 0.3, 0.25, 0.2, 0.15]

/** Semitones above the middle C. */
const note = (semitones: number) => 261.63 * 2 ** (semitones / 12)

/** A swish and a thump, with enough overtones for a phone's speaker. */
const blow = (pitch: number, swish: number): Voice[] => [
  noise({ seconds: 0.14, from: swish, to: swish / 4, level: 1.3 }),
  tone({ at: 0.012, seconds: 0.22, from: pitch, to: pitch / 3.5, overtones: BELL }),
  tone({ at: 0.012, seconds: 0.16, from: pitch * 5.4, level: 0.16 }),
]

const SOUNDS: Record<string, Voice[]> = {
  bubble: [
    tone({ seconds: 0.16, from: 340, to: 1150, overtones: [1, 0.15] }),
    tone({ at: 0.05, seconds: 0.12, from: 700, to: 1600, level: 0.25 }),
  ],
  'hit-1': blow(330, 3600),
  'hit-2': blow(420, 5200),
  'hit-3': blow(260, 2400),
  'clock-tick': [0, 1, 2, 3].flatMap(beat => [
    tone({ at: beat * 0.22, seconds: 0.13, from: beat % 2 ? 740 : 990, overtones: BELL }),
    noise({ at: beat * 0.22, seconds: 0.03, from: 2600, level: 0.5 }),
  ]),
  escaped: [
    noise({ seconds: 0.5, from: 2800, to: 400, level: 0.5, attack: 0.1 }),
    ...[2, 1, 0].map((step, index) =>
      tone({ at: index * 0.19, seconds: 0.24, from: note(step), overtones: BRASS, attack: 0.02, decay: 1 }),
    ),
    tone({
      at: 0.57,
      seconds: 0.6,
      from: note(-1),
      to: note(-4),
      overtones: BRASS,
      vibrato: 0.02,
      decay: 1.5,
    }),
  ],
  'level-cleared': [
    ...[7, 12, 16].map((step, index) =>
      tone({ at: index * 0.1, seconds: 0.16, from: note(step), overtones: BRASS, decay: 1 }),
    ),
    ...[0, 12, 16, 19].map(step =>
      tone({ at: 0.3, seconds: 0.8, from: note(step), overtones: BRASS, level: 0.5, decay: 2.5 }),
    ),
    ...[31, 36, 40].map((step, index) =>
      tone({ at: 0.36 + index * 0.08, seconds: 0.4, from: note(step), level: 0.25 }),
    ),
  ],
  overdrive: [
    tone({ seconds: 0.36, from: 180, to: 900, overtones: BRASS, level: 0.5, attack: 0.08, decay: 0.5 }),
    ...[14, 18, 21, 26].map((step, index) =>
      tone({ at: 0.14 + index * 0.07, seconds: 0.36, from: note(step), overtones: BELL }),
    ),
  ],
  spawn: [
    tone({ seconds: 0.4, from: 170, to: 48, overtones: BELL, level: 1.6 }),
    noise({ seconds: 0.8, from: 900, to: 260, level: 1.2, attack: 0.08, decay: 2 }),
    ...[92, 97, 139].map(from =>
      tone({
        at: 0.08,
        seconds: 0.8,
        from,
        to: from * 0.72,
        overtones: GROWL,
        level: 0.3,
        attack: 0.1,
        vibrato: 0.03,
        decay: 1.5,
      }),
    ),
  ],
}

mkdirSync(FOLDER, { recursive: true })
for (const [name, voices] of Object.entries(SOUNDS))
  writeFileSync(join(FOLDER, `${name}.wav`), toWav(mix(voices)))
