/**
 * The browser loads no sound and no video for a hidden page that has never played one, so a dashboard that is
 * minimised before its first alert would stay mute. A moment of silence counts as playing, and as a stream
 * it has nothing to load, so it also works for a page that comes back from a crash while minimised.
 */
export async function wakeAudio(): Promise<void> {
  const context = new AudioContext()
  const silence = new Audio()
  silence.srcObject = context.createMediaStreamDestination().stream
  await silence
    .play()
    .catch(error => console.warn('Sounds and videos may wait while the page is hidden:', error))
  silence.srcObject = null
  await context.close()
}
