import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type RequestOptions, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { delimiter, extname, join } from 'node:path'
import { ElectronHttpExecutor } from 'electron-updater/out/electronHttpExecutor.js'
import { onTestFinished, vi } from 'vitest'
import { UpdateClient } from '#shell/updates/update-client.ts'

/** The library's own would require `electron`, and outside Electron that starts a download. */
class NodeHttpExecutor extends ElectronHttpExecutor {
  override createRequest(options: RequestOptions, onResponse: (response: IncomingMessage) => void) {
    return request(options, onResponse) as never
  }
}

/** Windows' word on who has signed a file, until the end of the test. Without a `signer` it has no PowerShell. */
function answerForSignatures(folder: string, signer: string): void {
  const signature = JSON.stringify({ Status: 0, Path: '%s', SignerCertificate: { Subject: `CN=${signer}` } })
  const programs = {
    chcp: '',
    'powershell.exe': signer ? `printf '${signature}' "$(echo "$*" | cut -d "'" -f 2)"` : 'exit 127',
  }
  for (const [name, script] of Object.entries(programs))
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o700 })
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH)

  // The library's command line redirects to NUL, which is a plain file outside Windows.
  const checkout = process.cwd()
  process.chdir(folder)
  onTestFinished(() => {
    process.chdir(checkout)
    vi.unstubAllEnvs()
  })
}

/**
 * A download host on loopback, and the real client of an installation of 1.0.0 before it. That installation asks for
 * `publisherName`, and the new installer bears the name of `signer`.
 */
export async function startUpdateFeed({
  version = '1.2.0',
  isTampered = false,
  publisherName = '',
  signer = '',
} = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'zintra-update-'))
  const argumentsFile = join(folder, 'arguments')
  const installer = `#!/bin/sh\necho "$@" > '${argumentsFile}'\n`
  const sha512 = createHash('sha512').update(installer).digest('base64')
  /** By path, or by ending where the library chooses the name. */
  const files: Record<string, string> = {
    '.yml': `version: ${version}\nfiles:\n  - url: setup.exe\n    sha512: ${sha512}\n`,
    '.exe': isTampered ? `${installer}# more` : installer,
  }
  const asked: string[] = []
  const server = createServer((incoming, response) => {
    const path = incoming.url!.split('?')[0]!
    const name = path in files ? path : extname(path)
    asked.push(name)
    response.statusCode = files[name] ? 200 : 404
    response.end(files[name])
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => {
    server.close()
    rmSync(folder, { recursive: true })
  })
  if (publisherName) answerForSignatures(folder, signer)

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
  const installerFile = join(folder, 'cache', 'pending', 'setup.exe')
  return { client, folder, url, files, asked, argumentsFile, installerFile }
}
