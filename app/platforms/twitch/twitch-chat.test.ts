import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import type { TwitchSettings } from '#contracts/settings/twitch.ts'
import { createBattle } from '#core/battle/battle.ts'
import { createChatOutbox } from '#core/chat-outbox/chat-outbox.ts'
import { createTestEngagement } from '#test/features/engagement.ts'
import { createTwitchChat } from './twitch-chat.ts'

const TOKEN = 'oauth:right'

/** The adapter before a chat server on loopback, which knows one token. */
async function start(changes: Partial<TwitchSettings> = {}) {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  await once(server, 'listening')
  const heard: string[] = []
  const say = (line: string) => {
    for (const socket of server.clients) socket.send(`${line}\r\n`)
  }
  const hangUp = () => {
    for (const socket of server.clients) socket.close()
  }
  server.on('connection', socket =>
    socket.on('message', data => {
      const [command, name = ''] = String(data).split(' ')
      heard.push(String(data))
      if (command === 'JOIN') say(`@mod=0 :tmi.twitch.tv USERSTATE ${name}`)
      if (command !== 'NICK') return
      if (name.startsWith('justinfan') || heard.includes(`PASS ${TOKEN}`)) {
        say(`:tmi.twitch.tv 001 ${name} :Welcome\r\n:tmi.twitch.tv 376 ${name} :>`)
      } else {
        say(':tmi.twitch.tv NOTICE * :Login authentication failed')
      }
    }),
  )
  onTestFinished(() => {
    hangUp()
    server.close()
  })

  const twitch = { username: 'host', oauthToken: TOKEN, channel: '#Arena', ...changes }
  const runChatEffects = vi.fn()
  const { engagement } = createTestEngagement({ runChatEffects })
  const broadcast = vi.fn()
  const rules = { ...defaultSettings.battle }
  const readSettings = () => ({ ...defaultSettings, twitch, battle: rules })
  const battle = createBattle({ readSettings, broadcast })
  const chat = createTwitchChat({
    readSettings,
    battle,
    broadcast,
    engagement,
    outbox: createChatOutbox(),
    address: { server: '127.0.0.1', port: (server.address() as AddressInfo).port },
  })
  engagement.handle('follow', { uniqueId: 'earlier' })
  await chat.connect()
  return { chat, battle, rules, twitch, engagement, runChatEffects, broadcast, heard, say, hangUp }
}

test("reads the channel's chat but not its own lines, speaks in it, and ends the session with the socket", async () => {
  const { chat, twitch, engagement, runChatEffects, broadcast, heard, say, hangUp } = await start()
  expect(broadcast.mock.calls).toEqual([['platform-status', { platform: 'twitch', connected: true }]])
  await expect.poll(() => heard).toContain('JOIN #arena')

  chat.sendTwitchSystemMessage('Round 1\r\nPART #arena')
  await expect.poll(() => heard).toContain('PRIVMSG #arena :Round 1 PART #arena')
  say(
    '@badges=subscriber/12;display-name=Ann;mod=1;user-id=42 :ann!ann@ann.tmi.twitch.tv PRIVMSG #arena :Good luck',
  )
  await expect
    .poll(() => engagement.getState().chat)
    .toMatchObject([{ platform: 'twitch', message: 'Good luck', user: { id: '42', username: 'ann' } }])
  expect(runChatEffects.mock.calls[0]?.[1]).toMatchObject({ isModerator: true, isSubscriber: true })

  twitch.channel = 'ARENA'
  expect(chat.sendTwitchSystemMessage('Round 2')).toMatchObject({ status: 'queued' })
  twitch.channel = 'elsewhere'
  expect(chat.sendTwitchSystemMessage('Round 3')).toMatchObject({ reason: 'not-ready' })

  hangUp()
  await expect.poll(() => engagement.getState().counters.follows).toBe(0)
})

test.each([
  ['no token', { oauthToken: '' }, [true]],
  ['a wrong token', { oauthToken: 'oauth:wrong' }, [false]],
  ['no channel', { channel: '' }, []],
])('with %s nothing is said, and the session stays', async (_name, changes, statuses) => {
  const { chat, engagement, broadcast } = await start(changes)
  expect(broadcast.mock.calls.map(([, status]) => status.connected)).toEqual(statuses)
  expect(chat.sendTwitchSystemMessage('Round 1')).toMatchObject({ reason: 'not-ready' })
  expect(engagement.getState().counters.follows).toBe(1)
})

test('plays the chat battle for those who may start it, and cancels it with the socket', async () => {
  const { battle, rules, broadcast, heard, say, hangUp } = await start()
  const write = (name: string, text: string, tags = 'mod=0') =>
    say(`@${tags};user-id=${name} :${name}!${name}@${name}.tmi.twitch.tv PRIVMSG #arena :${text}`)
  rules.triggerPermission = 'mods'
  write('ann', '!chat start', 'display-name=host')
  write('ann', '!join')
  write('arena', '!Chat Start', 'badges=broadcaster/1')
  write('ann', '!chat stop')
  write('bob', '!join')
  await expect.poll(() => battle.getBattleStatus().players).toEqual(['bob'])
  await expect.poll(() => heard.join()).toContain('Type !join to enter!')

  hangUp()
  await expect.poll(() => broadcast.mock.calls).toContainEqual(['battle-cancel'])
})
