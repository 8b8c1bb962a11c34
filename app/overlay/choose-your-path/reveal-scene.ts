import { element } from '../shared/element.ts'

/** The level's video. It is muted, since its sound plays in the dashboard. */
export function createRevealScene(onOver: (roundId: string) => void) {
  const video = element('video', 'level-video')
  video.muted = true
  video.playsInline = true
  video.preload = 'auto'
  const caption = element('p', 'reveal-caption', 'THE PATH HAS CHOSEN')
  const node = element('section', 'reveal-scene', video, element('div', 'vignette'), caption)
  let loadedRound: string | undefined

  return {
    node,

    play(roundId: string, url: string, startedAt: number | null): void {
      if (roundId === loadedRound) return
      loadedRound = roundId
      video.onloadedmetadata = () => {
        // A page that comes late, or was reloaded, catches up with the sound.
        const elapsed = startedAt ? Math.max(0, Date.now() - startedAt) / 1000 : 0
        if (Number.isFinite(video.duration) && elapsed < video.duration) video.currentTime = elapsed
        video.play().catch(error => console.warn('The level did not start:', error))
      }
      video.onended = () => onOver(roundId)
      video.onerror = () => onOver(roundId)
      video.src = url
    },

    /** Gives the decoder back too. */
    drop(): void {
      if (!loadedRound) return
      loadedRound = undefined
      video.pause()
      video.removeAttribute('src')
      video.load()
    },
  }
}
