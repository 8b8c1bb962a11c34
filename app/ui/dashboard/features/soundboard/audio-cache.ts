import { soundUrl } from '../sound-library/library.ts'
import { releaseAudio } from '../sound-library/preview.ts'

const WARM_LIMIT = 8

/** Keeps a few sounds loaded, so that a key starts its sound without a request. It never drops the one that plays. */
export function createAudioCache(playingSound: () => string | undefined) {
  /** From the least to the most recently used. */
  const elements = new Map<string, HTMLAudioElement>()

  function createAudio(soundId: string): HTMLAudioElement {
    const audio = new Audio(soundUrl(soundId))
    audio.addEventListener('error', () => elements.get(soundId) === audio && elements.delete(soundId))
    elements.set(soundId, audio)
    return audio
  }

  function dropWhere(isSpare: (soundId: string) => boolean): void {
    for (const [soundId, audio] of elements) {
      if (soundId === playingSound() || !isSpare(soundId)) continue
      releaseAudio(audio)
      elements.delete(soundId)
    }
  }

  const trimAudio = (keep: readonly string[]) =>
    dropWhere(soundId => elements.size > WARM_LIMIT && !keep.includes(soundId))

  function audioFor(soundId: string): HTMLAudioElement {
    const audio = elements.get(soundId) ?? createAudio(soundId)
    elements.delete(soundId)
    elements.set(soundId, audio)
    trimAudio([soundId])
    return audio
  }

  /** Lets go of what is not `used`, and loads as many of `wanted` as there is room for. */
  function preload(used: readonly string[], wanted: readonly string[]): void {
    dropWhere(soundId => !used.includes(soundId))
    const playing = playingSound()
    const room = playing ? WARM_LIMIT - 1 : WARM_LIMIT
    const warm = [...new Set(wanted)].filter(soundId => soundId !== playing).slice(0, room)
    for (const soundId of warm) if (!elements.has(soundId)) createAudio(soundId)
    trimAudio(warm)
  }

  return { audioFor, preload }
}
