import { once } from 'node:events'
import { constants, getPriority } from 'node:os'
import { expect, onTestFinished, test, vi } from 'vitest'
import { BrowserWindow } from '#desktop/index.ts'
import { createPageConnection } from '#platforms/tiktok/transports/live-page.ts'
import { browseSite } from '#test/live-room/browse-site.ts'
import { startLiveRoom } from '#test/live-room/room.ts'
import { PATIENCE_MS } from '#test/patience.ts'
import { createTikTokPageTap } from './page-tap.ts'

// What it says by itself would come between the frames that are counted here.
const room = await startLiveRoom({ silent: true })
const site = await browseSite(room)
const pages = () => BrowserWindow.getAllWindows().map(win => win.webContents)

async function startTap(options = {}) {
  await vi.waitUntil(() => !room.listeners())
  const tap = createTikTokPageTap(options)
  tap.start('@@streamer')
  await vi.waitUntil(() => room.listeners() && tap.getMemoryMB())
  return { tap, page: pages()[0]! }
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

test.each(['', 'a b', 'a'.repeat(41), '../login'])('"%s" is no handle', handle => {
  expect(() => createTikTokPageTap().start(handle)).toThrow('invalid handle')
  expect(pages()).toEqual([])
})

test("only binary frames of TikTok's own sockets are passed on, and nothing after a stop", async () => {
  const { tap, page } = await startTap()
  const heard: unknown[] = []
  tap.on('frame', bytes => heard.push([...bytes])).on('lost', loss => heard.push(loss))
  await page.executeJavaScript(`void new WebSocket('wss://ads.example/push')`)
  await vi.waitUntil(() => room.listeners() === 2)
  for (const frame of ['text', Buffer.of(1, 255), Buffer.alloc(5_000_000), Buffer.of(2)])
    room.sendBytes(frame)
  await expect.poll(() => heard).toEqual([[1, 255], [2]])
  tap.stop()
  await vi.waitUntil(() => !room.listeners())
  expect(heard).toHaveLength(2)
})

test("the end of one of TikTok's own sockets is told at once", async () => {
  const { tap, page } = await startTap()
  const heard: string[] = []
  tap.on('frame', (_bytes, socket) => heard.push(`frame of ${socket}`))
  tap.on('silence', socket => heard.push(`end of ${socket}`))
  await page.executeJavaScript(`void new WebSocket('wss://ads.example/push')`)
  await vi.waitUntil(() => room.listeners() === 2)
  room.viewers(3)
  room.drop()
  await vi.waitUntil(() => heard.length === 2)
  expect(heard[1]).toBe(heard[0]!.replace('frame', 'end'))
})

test.each([
  ['page_blocked', 'Runtime.evaluate', { expression: 'location = "/login"' }],
  ['page_blocked', 'Runtime.evaluate', { expression: 'history.pushState(0, "", "/@other/live")' }],
  ['page_lost', 'Page.crash', {}],
  ['page_lost', 'Page.close', {}],
])('%s after %s %o', async (kind, command, params) => {
  const { tap, page } = await startTap()
  page.debugger.sendCommand(command, params).catch(() => {})
  expect(await once(tap, 'lost')).toEqual([{ kind }])
  expect([pages(), site.count('/login')]).toEqual([[], 0])
})

test('a page that the site sends elsewhere is blocked', async () => {
  site.routes['/@streamer/live'] = () => ({ status: 302, headers: { location: '/@streamer' } })
  const tap = createTikTokPageTap()
  tap.start('streamer')
  expect(await once(tap, 'lost')).toEqual([{ kind: 'page_blocked' }])
})

test('frames of a page that was sent into another room count for nothing, however long it loads', async () => {
  const release = site.hold('/slow.png')
  site.routes['/@other/live'] = () => site.livePage('<img src="/slow.png">')
  site.routes['/@streamer/live'] = () => ({ status: 302, headers: { location: '/@other/live' } })
  const tap = createTikTokPageTap()
  const heard: unknown[] = []
  tap.on('frame', bytes => heard.push(bytes)).on('lost', loss => heard.push(loss))
  tap.start('streamer')
  await vi.waitUntil(() => room.listeners())
  room.chat('anna', 'hello')
  // It has arrived when this answer has.
  await pages()[0]!.debugger.sendCommand('Runtime.evaluate', { expression: '0' })
  release()
  await expect.poll(() => heard).toEqual([{ kind: 'page_blocked' }])
})

test('no video plays in a hidden page, whether it begins by itself or is told to', async () => {
  site.routes['/@streamer/live'] = () =>
    site.livePage(`<canvas id="picture"></canvas><video id="film" muted autoplay></video><script>
      picture.getContext('2d').fillRect(0, 0, 9, 9)
      film.srcObject = picture.captureStream()
      const halted = new Promise(tell => { film.onpause = tell })
    </script>`)
  const { page } = await startTap()
  expect(
    await page.executeJavaScript('halted.then(() => [film.play() instanceof Promise, film.paused])'),
  ).toEqual([true, true])
})

test('a page can start with a low priority', async () => {
  const { page } = await startTap({ lowPriority: true })
  await expect.poll(() => getPriority(page.getOSProcessId())).toBe(constants.priority.PRIORITY_BELOW_NORMAL)
})

test('a page that has grown is replaced in mid-stream: every line comes once, and its process ends', async () => {
  await vi.waitUntil(() => !room.listeners())
  const source = createTikTokPageTap()
  const limits = { memoryLimitMB: 250, memoryCheckMs: 50, getFreeMemoryMB: () => 4096 }
  const connection = createPageConnection('streamer', {
    source,
    createSource: createTikTokPageTap,
    ...limits,
    connectTimeoutMs: PATIENCE_MS,
    handoffTimeoutMs: PATIENCE_MS,
    staleMs: PATIENCE_MS,
  })
  const sent: string[] = []
  const heard: unknown[] = []
  connection.on('chat', ({ comment }) => heard.push(comment))
  const connected = connection.connect()
  await vi.waitUntil(() => room.listeners() && source.getMemoryMB())
  const chatter = setInterval(() => {
    sent.push(`line ${sent.length}`)
    room.chat('anna', sent.at(-1)!)
  }, 10)
  await connected

  const [old] = pages()
  const oldProcess = old!.getOSProcessId()
  expect(pages()).toHaveLength(1)
  await old!.executeJavaScript('window.ballast = new Uint8Array(300e6).fill(1), 0')
  await vi.waitUntil(() => !isRunning(oldProcess))
  const sentBefore = sent.length
  await vi.waitUntil(() => sent.length > sentBefore + 10)
  clearInterval(chatter)

  await expect.poll(() => heard).toEqual(sent)
  await expect
    .poll(() => [pages().length, room.listeners(), site.count('/@streamer/live')])
    .toEqual([1, 1, 2])
  connection.disconnect()
  expect(pages()).toEqual([])
})

test('a page that is refused is given up, but not one that comes after all', async () => {
  const refusal = { status: 403, body: '<title>Security check</title>' }
  site.routes['/@streamer/live'] = () => refusal
  const refused = createTikTokPageTap({ refusalPatienceMs: 1 })
  refused.start('streamer')
  expect(await once(refused, 'lost')).toEqual([{ kind: 'page_blocked' }])

  const passed = { ...refusal, body: '<script>setTimeout(() => location.reload())</script>' }
  site.routes['/@streamer/live'] = () => (site.count('/@streamer/live') === 2 ? passed : undefined)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const refusalPatienceMs = 3_600_000
  const { tap } = await startTap({ refusalPatienceMs })
  expect(site.count('/@streamer/live')).toBe(3)
  vi.advanceTimersByTime(refusalPatienceMs)
  expect(pages()).toHaveLength(1)
  tap.stop()
})
