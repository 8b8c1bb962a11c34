import { createHash } from 'node:crypto'
import { createWriteStream, statSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { sweepTemporaryFiles, temporaryPathFor } from '#core/files/atomic-write.ts'
import { renameWithRetry } from '#core/files/rename-with-retry.ts'
import {
  MODEL_FILES,
  MODEL_ID,
  MODEL_REVISION,
  type ModelFile,
  modelFilePath,
} from '#core/tts/voices/local/model-files.ts'

const PROGRESS_STEP_PERCENT = 10
const MEGABYTE = 1_000_000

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

/** A file gets its name only when it is whole and the right one: the next start looks at no more than its size. */
async function download(address: string, path: string, { bytes, sha256 }: ModelFile): Promise<void> {
  const response = await fetch(address)
  if (!response.ok || !response.body) throw new Error(`status ${response.status}`)

  await mkdir(dirname(path), { recursive: true })
  sweepTemporaryFiles(dirname(path))
  const temporary = temporaryPathFor(path)
  const hash = createHash('sha256')
  const advance = createProgress(bytes)
  async function* follow(chunks: AsyncIterable<Uint8Array>) {
    for await (const chunk of chunks) {
      hash.update(chunk)
      advance(chunk.length)
      yield chunk
    }
  }
  try {
    await pipeline(follow(response.body), createWriteStream(temporary, { flush: true }))
    if (hash.digest('hex') !== sha256) throw new Error('something else came in its place')
    // A virus scanner may hold so large a file for a while.
    await renameWithRetry(temporary, path)
  } finally {
    await rm(temporary, { force: true })
  }
}

/**
 * Fetches what is missing or not as large as it should be. What can't be replaced just now stays, since it may speak all
 * the same. Never rejects: the application runs without its local voice.
 */
export async function fetchVoiceModel(hub: string, cacheDir: string, files = MODEL_FILES): Promise<void> {
  const sizeOf = ({ name }: ModelFile) =>
    statSync(modelFilePath(cacheDir, name), { throwIfNoEntry: false })?.size
  const wanted = files.filter(file => sizeOf(file) !== file.bytes)
  if (wanted.length === 0) return
  try {
    for (const file of wanted) {
      const address = `${hub}/${MODEL_ID}/resolve/${MODEL_REVISION}/${file.name}`
      await download(address, modelFilePath(cacheDir, file.name), file)
    }
    console.log('[tts] The local voice is installed.')
  } catch (error) {
    console.warn(
      `[tts] The local voice could not be downloaded (${(error as Error).message}). The next start tries again.`,
    )
  }
}
