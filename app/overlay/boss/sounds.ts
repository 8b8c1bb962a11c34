import { isOutOfSight } from '../shared/page-mode.ts'

/** Made by `scripts/art/boss-sounds.ts`. */
const SOUND_ASSETS = {
  bubble: ['bubble'],
  hit: ['hit-1', 'hit-2', 'hit-3'],
  clockTick: ['clock-tick'],
  escaped: ['escaped'],
  levelCleared: ['level-cleared'],
  overdrive: ['overdrive'],
  spawn: ['spawn'],
}
type Cue = keyof typeof SOUND_ASSETS

const DEFAULT_VOLUME = 0.15
/** Closer than this, two plays of a cue are heard as one that is louder; a storm of likes would bring hundreds. */
const MIN_GAP_MS = 60
/** More than the longest sound takes. */
const REST_AFTER_MS = 10_000

interface Listening {
  /** The `soundVolume` setting as it is now. */
  readVolume(): number | undefined
  startsMuted: boolean
}

/** The boss page's sound effects, behind one volume. No failure in here reaches the page. */
export function createBossSounds({ readVolume, startsMuted }: Listening) {
  let audio: { context: AudioContext; master: GainNode } | undefined
  let isMuted = startsMuted
  let resting: ReturnType<typeof setTimeout> | undefined
  /** It has run before, so it will again without a click. */
  let wakesByItself = false
  const buffers = new Map<string, Promise<AudioBuffer>>()
  const lastPlayed = new Map<Cue, number>()

  function updateMasterVolume(): void {
    const volume = readVolume() ?? DEFAULT_VOLUME
    if (audio) audio.master.gain.value = isMuted ? 0 : Number.isFinite(volume) ? volume : DEFAULT_VOLUME
  }

  function getAudioCtx() {
    if (!audio) {
      const context = new AudioContext()
      audio = { context, master: context.createGain() }
      audio.master.connect(context.destination)
      updateMasterVolume()
    }
    // Whatever its state: it may just be going to rest.
    audio.context.resume().catch(() => {})
    clearTimeout(resting)
    resting = setTimeout(rest, REST_AFTER_MS)
    return audio
  }

  /** A context that runs keeps the sound device and a thread busy, in silence too. */
  function rest(): void {
    if (audio?.context.state !== 'running') return
    wakesByItself = true
    audio.context.suspend().catch(() => {})
  }

  async function fetchAudio(name: string): Promise<AudioBuffer> {
    const { context } = getAudioCtx()
    const response = await fetch(`/sounds/boss/${name}.wav`)
    if (!response.ok) throw new Error(`status ${response.status}`)
    return context.decodeAudioData(await response.arrayBuffer())
  }

  function loadAudioBuffer(name: string): Promise<AudioBuffer> {
    const known = buffers.get(name)
    if (known) return known
    const loading = fetchAudio(name)
    buffers.set(name, loading)
    // Forgotten, so that the next play tries again.
    loading.catch(() => buffers.delete(name))
    return loading
  }

  function start(cue: Cue, buffer: AudioBuffer): void {
    const now = performance.now()
    if (now - (lastPlayed.get(cue) ?? -Infinity) < MIN_GAP_MS) return
    lastPlayed.set(cue, now)
    const { context, master } = getAudioCtx()
    // A context that may not play yet would keep every sound, and let them all out at the first click. One that
    // only rests begins with this sound as it wakes.
    if (context.state !== 'running' && !wakesByItself) return
    const source = context.createBufferSource()
    source.buffer = buffer
    source.playbackRate.value = 0.95 + Math.random() * 0.1
    source.connect(master)
    source.start()
  }

  function playSound(cue: Cue): void {
    if (isOutOfSight()) return
    const variants = SOUND_ASSETS[cue]
    loadAudioBuffer(variants[Math.floor(Math.random() * variants.length)]!)
      .then(buffer => start(cue, buffer))
      .catch(() => {})
  }

  return {
    soundBubble: () => playSound('bubble'),
    soundHit: () => playSound('hit'),
    soundClockTick: () => playSound('clockTick'),
    soundEscaped: () => playSound('escaped'),
    soundDefeated: () => playSound('levelCleared'),
    soundTierUp: () => playSound('overdrive'),
    soundSpawn: () => playSound('spawn'),
    /** After every change of the settings. */
    updateMasterVolume,

    /** For the window message `preview-sound-mute`. */
    setMuted(muted: boolean): void {
      isMuted = muted
      updateMasterVolume()
    },

    preloadSoundAssets(): void {
      for (const name of Object.values(SOUND_ASSETS).flat()) void loadAudioBuffer(name)
    },
  }
}
