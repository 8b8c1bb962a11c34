import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createSettingsStore } from '#core/settings/store.ts'
import type { Figure } from '../bench.ts'

const READS = 500_000
const SAVES = 100

function perSecond(count: number, work: () => void): number {
  const started = performance.now()
  for (let done = 0; done < count; done++) work()
  return (count / (performance.now() - started)) * 1000
}

/** Every live event reads settings, so a read may cost no more than asking whether the file has changed. */
export default function measure(): Figure[] {
  const configDir = mkdtempSync(join(tmpdir(), 'zintra-bench-'))
  const settings = createSettingsStore({ configDir })
  settings.getSettings()
  try {
    return [
      { value: perSecond(READS, settings.getSettings), unit: 'reads a second', atLeast: 100_000 },
      { value: perSecond(SAVES, settings.updateSettings), unit: 'saves a second' },
    ]
  } finally {
    rmSync(configDir, { recursive: true, force: true })
  }
}
