import type { StdioOptions } from 'node:child_process'
import { NsisUpdater } from 'electron-updater/out/NsisUpdater.js'
import { verifySignature } from 'electron-updater/out/windowsExecutableCodeSignatureVerifier.js'

const quiet = () => {}

/** Where Windows can't be asked, the library warns and lets the installer pass. We don't. */
async function verifyPublisher(publishers: string[], installer: string): Promise<string | null> {
  let wasSkipped = false
  const warn = (message: unknown) => {
    wasSkipped ||= /(ignoring|skipping) signature validation/i.test(String(message))
  }
  const objection = await verifySignature(publishers, installer, { info: quiet, warn, error: quiet })
  return objection ?? (wasSkipped ? 'The signature could not be checked.' : null)
}

/**
 * The library's Windows updater. A download counts once it matches the feed's digest and, in a signed build, the
 * publisher. Heavy: load this module only for a check.
 */
export class UpdateClient extends NsisUpdater {
  override autoDownload = false
  override autoInstallOnAppQuit = false
  /** What a web installer fetches by itself is not signed. */
  override disableWebInstaller = true
  protected override _verifyUpdateCodeSignature = verifyPublisher
  /** Its details hold paths with the streamer's name. */
  protected override _logger = {
    info: quiet,
    warn: () => console.warn('[updates] Update warning.'),
    error: () => console.error('[updates] Update failure.'),
  }
  #hasStarted = Promise.resolve(false)

  /** A failure is ours to handle: the library would go on trying other ways after we have reported it. */
  protected override spawnLog(command: string, args?: string[], env?: unknown, stdio?: StdioOptions) {
    this.#hasStarted = super.spawnLog(command, args, env, stdio).catch(() => false)
    return this.#hasStarted
  }

  /** Silent, with a relaunch. In place of `quitAndInstall`, which quits before it knows that the installer runs. */
  async startInstaller(): Promise<void> {
    if (this.install(true, true) && (await this.#hasStarted)) return
    this.quitAndInstallCalled = false
    throw new Error('The installer did not start.')
  }
}
