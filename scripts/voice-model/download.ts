import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { sweepTemporaryFiles, temporaryPathFor } from '../../app/core/files/atomic-write.ts'
import {
  findMissingModelFiles,
  MODEL_ID,
  modelFilePath,
} from '../../app/core/tts/voices/local/model-files.ts'

const PROGRESS_STEP_PERCENT = 10
const MEGABYTE = 1_000_000

/** The hub hands a large file over to another host, and names its SHA-256 as it does. */
async function request(address: string): Promise<{ response: Response; sha256?: string }> {
  const first = await fetch(address, { redirect: 'manual' })
  const location = first.headers.get('location')
  if (!location) return { response: first }
  await first.body?.cancel()
  const sha256 = first.headers.get('x-linked-etag')?.match(/[0-9a-f]{64}/)?.[0]
  return { response: await fetch(new URL(location, address)), sha256 }
}

function createProgress(total: number): (bytes: number) => void {
  let received = 0
  let told = 0
  return bytes => {
    received += bytes
    const percent = Math.floor((received / total) * 100)
    if (total < MEGABYTE || percent < told + PROGRESS_STEP_PERCENT) return
    told = percent
    console.log(
      `[tts] Downloading the local voice (first start only): ${percent} % of ${Math.round(total / MEGABYTE)} MB`,
    )
  }
}

/** A file gets its name only when it is whole, since the name is all that the next start looks at. */
async function download(address: string, path: string): Promise<void> {
  const { response, sha256 } = await request(address)
  if (!response.ok || !response.body) throw new Error(`status ${response.status}`)
  if (response.headers.get('content-type')?.includes('html')) throw new Error('a web page came in its place')

  await mkdir(dirname(path), { recursive: true })
  sweepTemporaryFiles(dirname(path))
  const temporary = temporaryPathFor(path)
  const hash = createHash('sha256')
  const advance = createProgress(Number(response.headers.get('content-length')))
  async function* follow(chunks: AsyncIterable<Uint8Array>) {
    for await (const chunk of chunks) {
      hash.update(chunk)
      advance(chunk.length)
      yield chunk
    }
  }
  try {
    await pipeline(follow(response.body), createWriteStream(temporary, { flush: true }))
    if (sha256 && hash.digest('hex') !== sha256) throw new Error('it arrived damaged')
    await rename(temporary, path)
  } finally {
    await rm(temporary, { force: true })
  }
}

/** Fetches what is missing. Never rejects: the application runs without its local voice. */
export async function fetchVoiceModel(hub: string, cacheDir: string): Promise<void> {
  const missing = findMissingModelFiles(cacheDir)
  if (missing.length === 0) return
  try {
    for (const file of missing)
      await download(`${hub}/${MODEL_ID}/resolve/main/${file}`, modelFilePath(cacheDir, file))
    console.log('[tts] The local voice is installed.')
  } catch (error) {
    console.warn(
      `[tts] The local voice could not be downloaded (${(error as Error).message}). The next start tries again.`,
    )
  }
}
