import { expect, test, vi } from 'vitest'
import { joinLiveRoom } from '#test/live-room/join.ts'
import { fetchFromLoopback, startLocalServer } from '#test/local-server.ts'
import { replies, startVoiceServices } from '#test/voices/services.ts'
import { writeTinyModel } from '#test/voices/tiny-model.ts'

let google = fetchFromLoopback
const server = await startLocalServer({
  voiceModelDir: writeTinyModel(),
  fetch: (address, options) =>
    (String(address).includes('google.com') ? google : fetchFromLoopback)(address, options),
})

test('while Google hangs, a line from the live room is read by the local voice, and the logs say so', async () => {
  const services = await startVoiceServices()
  services.reply['/speech-api/v2/synthesize'] = replies.hang
  google = services.fetch
  const log = vi.spyOn(console, 'log')
  await server.saveSettings({
    googleTts: { apiKey: 'key-of-their-own' },
    tts: { enabled: true, voice: 'google-male', commentFilter: 'all', permissions: { allUsers: true } },
  })
  const room = await joinLiveRoom(server)
  room.chat('anna', 'hello there')

  await expect
    .poll(() => server.ttsEvents.snapshot().records)
    .toMatchObject([
      { event: 'synth_fail', engine: 'google', reason: 'timeout' },
      { event: 'synth_ok', engine: 'kokoro', reason: 'fallback' },
    ])
  expect(log).toHaveBeenCalledWith('[TTS AUDIO] generated engine=kokoro reason=fallback')
})
