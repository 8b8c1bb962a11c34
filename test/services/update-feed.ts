import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type RequestOptions, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ElectronHttpExecutor } from 'electron-updater/out/electronHttpExecutor.js'
import { onTestFinished } from 'vitest'
import { UpdateClient } from '../../app/shell/updates/update-client.ts'

/** The library's own would require `electron`, and outside Electron that starts a download. */
class NodeHttpExecutor extends ElectronHttpExecutor {
  override createRequest(options: RequestOptions, onResponse: (response: IncomingMessage) => void) {
    return request(options, onResponse) as never
  }
}

/** A download host on loopback, and the real client of an installation of 1.0.0 before it. */
export async function startUpdateFeed({ version = '1.2.0', isTampered = false, publisherName = '' } = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'zintra-update-'))
  const argumentsFile = join(folder, 'arguments')
  const installer = `#!/bin/sh\necho "$@" > '${argumentsFile}'\n`
  const sha512 = createHash('sha512').update(installer).digest('base64')
  const files: Record<string, string> = {
    '.yml': `version: ${version}\nfiles:\n  - url: setup.exe\n    sha512: ${sha512}\n`,
    '.exe': isTampered ? `${installer}# more` : installer,
  }
  const asked: string[] = []
  const server = createServer((incoming, response) => {
    const ending = incoming.url!.split('?')[0]!.slice(-4)
    asked.push(ending)
    response.statusCode = files[ending] ? 200 : 404
    response.end(files[ending])
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => {
    server.close()
    rmSync(folder, { recursive: true })
  })

  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const appUpdateConfigPath = join(folder, 'app-update.yml')
  const config = {
    provider: 'generic',
    url,
    updaterCacheDirName: 'cache',
    publisherName: publisherName || null,
  }
  writeFileSync(appUpdateConfigPath, JSON.stringify(config))
  const unused = () => {
    throw new Error('When to quit is not for the library to say.')
  }
  const client = new UpdateClient(null, {
    name: 'Zintra',
    version: '1.0.0',
    isPackaged: true,
    appUpdateConfigPath,
    userDataPath: folder,
    baseCachePath: folder,
    whenReady: async () => {},
    quit: unused,
    relaunch: unused,
    onQuit: unused,
  })
  Object.assign(client, { httpExecutor: new NodeHttpExecutor() })
  return { client, files, asked, argumentsFile, installerFile: join(folder, 'cache', 'pending', 'setup.exe') }
}
