import { signal } from '@preact/signals'
import { findSound } from '../sound-library/library.ts'
import { createAudioCache } from './audio-cache.ts'
import { board, boardError, padAt } from './state.ts'

/** A new object with each play, by which the late failure of an earlier one is told apart. */
export const playing = signal<{ index: number; soundId: string; audio: HTMLAudioElement } | null>(null)

const cache = createAudioCache(() => playing.peek()?.soundId)

export function stop(): void {
  playing.value?.audio.pause()
  playing.value = null
}

/** Stops the pad if it is the one that plays. */
export function play(index: number): void {
  const pad = padAt(index)
  if (!pad || !findSound(pad.soundId)) return
  const wasPlaying = playing.value?.index === index
  stop()
  if (wasPlaying) return

  const audio = cache.audioFor(pad.soundId)
  const current = { index, soundId: pad.soundId, audio }
  function fail(): void {
    if (playing.value !== current) return
    stop()
    boardError.value = 'Could not play that sound.'
  }
  audio.currentTime = 0
  audio.volume = pad.volume / 100
  audio.onended = () => playing.value === current && stop()
  audio.onerror = fail
  playing.value = current
  audio.play().catch(fail)
}

// What plays follows its pad, whoever changes that: the editor, a load, or a sound being deleted.
board.subscribe(({ pads }) => {
  const current = playing.peek()
  if (!current) return
  const pad = pads[current.index]
  if (pad?.soundId === current.soundId) current.audio.volume = pad.volume / 100
  else stop()
})

export function preloadSounds(): void {
  const pads = board.value.pads.flatMap(pad => (pad && findSound(pad.soundId) ? pad : []))
  const withShortcut = pads.filter(pad => pad.shortcut)
  cache.preload(
    pads.map(pad => pad.soundId),
    withShortcut.map(pad => pad.soundId),
  )
}
