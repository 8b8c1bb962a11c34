import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { rm } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import { renameWithRetry } from '../../files/rename-with-retry.ts'
import { isOnHost, type PackAsset } from './manifest.ts'

export interface AssetSource {
  fetch: typeof fetch
  host: string
  signal: AbortSignal
  onBytes(count: number): void
}

function checkedBody(response: Response | undefined, asset: PackAsset, host: string) {
  if (!response?.ok || !response.body) {
    throw new Error(`Asset download failed (${response?.status ?? 'network'})`)
  }
  // The desktop shell's fetch doesn't tell where it ended up. There the hash alone vouches for the file.
  if (!isOnHost(URL.parse(response.url || asset.url), host)) throw new Error('Asset redirect was rejected')
  const stated = response.headers.get('content-length')
  if (stated !== null && Number(stated) !== asset.bytes) throw new Error('Asset size changed')
  return response.body
}

/** Of a line that breaks, fetch says no more than "terminated". */
async function* chunksOf(body: AsyncIterable<Uint8Array>) {
  try {
    yield* body
  } catch {
    throw new Error('Asset download failed (network)')
  }
}

/** The destination comes to exist only with the right size and hash. */
export async function downloadAsset(asset: PackAsset, destination: string, source: AssetSource) {
  const { fetch, host, onBytes } = source
  const part = `${destination}.part`
  const hash = createHash('sha256')
  let received = 0

  async function* measured(body: AsyncIterable<Uint8Array>) {
    for await (const chunk of chunksOf(body)) {
      received += chunk.length
      if (received > asset.bytes) throw new Error('Asset exceeded its declared size')
      hash.update(chunk)
      onBytes(chunk.length)
      yield chunk
    }
  }

  const request = new AbortController()
  const signal = AbortSignal.any([request.signal, source.signal])
  try {
    const response = await fetch(asset.url, { signal }).catch(() => undefined)
    const body = checkedBody(response, asset, host)
    await rm(part, { force: true })
    const file = createWriteStream(part, { flags: 'wx', mode: 0o600, flush: true })
    await pipeline(measured(body), file, { signal })
  } finally {
    // A body that we refused would keep its connection open.
    request.abort()
  }
  if (received !== asset.bytes) throw new Error('Asset download was incomplete')
  if (hash.digest('hex') !== asset.sha256) throw new Error('Asset verification failed')
  await renameWithRetry(part, destination)
}
