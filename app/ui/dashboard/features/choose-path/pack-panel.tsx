import { DOORS_PREVIEW, NO_BACKEND, type PackStatus } from '#contracts/features/choose-path.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { SERVER } from '../../../shared/local-server.ts'
import { sendCommand } from './actions.ts'
import { hasBackend, isDownloading, pack } from './state.ts'

const MIB = 1024 ** 2

const size = (bytes: number) =>
  bytes < MIB ? `${Math.round(bytes / 1024)} KB` : `${(bytes / MIB).toFixed(1)} MB`

function describe({ state, progress, downloadedBytes, totalBytes, message }: PackStatus) {
  if (isDownloading.value) {
    const detail = `${size(downloadedBytes)} of ${size(totalBytes)} downloaded and verified.`
    return { title: `Downloading Vivorovar Pack — ${progress}%`, detail }
  }
  if (state === 'error') {
    return { title: 'Vivorovar Pack download failed', detail: message || 'Try the download again.' }
  }
  const detail = hasBackend.value ? 'Download the media pack before you start a round.' : NO_BACKEND
  return { title: 'Vivorovar Pack not installed', detail }
}

function InstalledPack({ doorCount, levelCount }: PackStatus) {
  return (
    <section id="choose-path-pack-picker" class="pack is-ready" aria-label="Media pack">
      <img src={SERVER + DOORS_PREVIEW} alt="" onError={event => event.currentTarget.remove()} />
      <div>
        <b>The Vivorovar</b> <span class="soft">Be careful...</span>
        <p class="hint">
          {doorCount} doors · {levelCount} levels · verified on this device
        </p>
      </div>
    </section>
  )
}

export function PackPanel() {
  const status = pack.value
  if (status.state === 'ready') return <InstalledPack {...status} />
  const { title, detail } = describe(status)
  return (
    <section id="choose-path-pack-status-panel" class={`pack is-${status.state}`}>
      <div>
        <b id="choose-path-pack-title">{title}</b>
        <p id="choose-path-pack-status" class="soft">
          {detail}
        </p>
      </div>
      {isDownloading.value && <progress aria-label="Download" max={100} value={status.progress} />}
      {hasBackend.value && (
        <Button kind="tinted" disabled={isDownloading.value} onClick={() => sendCommand('pack/download')}>
          {isDownloading.value ? 'Downloading…' : 'Download Vivorovar Pack'}
        </Button>
      )}
    </section>
  )
}
