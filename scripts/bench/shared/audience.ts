import { messages, pushFrame, type Viewer } from '#test/live-room/messages.ts'

/** A slice is a twentieth of a second of 1,000 likes, 100 chat lines and 20 gifts a second. */
export const FRAME_MS = 10
export const SLICE_FRAMES = 5
const FRAME_LIKES = 10
/** With its gift, and one follow, share or join. */
export const SLICE_MESSAGES = SLICE_FRAMES * (FRAME_LIKES + 1) + 2

/** Once a slice somebody sends enough at once to hit the boss, whatever the size of the room. */
const LIKES_FOR_A_HIT = 50

const ARRIVING_AT_ONCE = 50

const GIFTS = [
  { id: 5655, name: 'Rose', coins: 1 },
  { id: 5655, name: 'Rose', coins: 1, repeatCount: 7, streak: 'ended' },
  { id: 9001, name: 'Comet', coins: 300 },
] as const

/** Every other line is one of these, so that each game and command is played and begins again when it has ended. */
const COMMANDS = [
  '!boss start',
  '!chat start',
  '!join',
  '.Read this aloud',
  '!join',
  '!play some song',
  '!discord',
  '!jump',
  '!top',
]

/** A fixed number of viewers, who take turns. Each frame of theirs ends with its one chat line. */
export function createAudience(viewers: number, wallNow: () => number = Date.now) {
  let turn = 0
  let lines = 0
  let slices = 0

  const viewerAt = (index: number): Viewer => ({
    handle: `viewer.${String(index).padStart(5, '0')}`,
    follower: true,
    moderator: index % 4 === 0,
    teamLevel: 4,
    gifterLevel: 12,
  })
  const someone = () => viewerAt((++turn * 7919) % viewers)
  const nextLine = () => (++lines % 2 ? `Hello ${lines}!` : COMMANDS[(lines / 2) % COMMANDS.length]!)

  return {
    /** Everybody likes and gives once, so that all of them are known and ranked. */
    *arrive(): Generator<Buffer[]> {
      for (let first = 0; first < viewers; first += ARRIVING_AT_ONCE) {
        const stamp = { createTime: wallNow() }
        const group = Array.from({ length: Math.min(ARRIVING_AT_ONCE, viewers - first) }, (_, index) => [
          messages.like(viewerAt(first + index), 15, 0, stamp),
          messages.gift(viewerAt(first + index), { ...stamp, repeatCount: index + 1 }),
        ])
        yield [pushFrame([...group.flat(), messages.chat(viewerAt(first), 'Hello!', stamp)])]
      }
    },

    nextSlice(): Buffer[] {
      const stamp = { createTime: wallNow() }
      let likes = 0
      const like = () => messages.like(someone(), likes++ === 0 ? LIKES_FOR_A_HIT : 1, turn * 2, stamp)
      const rare = [messages.follow, messages.share, messages.join][++slices % 3]!
      const once = [
        rare(someone(), stamp),
        messages.gift(someone(), { ...GIFTS[slices % GIFTS.length], ...stamp }),
      ]
      return Array.from({ length: SLICE_FRAMES }, (_, frame) =>
        pushFrame([
          ...Array.from({ length: FRAME_LIKES }, like),
          ...(frame === 0 ? once : []),
          messages.chat(someone(), nextLine(), stamp),
        ]),
      )
    },
  }
}
