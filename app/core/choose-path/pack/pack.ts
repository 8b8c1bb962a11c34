import { join } from 'node:path'
import { NO_BACKEND, PATH_ASSETS, type PackStatus, type PathMedia } from '#contracts/features/choose-path.ts'
import { DOWNLOAD_HOST } from '#contracts/maker-addresses.ts'
import { isRecord, textOf } from '#contracts/readers.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import application from '../../../../package.json' with { type: 'json' }
import { isBackendConfigured, resolveBackendBase } from '../../backend-fetch.ts'
import type { Clock } from '../../clock.ts'
import { APP_DIR, DATA_ROOT } from '../../paths.ts'
import { readJson } from '../../read-up-to.ts'
import { downloadAsset } from './download-asset.ts'
import { type AssetKind, assetsOf, type PackAsset, type PackManifest, validateManifest } from './manifest.ts'
import { type InstalledPack, install, isInPlace, prepareFolder, readInstalled } from './pack-folder.ts'
import { type StallWatch, watchForStall } from './stall-watch.ts'

/** Every vote asks about the pack, and looking at it means looking at every one of its files. */
const CURRENT_CACHE_MS = 3000

const NOTHING_YET = { progress: 0, downloadedBytes: 0, totalBytes: 0 }
const MISSING: PackStatus = {
  ...NOTHING_YET,
  state: 'missing',
  message: 'Download the Vivorovar Pack to begin.',
}
const STARTING: PackStatus = { ...NOTHING_YET, state: 'starting', message: 'Preparing the Vivorovar Pack…' }
const STALLED = 'The download got no answer for a minute. Try again; finished files are kept.'

/** The only host that a pack's files may come from. */
export const downloadHostOf = ({ packDownloadHost }: Settings) =>
  textOf(packDownloadHost).trim() || DOWNLOAD_HOST

export interface PathPackDeps extends Partial<Clock> {
  readSettings(): Settings
  fetch: typeof fetch
  machineId?: string
  dataRoot?: string
}

/** What pages may know of a pack: no download address, hash or size. */
export interface PublicCatalog {
  id: string
  version: number
  doors: PathMedia[]
  levels: PathMedia[]
  intro: PathMedia
}

function publicCatalog({ id, version, doors, levels, intro }: PackManifest): PublicCatalog {
  const media = (kind: AssetKind, { id, fileName }: PackAsset) => ({
    id,
    url: `${PATH_ASSETS}/${kind}/${encodeURIComponent(fileName)}`,
  })
  return {
    id,
    version,
    doors: doors.map(door => media('doors', door)),
    levels: levels.map(level => media('levels', level)),
    intro: media('sounds', intro),
  }
}

function readyStatus({ version, doors, levels, totalBytes }: PackManifest): PackStatus {
  return {
    state: 'ready',
    progress: 100,
    downloadedBytes: totalBytes,
    totalBytes,
    version,
    doorCount: doors.length,
    levelCount: levels.length,
    message: `Vivorovar Pack ready — ${levels.length} levels.`,
  }
}

export type PathPack = ReturnType<typeof createPathPack>

/** The game's doors, levels and intro: downloaded on request, and in use only once every file is verified. */
export function createPathPack(deps: PathPackDeps) {
  const { readSettings, fetch, machineId = null, dataRoot = DATA_ROOT || APP_DIR } = deps
  const { monotonicNow = () => performance.now() } = deps
  const root = join(dataRoot, 'packs', 'choose-your-path')
  /** Of the download that runs, or else of the last one. */
  let status = MISSING
  let running: Promise<PackStatus> | undefined
  let cached: { at: number; pack: (InstalledPack & { catalog: PublicCatalog }) | null } | undefined

  const downloadHost = () => downloadHostOf(readSettings())

  function readCurrent() {
    if (!cached || monotonicNow() - cached.at >= CURRENT_CACHE_MS) {
      const pack = readInstalled(root, downloadHost())
      cached = { at: monotonicNow(), pack: pack && { ...pack, catalog: publicCatalog(pack.manifest) } }
    }
    return cached.pack
  }

  function getStatus(): PackStatus {
    if (!running) {
      const pack = readCurrent()
      if (pack) status = readyStatus(pack.manifest)
      else if (status.state !== 'error') status = MISSING
    }
    return { ...status }
  }

  async function fetchManifest(host: string, signal: AbortSignal): Promise<PackManifest> {
    if (!isBackendConfigured()) throw new Error(NO_BACKEND)
    const tiktokOpenId = readSettings().tiktokIdentity?.openId ?? ''
    const response = await fetch(`${resolveBackendBase()}/api/packs/choose-your-path/download-session`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ tiktokOpenId, machineId, appVersion: application.version }),
      signal,
    })
    const answer = await readJson(response).catch(() => undefined)
    if (response.ok) return validateManifest(answer, host)
    throw new Error((isRecord(answer) && textOf(answer.error)) || 'Could not prepare the Vivorovar Pack')
  }

  async function performDownload({ signal, noteProgress }: StallWatch): Promise<PackStatus> {
    const host = downloadHost()
    const manifest = await fetchManifest(host, signal)
    const folder = await prepareFolder(root, manifest)
    const { totalBytes } = manifest
    status = { ...NOTHING_YET, state: 'downloading', totalBytes, message: 'Downloading Vivorovar Pack…' }

    function onBytes(count: number): void {
      noteProgress()
      status.downloadedBytes += count
      status.progress = Math.min(99, Math.floor((status.downloadedBytes * 100) / totalBytes))
    }

    for (const asset of assetsOf(manifest)) {
      const destination = join(folder, asset.kind, asset.fileName)
      if (isInPlace(destination, asset.bytes)) onBytes(asset.bytes)
      else await downloadAsset(asset, destination, { fetch, host, signal, onBytes })
    }
    await install(root, manifest)
    return readyStatus(manifest)
  }

  function failedStatus(reason: string): PackStatus {
    const message = reason || 'Vivorovar Pack download failed.'
    // With an older pack installed, this line is all that remains of the failure.
    console.warn(`[choose-path] The pack was not installed: ${message}`)
    return { ...NOTHING_YET, state: 'error', totalBytes: status.totalBytes, message }
  }

  /** Joins the download that runs, else starts one. Answers how it ended, ready or error. */
  function downloadPack(): Promise<PackStatus> {
    if (running) return running
    status = STARTING
    const watch = watchForStall(deps)
    running = performDownload(watch)
      .catch(error => failedStatus(watch.signal.aborted ? STALLED : error.message))
      .then(outcome => {
        watch.stop()
        status = outcome
        running = undefined
        cached = undefined
        return { ...outcome }
      })
    return running
  }

  return {
    getStatus,
    downloadPack,
    getPublicCatalog: (): PublicCatalog | null => readCurrent()?.catalog ?? null,

    startDownload(): PackStatus {
      void downloadPack()
      return getStatus()
    },

    /** The path of a file that the installed manifest names, and of no other. */
    resolveAsset(kind: string, fileName: string): string | null {
      const pack = readCurrent()
      if (!pack) return null
      const isListed = assetsOf(pack.manifest).some(
        asset => asset.kind === kind && asset.fileName === fileName,
      )
      return isListed ? join(pack.folder, kind, fileName) : null
    },
  }
}
