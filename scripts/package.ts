import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { openStore } from '#core/analytics/store/schema.ts'
import { openDatabase } from '#core/database/database.ts'
import { BUILD_INFO_PATH } from '#shell/installation/build-info.ts'
import manifest from '../package.json' with { type: 'json' }
import { INSTALLER_CONFIG } from './installer-config.ts'

/** Makes the Windows installer and its update feed in `release/`. */

/** Fetched here and not with the other packages: it is large, and only who makes a release needs it. */
const BUILDER = 'electron-builder@26.18.1'
const CONFIG_PATH = 'release/config.json'

const root = dirname(import.meta.dirname)
mkdirSync(join(root, 'release'), { recursive: true })
writeFileSync(join(root, CONFIG_PATH), JSON.stringify(INSTALLER_CONFIG, null, 2))

// Through a shell, because on Windows npx is a batch file.
const command = `npx --yes ${BUILDER} --win --publish never --config ${CONFIG_PATH}`
const { status } = spawnSync(command, { cwd: root, stdio: 'inherit', shell: true })
// Left here, it would name this commit in every later run from source.
rmSync(BUILD_INFO_PATH, { force: true })

/** With the tables of this release, for the test that upgrades those of every release. */
function keepTables(name: string, open: (path: string) => { close(): void }): void {
  const path = join(root, 'app/core/database/releases', `${manifest.version}-${name}.sqlite`)
  if (existsSync(path)) return
  open(path).close()
  console.log(`Commit ${path}`)
}

if (status === 0) {
  keepTables('database', path => openDatabase(path).db)
  keepTables('analytics', openStore)
}
process.exit(status ?? 1)
