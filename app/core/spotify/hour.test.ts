import { expect, test } from 'vitest'
import { createSongRequests } from '#test/features/song-requests.ts'
import { startSpotify, trackCalled } from '#test/services/spotify.ts'

const service = await startSpotify()
const { state } = service
const { signIn } = createSongRequests(service)

type Track = ReturnType<typeof trackCalled>

const VIEWERS = ['ANNA', 'BEN', 'CLEO', 'DAN', 'EMIL']
const SONG_MS = 100_000
/** As many songs of its queue as Spotify shows, without those that the next steps may push out. */
const SIGHT = 18

/** The same throws for the same seed. */
function createDice(seed: number) {
  let last = seed
  return (sides: number) => {
    last = (last * 48_271) % 2_147_483_647
    return last % sides
  }
}

const songs = (name: string, count: number) =>
  Array.from({ length: count }, (_, n) => trackCalled(`${name} ${n}`))

test.each([
  ['playlist', 2, true],
  ['queue', 3, true],
  ['playlist', 1, false],
  ['queue', 2, false],
] as const)(
  'an hour beside thirty songs of the streamer in their %s agrees with Spotify, seed %i, originals named: %s',
  async (where, seed, namesOriginals) => {
    service.reset()
    state.namesOriginals = namesOriginals
    const roll = createDice(seed)
    const { say, look, advance } = await signIn({ skipEnabled: true })
    state.playlist = songs('later', 200)
    state[where].unshift(...songs('own', 30))
    service.playNext()

    const requesters = new Map<Track, string>()
    const log: string[] = []
    let time = 0
    let [askedAt, skippedAt] = [0, 0]

    function pass(ms: number): void {
      advance(ms)
      time += ms
      state.progressMs += ms
    }

    const requests = () => state.queue.filter(track => requesters.has(track))
    const any = () => state.queue[roll(Math.min(SIGHT, state.queue.length) || 1)]
    const isOnce = ({ name }: Track) =>
      [state.current, ...state.queue, ...state.playlist].filter(track => track?.name === name).length === 1

    /** Of two equal songs side by side nobody could tell which is whose, but that the playlist's is the last. */
    function change(queue: Track[], current = state.current): boolean {
      const line = [current, ...queue]
      if (line.some((track, index) => track?.name === line[index + 1]?.name)) return false
      Object.assign(state, { queue, current })
      return true
    }

    async function request(): Promise<string> {
      const viewer = VIEWERS[roll(VIEWERS.length)]!
      const known = [...state.queue, ...state.playlist][roll(SIGHT)]!
      const isKnown = state.queue.length < SIGHT && roll(2) === 0 && change([...state.queue, known])
      if (isKnown) state.queue.pop()
      const name = isKnown ? known.name : `wish at ${time}`
      const own = requests().filter(track => requesters.get(track) === viewer)
      const truth = requests().length === 10 ? 'queue-full' : own.length === 2 ? 'user-limit' : 'queued'
      expect(await say(viewer.toLowerCase(), `!play ${name}`)).toBe(truth)
      if (truth === 'queued') requesters.set(state.queue.at(-1)!, viewer)
      askedAt = time
      return `${viewer} asks for ${name}: ${truth}`
    }

    const steps = [
      request,
      request,
      request,
      () => 'nothing',
      async function skipTwice() {
        if (time < skippedAt + 17_000) return
        const next = state.queue[0] ?? state.playlist[0]
        skippedAt = time
        const first = say('fay', '!skip')
        pass(800)
        expect([await first, await say('gus', '!skip')]).toEqual(['skipped', 'skipped'])
        expect(state.current).toBe(next)
      },
      function deleteOne() {
        const gone = any()
        change(state.queue.filter(track => track !== gone))
      },
      function moveOne() {
        const moved = any()
        if (!moved || !isOnce(moved)) return
        const others = state.queue.filter(track => track !== moved)
        change(others.toSpliced(roll(Math.min(SIGHT, others.length) + 1), 0, moved))
      },
      function addTheSame() {
        const wish = any()
        if (wish && state.queue.length < SIGHT) change([...state.queue, trackCalled(wish.name)])
      },
      function playTheSame() {
        const wish = requests().find(isOnce)
        // Before that, the request itself may have come and gone between two looks.
        if (wish && time > askedAt + 15_000 && change(state.queue, trackCalled(wish.name)))
          state.progressMs = 0
      },
      function playAnotherCopy() {
        const wish = any()
        if (wish) state.copies.add(wish.name)
      },
    ]

    while (time < 3_600_000) {
      pass(5000 + roll(6000))
      const step = steps[roll(steps.length)]!
      if (state.progressMs > SONG_MS) service.playNext()
      else log.push((await step()) ?? step.name)
      pass(1500)

      const { title, requestedBy, queueLength, queueItems } = await look()
      const shown = { title, requestedBy, queueLength, queueItems }
      expect(shown, log.slice(-5).join(', ')).toEqual({
        title: state.current!.name,
        requestedBy: requesters.get(state.current!) ?? '',
        queueLength: requests().length,
        queueItems: requests()
          .slice(0, 3)
          .map(track => ({
            title: track.name,
            artists: 'First Artist, Second Artist',
            requestedBy: requesters.get(track),
          })),
      })
    }
  },
)
