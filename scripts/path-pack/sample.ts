import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { buildSync } from 'esbuild'
import { findBrowser } from '#desktop/find-browser.mjs'
import { FRAMES_PER_SECOND, LEVEL_SECONDS, LEVEL_SIZE, type Pictures } from './pictures.ts'
import { levelSound, tune } from './sounds.ts'
import { toWebm } from './webm.ts'

const WAV_HEADER_BYTES = 44
const PITCHES = [70, 110, 55]

const FLAGS = [
  '--headless',
  '--no-first-run',
  // Or Chrome and Edge would start themselves once more, out of our reach.
  '--do-not-de-elevate',
  '--edge-skip-compat-layer-relaunch',
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
]

/** In the machine's own browser, so that whoever wants to play needs no developers' tools. */
async function drawPictures(profile: string): Promise<Pictures> {
  const { outputFiles } = buildSync({
    entryPoints: [join(import.meta.dirname, 'drawings.ts')],
    bundle: true,
    format: 'esm',
    loader: { '.svg': 'dataurl' },
    write: false,
  })
  const drawn = Promise.withResolvers<Pictures>()
  const server = createServer(async (request, response) => {
    if (request.method === 'POST') drawn.resolve((await json(request)) as Pictures)
    const isScript = request.url === '/drawings.js'
    response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html')
    response.end(isScript ? outputFiles[0]!.text : '<script type="module" src="/drawings.js"></script>')
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const browser = spawn(findBrowser()!, [...FLAGS, `--user-data-dir=${profile}`, address], {
    stdio: 'ignore',
  })
  const ended = once(browser, 'exit')
  ended.then(() => drawn.reject(new Error('The browser ended before it had drawn the sample.')), drawn.reject)
  try {
    return await drawn.promise
  } finally {
    browser.kill()
    await ended
    server.close().closeAllConnections()
  }
}

/** A small pack of our own art. It is made when somebody wants it, so that the repository needn't keep it. */
export async function makeSample(folder: string): Promise<void> {
  const profile = mkdtempSync(join(tmpdir(), 'zintra-sample-'))
  const { doors, levels } = await drawPictures(profile).finally(() =>
    rmSync(profile, { recursive: true, force: true, maxRetries: 20 }),
  )
  for (const kind of ['doors', 'levels']) mkdirSync(join(folder, kind), { recursive: true })
  for (const [index, door] of doors.entries())
    writeFileSync(join(folder, 'doors', `door-${index + 1}.webp`), Buffer.from(door, 'base64'))
  for (const [index, frames] of levels.entries()) {
    const sound = levelSound(PITCHES[index]!, LEVEL_SECONDS)
    const video = toWebm({
      size: LEVEL_SIZE,
      framesPerSecond: FRAMES_PER_SECOND,
      pictures: frames.map(frame => Buffer.from(frame, 'base64')),
      sampleRate: sound.readUInt32LE(24),
      samples: sound.subarray(WAV_HEADER_BYTES),
    })
    writeFileSync(join(folder, 'levels', `level-${index + 1}.webm`), video)
  }
  writeFileSync(join(folder, 'intro.wav'), tune())
}
