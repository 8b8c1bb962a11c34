import { spawnSync } from 'node:child_process'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { findOutdated, keepTables } from '#core/database/releases/releases.ts'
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

function build(): number {
  // Two releases of one version would refuse each other's files, and no test would know the second.
  const outdated = findOutdated(manifest.version)
  if (outdated.length) {
    console.error(`The tables have changed since ${manifest.version} was packaged. Raise "version" in package.json.
If that one never went out, delete instead: ${outdated.join(', ')}`)
    return 1
  }
  // Through a shell, because on Windows npx is a batch file.
  const command = `npx --yes ${BUILDER} --win --publish never --config ${CONFIG_PATH}`
  return spawnSync(command, { cwd: root, stdio: 'inherit', shell: true }).status ?? 1
}

const status = build()
// Left here, it would name this commit in every later run from source.
rmSync(BUILD_INFO_PATH, { force: true })

if (status === 0) for (const path of keepTables(manifest.version)) console.log(`Commit ${path}`)
process.exit(status)
