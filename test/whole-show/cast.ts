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
const ALERTS = ['any_gift', 'follow', 'share']
export const SOUNDS = [...ALERTS, 'horn']

export const REPLY = 'We play at eight every evening.'

/** The settings of a streamer who uses all that there is. What isn't named here is on from the start. */
export const everythingOn = (eventPort: number) => ({
  ...STREAMER_WITH_KEY,
  eventApi: { enabled: true, port: eventPort },
  overlayHost: { enabled: true },
  battle: { joinDuration: 4000, commentaryDelay: 50, botFill: false },
  bossOverlay: { maxHp: 5000 },
  chatFeedOverlay: { maxMessages: 20 },
  customCommands: [
    {
      id: 'when',
      name: 'When',
      trigger: '!when',
      message: REPLY,
      cooldownSeconds: 1,
      allowedRoles: ['all_users'],
    },
  ],
  socialsOverlay: {
    presence: { mode: 'always' },
    accounts: [{ id: 'one', platform: 'twitch', handle: 'streamer_tv' }],
  },
  soundLibrary: SOUNDS.map(id => ({ id, name: id, source: 'upload', localPath: `data/sounds/${id}.wav` })),
  soundAlerts: {
    rules: ALERTS.map(id => ({ id, enabled: true, trigger: { kind: id }, sound: { soundId: id } })),
  },
  soundboard: { pads: [{ soundId: 'horn' }] },
  spotify: { clientId: CLIENT_ID },
  streamerCard: { lookup: { platform: 'epic', username: 'Nova' } },
  streamInteractions: { interactions: [{ id: 'jump', name: 'Jump', trigger: { event: 'follows' } }] },
  timerOverlay: { deltas: { perCoin: 1, perFollow: 60 } },
  tts: { enabled: true, voice: 'streamlabs-brian', permissions: { allUsers: true } },
})
