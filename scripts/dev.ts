import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { watch } from 'node:fs'
import { join } from 'node:path'
import { createTurns } from '#contracts/in-turn.ts'

/** Runs the application and keeps it at the present source, until its window is closed or Ctrl+C is pressed. */

/** Not all of `app/`: the running application writes to `config/` and `data/`. */
const FOLDERS = {
  contracts: 'restart',
  core: 'restart',
  desktop: 'restart',
  overlay: 'rebuild',
  platforms: 'restart',
  server: 'restart',
  shell: 'restart',
  ui: 'restart',
}
/** Tests, and what editors leave beside a file. */
const IGNORED = /\.test\.tsx?$|~$|(^|[\\/])\./
/** A save or a checkout changes several files. */
const SETTLE_MS = 150

let application: ChildProcess | undefined
let needsRestart = true
let settling: NodeJS.Timeout | undefined
const inTurn = createTurns()
const watching = new AbortController()

function start(): void {
  const child = spawn(process.execPath, ['app/shell/main.ts', ...process.argv.slice(2)], { stdio: 'inherit' })
  application = child
  child.on('exit', code => {
    application = undefined
    if (child.killed) return
    if (code === 0) watching.abort()
    else console.log('[DEV] The application has failed. It starts again with the next change.')
  })
}

async function update(): Promise<void> {
  const { status } = spawnSync(process.execPath, ['scripts/build.ts'], { stdio: 'inherit' })
  if (status !== 0) return console.log('[DEV] The pages could not be built. Waiting for the next change.')
  if (application) {
    if (!needsRestart) return console.log('[DEV] Reload the overlay to see the change.')
    console.log('[DEV] Restarting…')
    // It saves first, and holds the port and the instance lock until it has ended.
    application.kill()
    await once(application, 'exit')
  }
  needsRestart = false
  if (!watching.signal.aborted) start()
}

function scheduleUpdate(): void {
  clearTimeout(settling)
  settling = setTimeout(() => inTurn(update), SETTLE_MS)
}

for (const [folder, effect] of Object.entries(FOLDERS)) {
  watch(join('app', folder), { recursive: true, signal: watching.signal }, (_event, file) => {
    if (IGNORED.test(file ?? '')) return
    needsRestart ||= effect === 'restart'
    scheduleUpdate()
  })
}

// Ctrl+C reaches the application by itself.
process.on('SIGINT', () => watching.abort())
process.on('SIGTERM', () => {
  watching.abort()
  application?.kill()
})
scheduleUpdate()
