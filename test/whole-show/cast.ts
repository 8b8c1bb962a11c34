import { STREAMER_WITH_KEY } from '../live-room/join.ts'
import type { Gift, Viewer } from '../live-room/messages.ts'
import { CLIENT_ID } from '../services/spotify.ts'

export const VIEWERS = {
  anna: { handle: 'anna', nickname: 'Anna', follower: true },
  ben: { handle: 'ben', nickname: 'Ben' },
  mia: { handle: 'mia', nickname: 'Mia', moderator: true },
} satisfies Record<string, Viewer>

export const GIFTS = {
  rose: { id: 5655, name: 'Rose', coins: 1 },
  comet: { id: 9001, name: 'Comet', coins: 300 },
} satisfies Record<string, Gift>

/** Each is named after the event that plays it. */
export const SOUNDS = ['any_gift', 'follow', 'share']

/** The settings of a streamer who uses all that there is. What isn't named here is on from the start. */
export const everythingOn = (eventPort: number) => ({
  ...STREAMER_WITH_KEY,
  eventApi: { enabled: true, port: eventPort },
  overlayHost: { enabled: true },
  battle: { joinDuration: 4000, commentaryDelay: 50, botFill: false },
  bossOverlay: { maxHp: 5000 },
  chatFeedOverlay: { maxMessages: 20 },
  socialsOverlay: {
    presence: { mode: 'always' },
    accounts: [{ id: 'one', platform: 'twitch', handle: 'streamer_tv' }],
  },
  soundLibrary: SOUNDS.map(id => ({ id, name: id, source: 'upload', localPath: `data/sounds/${id}.wav` })),
  soundAlerts: {
    rules: SOUNDS.map(id => ({ id, enabled: true, trigger: { kind: id }, sound: { soundId: id } })),
  },
  spotify: { clientId: CLIENT_ID },
  streamerCard: { lookup: { platform: 'epic', username: 'Nova' } },
  // Never armed here: the keys would be pressed on the computer of whoever runs this.
  streamInteractions: { interactions: [{ id: 'jump', name: 'Jump', trigger: { event: 'follows' } }] },
  timerOverlay: { deltas: { perCoin: 1, perFollow: 60 } },
  tts: { enabled: true, voice: 'streamlabs-brian', permissions: { allUsers: true } },
})
