// Installs the packages. Plain JavaScript without dependencies, because there may be none yet.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { rm } from 'node:fs/promises'
import { basename, dirname, join, sep } from 'node:path'
import { setTimeout as nap } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

const windows = process.platform === 'win32'
const root = dirname(dirname(fileURLToPath(import.meta.url)))
const packages = join(root, 'node_modules')
export const pinnedNode = join(packages, 'node', 'bin', windows ? 'node.exe' : 'node')

/** Says which packages are there: the text of the lock file that they came from. */
const stamp = join(packages, '.zintra-installed')
/** Names the process that installs them. Whoever is cut short leaves it, and packages that are half-written. */
const installer = join(packages, '.zintra-installer')
const PULSE_MS = 1000

/** Whoever only starts Zintra is spared the tools of its developers, which are a fifth of all. */
const WITHOUT_TOOLS = '--omit=dev'

/** The first installation takes minutes and says little, so somebody may start once more. Two at once leave broken packages. */
async function waitForInstaller() {
  const isAtWork = () => {
    try {
      // Its number may be another program's by now.
      const hasPulse = Date.now() - statSync(installer).mtimeMs < 10 * PULSE_MS
      return hasPulse && process.kill(Number(readFileSync(installer, 'utf8')), 0)
    } catch {
      return false
    }
  }
  if (!isAtWork()) return
  console.log('Another start is installing the packages. This one goes on after it…')
  while (isAtWork()) await nap(PULSE_MS / 2)
}

function beginInstalling(wasCutShort) {
  try {
    mkdirSync(packages, { recursive: true })
    writeFileSync(installer, String(process.pid))
    if (windows) letNodeBeReplaced()
  } catch (error) {
    // The packages are as they were, and must not pass for half-written. Even a full disk takes the name of a file.
    if (!wasCutShort && existsSync(installer)) rmSync(installer)
    const advice =
      error.code === 'ENOSPC'
        ? 'The disk is full: free some space and start again.'
        : 'Move it into a folder of yours, such as your documents, and start it there.'
    console.error(`Zintra can't write to its own folder, ${root} (${error.code}). ${advice}`)
    process.exit(1)
  }
}

/**
 * Windows deletes no program that runs, and an update may want to: this process may run on the packages' Node.js, and so
 * does the overlay host. It can be renamed, and a copy takes its place.
 */
function letNodeBeReplaced() {
  const aside = join(packages, '.cache', 'still-running')
  try {
    rmSync(aside, { recursive: true, force: true })
  } catch {
    // Some of them still run.
  }
  mkdirSync(aside, { recursive: true })
  const folder = join(packages, 'node')
  const names = existsSync(folder) ? readdirSync(folder, { recursive: true }) : []
  for (const name of names.filter(name => name.endsWith('node.exe'))) {
    const running = join(folder, name)
    const old = join(aside, `${Date.now()}-${name.replaceAll(sep, '-')}`)
    // The copy comes first, since the disk may have no room for it.
    copyFileSync(running, `${old}.copy`)
    renameSync(running, old)
    renameSync(`${old}.copy`, running)
  }
}

/** Answers whether it has succeeded. If not, it has put back what it had begun to replace. */
async function runNpm(extent) {
  // Not `npm ci`, which begins by deleting what is there: an update without a network would leave nothing to start.
  const options = ['--no-save', '--ignore-scripts=false', '--no-audit', '--no-fund', '--loglevel=error']
  // The package `node` would bring a `node.cmd`, which npm's scripts prefer, and which breaks in a folder with "&".
  if (windows) options.push('--no-bin-links')
  // Without a network npm would hold every start up for more than a minute.
  options.push('--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=5000')
  // On Windows npm is a batch file, which only a shell runs.
  const npm = spawn(['npm install', ...options, extent].join(' '), {
    cwd: root,
    stdio: 'inherit',
    shell: true,
    // An older npm knows no `allowScripts`, and the voice's runtime would download graphics libraries that we never use.
    env: { ...process.env, ONNXRUNTIME_NODE_INSTALL: 'skip' },
  })
  let isStopped = false
  process.once('SIGINT', () => {
    isStopped = true
  })
  const [status] = await once(npm, 'close')
  if (isStopped || status === null) process.exit(1)
  return status === 0 && existsSync(pinnedNode)
}

/** npm takes a half-written package for a whole one. */
async function removePackages() {
  const kept = ['.cache', basename(installer)]
  for (const name of readdirSync(packages).filter(name => !kept.includes(name)))
    await rm(join(packages, name), { recursive: true, force: true })
}

/** Answers whether they are those of this version. Without a network, an update goes on with those of the last one. */
export async function installPackages(needsTools) {
  await waitForInstaller()
  const wasCutShort = existsSync(installer)
  const isUsable = !wasCutShort && existsSync(pinnedNode) && existsSync(stamp)
  const installed = isUsable ? readFileSync(stamp, 'utf8') : ''
  const lock = readFileSync(join(root, 'package-lock.json'), 'utf8')
  const hasTools = isUsable && !installed.endsWith(WITHOUT_TOOLS)
  if (installed === lock || (!needsTools && installed === lock + WITHOUT_TOOLS)) return true

  console.log(isUsable ? 'Updating packages…' : 'Installing packages (first start only)…')
  beginInstalling(wasCutShort)
  const pulse = setInterval(() => utimesSync(installer, new Date(), new Date()), PULSE_MS)
  if (wasCutShort) await removePackages()
  const extent = needsTools || hasTools ? '' : WITHOUT_TOOLS
  const isDone = await runNpm(extent)
  clearInterval(pulse)
  if (isDone) writeFileSync(stamp, lock + extent)
  if (isDone || isUsable) rmSync(installer)
  if (isDone) return true
  if (!isUsable || (needsTools && !hasTools)) {
    console.error(
      'The packages could not be installed. Connect to the internet and start again; if you are connected, the lines above say what is wrong.',
    )
    process.exit(1)
  }
  console.error(
    'The packages could not be updated. Going on with those that are there; the next start tries again.',
  )
  return false
}
