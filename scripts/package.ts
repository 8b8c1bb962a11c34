import { spawnSync } from 'node:child_process'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { BUILD_INFO_PATH } from '#shell/installation/build-info.ts'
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
process.exit(status ?? 1)
