import { once } from 'node:events'
import { createServer, type IncomingMessage } from 'node:http'
import { type AddressInfo, createServer as createTcpServer, type Server, type Socket } from 'node:net'
import { SignConfig, WebcastWebConfigDefaults } from 'tiktok-live-connector'
import { afterEach, expect, test } from 'vitest'
import { fetchAvailableGifts } from './available-gifts.ts'

const ROOM_PAGE = `<script id="SIGI_STATE" type="application/json">${JSON.stringify({
  LiveRoom: { liveRoomUserInfo: { user: { roomId: '77' } } },
})}</script>`

const TLS_HANDSHAKE = 0x16

let server: Server
afterEach(() => server.close())

/** Makes a server of ours the platform and its signing service. */
async function listen(newServer: Server, address = '127.0.0.1'): Promise<void> {
  server = newServer.listen(0, address)
  await once(server, 'listening')
  const host = `${address}:${(server.address() as AddressInfo).port}`
  Object.assign(SignConfig, { basePath: `http://${host}`, cachedInstance: undefined })
  WebcastWebConfigDefaults.TIKTOK_HOST_WEB = host
  WebcastWebConfigDefaults.TIKTOK_HOST_WEBCAST = host
}

async function sign(request: IncomingMessage): Promise<string> {
  const { url } = JSON.parse((await request.toArray()).join(''))
  return JSON.stringify({ response: { signedUrl: `${url}&signature=ours`, tokens: { signature: 'ours' } } })
}

test.each([
  ['the list', '{"data":{"gifts":[{"id":5655,"name":"Rose"}]}}', [{ id: 5655, name: 'Rose' }]],
  ['nothing where the room has none', '{"status_code":4003}', null],
  ['nothing for a page in place of data', '<html>Are you a robot?</html>', null],
])('answers %s', async (_case, listAnswer, expected) => {
  const asked: unknown[] = []
  const platform = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url!, 'http://platform')
    if (pathname === '/@anna/live') {
      response.end(ROOM_PAGE)
    } else if (pathname === '/webcast/gift/list/') {
      asked.push(searchParams.get('room_id'), searchParams.get('signature'))
      response.end(listAnswer)
    } else {
      response.setHeader('content-type', 'application/json').end(await sign(request))
    }
  })
  await listen(platform)
  expect(await fetchAvailableGifts('anna')).toEqual(expected)
  expect(asked).toEqual(['77', 'ours'])
})

test('gives up on a platform that keeps silent, and asks any other machine through encryption only', async () => {
  const greetings: number[] = []
  const sockets: Socket[] = []
  const silent = createTcpServer(socket => {
    sockets.push(socket)
    socket.on('error', () => {}).once('data', data => greetings.push(data[0]!))
  })
  // Reaches this machine, but isn't one of its own names.
  await listen(silent, '0.0.0.0')

  await expect(fetchAvailableGifts('anna', 500)).rejects.toThrow('TikTok did not answer in time.')
  await expect.poll(() => greetings).toEqual([TLS_HANDSHAKE])
  for (const socket of sockets) socket.destroy()
})
