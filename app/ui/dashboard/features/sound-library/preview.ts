/** Pausing alone keeps the clip in memory and its request open. */
export function releaseAudio(audio: HTMLAudioElement): void {
  audio.pause()
  audio.removeAttribute('src')
  audio.load()
}

/** Auditions one sound at a time, past the alerts' queue. Volumes are in percent. */
export function createPreview(onFailure: () => void) {
  let current: HTMLAudioElement | undefined

  function stop(): void {
    if (current) releaseAudio(current)
    current = undefined
  }

  function setVolume(volume: number): void {
    if (current) current.volume = volume / 100
  }

  function play(url: string, volume: number): void {
    stop()
    const audio = new Audio(url)
    current = audio
    setVolume(volume)
    audio.onended = stop
    audio.play().catch(() => {
      // Stopping a sound that has not begun refuses its start as well.
      if (current !== audio) return
      stop()
      onFailure()
    })
  }

  return { play, stop, setVolume }
}
