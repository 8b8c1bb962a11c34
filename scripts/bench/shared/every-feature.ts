import { createProcessStarter } from '#core/interactions/process-starter.ts'
import type { Engines, World } from '#server/engines.ts'
import { callCreator, design, webhookItem } from '#test/features/creator.ts'
import { call } from '#test/http-call.ts'

/** What isn't named here is on from the start. */
const SETTINGS = {
  customCommands: [{ id: 'discord', trigger: '!discord', message: 'Join us!', allowedRoles: ['all_users'] }],
  bossOverlay: { commands: { start: { allowedRoles: ['all_users'] } } },
  socialsOverlay: { accounts: [{ id: 'one', platform: 'twitch', handle: 'anna' }] },
  spotify: { clientId: 'bench', songRequests: { allowedRoles: { all_users: true } } },
  streamInteractions: {
    interactions: [
      { id: 'jump', trigger: { event: 'chat_command', command: '!jump' }, action: { key: 'space' } },
      { id: 'run', trigger: { event: 'likes', likeThreshold: 5 }, action: { key: 'w' } },
    ],
  },
  timerOverlay: { deltas: { perCoin: 1, perFollow: 60, perShare: 5, perLike: 0.01, perChat: 1 } },
  tts: { enabled: true, voice: 'streamlabs-brian', permissions: { allUsers: true } },
}

const TRACK = { id: 'one', uri: 'spotify:track:one', name: 'A Song', duration_ms: 200_000, artists: [] }
const CLIP = Buffer.concat(Array(100).fill(Buffer.concat([Buffer.of(0xff, 0xfb, 0x90, 0xc0)], 417)))

/** By path. They answer at once: what is measured is our share of the work. */
const SERVICES: Record<string, () => Response> = {
  '/api/token': () => Response.json({ access_token: 'access', refresh_token: 'refresh', expires_in: 3600 }),
  '/v1/search': () => Response.json({ tracks: { items: [TRACK] } }),
  '/v1/me/player/currently-playing': () => Response.json({ is_playing: true, progress_ms: 0, item: TRACK }),
  '/v1/me/player/queue': () => Response.json({ currently_playing: TRACK, queue: [] }),
  '/polly/speak': () => Response.json({ success: true, speak_url: 'https://polly.streamlabs.com/clip' }),
  '/clip': () => new Response(CLIP, { headers: { 'content-type': 'audio/mpeg' } }),
  '/lights': () => new Response(),
}

const startProcess = createProcessStarter()

export const OUTSIDE = {
  fetch: async address =>
    SERVICES[new URL(String(address)).pathname]?.() ?? new Response(null, { status: 404 }),
  fetchAvailableGifts: async () => [],
  shell: {
    sendTikTokChat: async () => ({ status: 'submitted' }),
    createTikTokPageSource() {
      throw new Error('The benchmark listens on the push socket.')
    },
  },
  // Starting a process can hold the event loop up, so a press starts a real one, as the application does.
  keyboard: {
    platform: 'win32',
    spawnProcess: (_command, _args, options) => startProcess(process.execPath, ['--version'], options),
  },
} satisfies Partial<World>

/** The events by which pages hear of each feature. A show without one of them has measured too little. */
export const SIGNS_OF_LIFE = [
  'battle-join',
  'boss-hit',
  'follow-rank-reveal',
  'gift-alert',
  'spotify-command',
  'stream-interaction-execution',
  'timer-state',
  'tts-audio',
]

/** Answers the address of the Screen with the streamer's own alerts. */
export async function switchEverythingOn(engines: Engines, port: number): Promise<string> {
  const { status } = await call(port, '/settings', { body: SETTINGS })
  if (status !== 200) throw new Error('The settings were refused.')
  engines.interactions.setArmed(true)
  engines.timer.start()
  engines.boss.beginRun()
  const signIn = new URL(engines.spotify.beginSignIn(`http://127.0.0.1:${port}/api/spotify/callback`))
  const outcome = await engines.spotify.finishSignIn(signIn.searchParams.get('state')!, 'code')
  if (outcome !== 'connected') throw new Error(`The sign-in at Spotify ended as ${outcome}.`)
  const { url } = await callCreator(port).putOnScreen(
    design('follows'),
    design('gifts', { trigger: { event: 'gift' } }),
    webhookItem('lights', 'http://127.0.0.1:1/lights', { event: 'gift' }),
  )
  return url
}
