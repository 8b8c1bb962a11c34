import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { rename } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { MODEL_REVISION } from '#core/tts/voices/local/model-files.ts'
import { type Reply, replies } from '#test/voices/services.ts'
import { MODEL_FOLDER, TINY_MODEL } from '#test/voices/tiny-model.ts'
import { fetchVoiceModel } from './download.ts'

vi.mock('node:fs/promises', async load => {
  const original = await load<typeof import('node:fs/promises')>()
  return { ...original, rename: vi.fn(original.rename) }
})

const WEIGHTS = Buffer.alloc(3_000_000, 'weights')
const whole: Reply = response => response.end(WEIGHTS)

const FILES = [...TINY_MODEL].map(([name, content]) => {
  const bytes = name.endsWith('.onnx') ? WEIGHTS : content
  return { name, bytes: bytes.length, sha256: createHash('sha256').update(bytes).digest('hex') }
})

async function startHub() {
  const hub = { sendWeights: whole, asked: [] as string[] }
  const server = createServer((request, response) => {
    const file = request.url!.replace(`/${MODEL_FOLDER}/resolve/${MODEL_REVISION}/`, '')
    hub.asked.push(file)
    if (file === '/storage') return hub.sendWeights(response)
    if (!file.endsWith('.onnx')) return response.end(TINY_MODEL.get(file))
    return response.writeHead(302, { location: '/storage' }).end()
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => server.close().closeAllConnections())

  const cacheDir = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'voice-'))
  /** Answers what the terminal showed. */
  async function start(): Promise<string[]> {
    const lines: string[] = []
    hub.asked = []
    for (const kind of ['log', 'warn'] as const)
      vi.spyOn(console, kind).mockImplementation(line => lines.push(line))
    await fetchVoiceModel(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, cacheDir, FILES)
    vi.restoreAllMocks()
    return lines
  }
  return { hub, start, folder: join(cacheDir, MODEL_FOLDER) }
}

test('the model is fetched once, with progress', async () => {
  const { hub, start, folder } = await startHub()
  const lines = await start()
  expect(lines[0]).toMatch(/: \d+ % of 3 MB$/)
  expect(lines.length).toBeLessThanOrEqual(11)
  expect(lines.at(-1)).toBe('[tts] The local voice is installed.')
  for (const [file, content] of TINY_MODEL) {
    expect(readFileSync(join(folder, file)).equals(file.endsWith('.onnx') ? WEIGHTS : content)).toBe(true)
  }

  expect(await start()).toEqual([])
  expect(hub.asked).toEqual([])
})

test.each<[string, Reply]>([
  ['refused', replies.tooMany],
  ["replaced by a hotel's page", replies.mp3AsHtml],
  ['other bytes', response => response.end('other bytes')],
  ['as long, but others', response => response.end(Buffer.alloc(WEIGHTS.length))],
  [
    'cut off',
    response =>
      response
        .writeHead(200, { 'content-length': WEIGHTS.length })
        .write('a start', () => response.destroy()),
  ],
])('weights that are %s cost one line, leave nothing, and come with the next start', async (_, reply) => {
  const { hub, start, folder } = await startHub()
  hub.sendWeights = reply
  expect((await start()).at(-1)).toContain('could not be downloaded')
  expect(readdirSync(folder, { recursive: true }).filter(name => name.includes('fp16'))).toEqual([])

  hub.sendWeights = whole
  await start()
  expect(hub.asked).toEqual(['onnx/model_fp16.onnx', '/storage'])
  expect(readdirSync(join(folder, 'onnx'))).toEqual(['model_fp16.onnx'])
})

test('a file of another size is used until the right one arrives', async () => {
  const { hub, start, folder } = await startHub()
  await start()
  const weights = join(folder, 'onnx/model_fp16.onnx')
  writeFileSync(weights, 'other weights')
  hub.sendWeights = replies.broken
  expect(await start()).toEqual([expect.stringContaining('could not be downloaded')])
  expect(readFileSync(weights, 'utf8')).toBe('other weights')
  hub.sendWeights = whole
  await start()
  expect(readFileSync(weights).equals(WEIGHTS)).toBe(true)
})

test('a scanner that holds the finished file for a moment does not cost its download', async () => {
  const { hub, start } = await startHub()
  vi.mocked(rename).mockRejectedValueOnce(Object.assign(new Error('held'), { code: 'EBUSY' }))
  expect((await start()).at(-1)).toBe('[tts] The local voice is installed.')
  expect(new Set(hub.asked).size).toBe(hub.asked.length)
})
