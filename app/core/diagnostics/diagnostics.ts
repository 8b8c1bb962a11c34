import type { Settings } from '#contracts/settings/settings.ts'
import manifest from '../../../package.json' with { type: 'json' }
import { createLedger } from './activity-ledger.ts'
import { createHistory } from './connection-history.ts'
import { createRedaction } from './redaction.ts'
import { buildReport } from './report.ts'

interface Options {
  readSettings(): Settings
  wallNow?(): number
}

/** What the live connection reports to. */
export function createDiagnostics({ readSettings, wallNow }: Options) {
  // The client is pinned to an exact version, so it need not be loaded to learn it.
  const run = {
    wallNow,
    appVersion: manifest.version,
    connectorVersion: manifest.dependencies['tiktok-live-connector'],
  }
  const history = createHistory(run)
  const ledger = createLedger({ ...run, isEnabled: () => readSettings().diagnosticsReporting })
  history.subscribe(ledger.record)
  const redaction = createRedaction()

  return {
    history,
    redaction,

    /** The report for what a page has sent, with this run's history and that of earlier ones. */
    async reportText(request: unknown): Promise<string> {
      await history.ready()
      return buildReport(request, {
        redaction,
        appVersion: run.appVersion,
        settings: readSettings(),
        connectionHistory: history.snapshot(),
        now: wallNow?.(),
      })
    },

    /** Names the per-user data folder. Until then nothing is kept on disk; the first absolute one wins. */
    configure(root: string): void {
      history.configure(root)
      ledger.configure(root)
    },

    close(): void {
      history.close()
      ledger.close()
    },
  }
}
