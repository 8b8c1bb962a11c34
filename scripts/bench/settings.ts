import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createSettingsStore } from '../../app/core/settings/store.ts'

const READS = 500_000
const SAVES = 100

/** Every live event reads settings, so a read may cost no more than asking whether the file has changed. */
export default function measure(): string[] {
  const configDir = mkdtempSync(join(tmpdir(), 'zintra-bench-'))
  const settings = createSettingsStore({ configDir })
  const perSecond = (count: number, work: () => void) => {
    const started = performance.now()
    for (let done = 0; done < count; done++) work()
    return Math.round((count / (performance.now() - started)) * 1000).toLocaleString('en')
  }
  settings.getSettings()
  try {
    return [
      `${perSecond(READS, settings.getSettings)} reads a second`,
      `${perSecond(SAVES, settings.updateSettings)} saves a second`,
    ]
  } finally {
    rmSync(configDir, { recursive: true, force: true })
  }
}
