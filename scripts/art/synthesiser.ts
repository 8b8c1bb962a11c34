/** Just enough of a synthesiser for short effects. The same voices always give the same bytes. */
const RATE = 24_000
const RELEASE_SECONDS = 0.025
/** Every sound is brought to this level in its loudest tenth of a second. */
const LOUDNESS = 0.24
const CEILING = 0.92

interface Envelope {
  /** When it starts, in seconds. */
  at?: number
  seconds: number
  /** The pitch glides between these, in hertz. */
  from: number
  to?: number
  level?: number
  attack?: number
  /** How fast it dies away: 0 holds the level. */
  decay?: number
}

export interface Voice {
  at: number
  samples: number[]
}

/** Rises from silence and returns to it, so that nothing clicks. */
function voice(envelope: Envelope, next: (pitch: number, time: number) => number): Voice {
  const { at = 0, seconds, from, to = from, level = 1, attack = 0.004, decay = 3.5 } = envelope
  const samples = Array.from({ length: Math.round(seconds * RATE) }, (_, index) => {
    const time = index / RATE
    const gain =
      Math.min(1, time / attack, (seconds - time) / RELEASE_SECONDS) * Math.exp((-decay * time) / seconds)
    return level * gain * next(from * (to / from) ** (time / seconds), time)
  })
  return { at, samples }
}

export function tone(options: Envelope & { overtones?: number[]; vibrato?: number }): Voice {
  const { overtones = [1], vibrato = 0 } = options
  let phase = 0
  return voice(options, (pitch, time) => {
    phase += (2 * Math.PI * pitch * (1 + vibrato * Math.sin(44 * time))) / RATE
    return overtones.reduce((sum, level, index) => sum + level * Math.sin((index + 1) * phase), 0)
  })
}

/** A band of noise around the pitch, which must stay below 6 kHz. */
export function noise(envelope: Envelope): Voice {
  let seed = 1
  let low = 0
  let band = 0
  return voice(envelope, pitch => {
    seed = (seed * 48_271) % 2_147_483_647
    const step = 2 * Math.sin((Math.PI * pitch) / RATE)
    low += step * band
    band += step * (seed / 1_073_741_824 - 1 - low - 0.6 * band)
    return band
  })
}

function loudnessOf(samples: Float64Array): number {
  const span = RATE / 10
  let energy = 0
  let most = 0
  samples.forEach((sample, index) => {
    energy += sample ** 2 - (samples[index - span] ?? 0) ** 2
    most = Math.max(most, energy)
  })
  return Math.sqrt(most / span)
}

export function mix(voices: Voice[]): Float64Array {
  const startOf = ({ at }: Voice) => Math.round(at * RATE)
  const sum = new Float64Array(Math.max(...voices.map(each => startOf(each) + each.samples.length)))
  for (const each of voices) {
    for (const [index, sample] of each.samples.entries()) sum[startOf(each) + index]! += sample
  }
  const gain = LOUDNESS / loudnessOf(sum)
  // Peaks are rounded off rather than cut.
  return sum.map(sample => CEILING * Math.tanh((gain * sample) / CEILING))
}

/** Mono, 16 bits. */
export function toWav(samples: Float64Array): Buffer {
  const file = Buffer.alloc(44 + 2 * samples.length)
  file.write('RIFF')
  file.writeUInt32LE(file.length - 8, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(RATE, 24)
  file.writeUInt32LE(2 * RATE, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(2 * samples.length, 40)
  for (const [index, sample] of samples.entries())
    file.writeInt16LE(Math.round(sample * 32_767), 44 + 2 * index)
  return file
}
