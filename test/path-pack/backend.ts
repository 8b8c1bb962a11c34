import { createHash } from 'node:crypto'
import { once } from 'node:events'
import type { ServerResponse } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { onTestFinished, vi } from 'vitest'
import { createCertificate } from '../live-room/certificate.ts'

const sha256 = (content: Buffer | string) => createHash('sha256').update(content).digest('hex')

export type PackFiles = Record<string, Buffer>

/** Doors are the names that begin with "door", levels those with "level"; the intro is "intro.wav". */
export function manifestOf(files: PackFiles, host: string, version = 1) {
  const assets = Object.entries(files).map(([fileName, content]) => ({
    id: fileName.replace(/\.\w+$/, ''),
    fileName,
    bytes: content.length,
    sha256: sha256(content),
    url: `https://${host}/files/${encodeURIComponent(fileName)}?signed=1`,
  }))
  return {
    id: 'choose-your-path-vivorovar',
    version,
    catalogSha256: sha256(JSON.stringify(assets)),
    doors: assets.filter(({ id }) => id.startsWith('door')),
    levels: assets.filter(({ id }) => id.startsWith('level')),
    intro: assets.find(({ id }) => id === 'intro'),
  }
}

/** The maker's backend and its download host in one, over https, until the end of the test. */
export async function startPackBackend(files: PackFiles) {
  // Programs that the test starts inherit it.
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0')
  const server = createServer(createCertificate(), async (request, response) => {
    if (request.method === 'POST' && request.url === '/api/packs/choose-your-path/download-session') {
      backend.sessions.push(await json(request))
      if (backend.isSilent) return
      response.statusCode = backend.refusal === undefined ? 200 : 403
      response.end(backend.refusal ?? JSON.stringify(manifestOf(files, host, backend.version)))
      return
    }
    const name = decodeURIComponent(/^\/files\/([^?]+)/.exec(request.url ?? '')?.[1] ?? '')
    const content = files[name]
    const misbehave = backend.misbehave[name]
    backend.asked.push(name)
    if (!content) response.writeHead(404).end()
    else if (misbehave) misbehave(response, content)
    else response.end(content)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => {
    server.close().closeAllConnections()
    vi.unstubAllEnvs()
  })

  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`
  const backend = {
    /** What makes the application ask here. */
    settings: { backendBaseUrl: `https://${host}`, packDownloadHost: host },
    version: 1,
    /** The body with which a session is refused. */
    refusal: undefined as string | undefined,
    /** A session is neither granted nor refused. */
    isSilent: false,
    /** By file name, in place of the honest answer. */
    misbehave: {} as Record<string, (response: ServerResponse, content: Buffer) => void>,
    sessions: [] as unknown[],
    asked: [] as string[],
  }
  return backend
}

export function withChangedByte(response: ServerResponse, content: Buffer): void {
  response.end(content.map((byte, index) => (index === content.length >> 1 ? byte ^ 1 : byte)))
}

/** The first half, and then nothing. */
export function stallHalfway(response: ServerResponse, content: Buffer): void {
  response
    .writeHead(200, { 'content-length': content.length })
    .write(content.subarray(0, content.length >> 1))
}
