import manifest from '../../../package.json' with { type: 'json' }
import type { Settings } from '../../contracts/settings/settings.ts'
import { createLedger } from './activity-ledger.ts'
import { createHistory } from './connection-history.ts'
import { createRedaction } from './redaction.ts'

interface Options {
  readSettings(): Settings
  now?(): number
}

/** What the live connection reports to. */
export function createDiagnostics({ readSettings, now }: Options) {
  // The client is pinned to an exact version, so it need not be loaded to learn it.
  const run = {
    now,
    appVersion: manifest.version,
    connectorVersion: manifest.dependencies['tiktok-live-connector'],
  }
  const history = createHistory(run)
  const ledger = createLedger({ ...run, isEnabled: () => readSettings().diagnosticsReporting })
  history.subscribe(ledger.record)

  return {
    history,
    redaction: createRedaction(),

    /** Names the per-user data folder. Until then nothing is kept on disk; the first absolute one wins. */
    configure(root: string): void {
      history.configure(root)
      ledger.configure(root)
    },

    close(): void {
      history.dispose()
      ledger.dispose()
    },
  }
}
