import { spawn } from 'node:child_process'
import { afterEach, vi } from 'vitest'
import type { ExecutorOptions } from '../app/core/interactions/executor.ts'
import { createManualClock } from './manual-clock.ts'

const STAND_IN = `process.on('message', ({ code, stderr }) => process.stderr.write(stderr, () => process.exit(code)))`

interface Run {
  commandLine: string[]
  script: string
  /** What the script's last line calls, such as `[ZintraSendInput]::Press(32, 0, 100)`. */
  call: string
  child: ReturnType<typeof spawn>
  end(code?: number, stderr?: string): void
}

/**
 * A Windows machine whose PowerShell is a real child process that lives until the test ends it. Time limits pass
 * only in `advance`.
 */
export function createKeyboard() {
  const { clock, advance } = createManualClock()
  const runs: Run[] = []
  let taken = 0
  let alive = 0
  let mostAlive = 0

  const options: ExecutorOptions = {
    ...clock,
    platform: 'win32',
    arch: 'x64',
    spawnProcess(command, args) {
      const child = spawn(process.execPath, ['-e', STAND_IN], { stdio: ['ignore', 'ignore', 'pipe', 'ipc'] })
      mostAlive = Math.max(mostAlive, ++alive)
      child.once('exit', () => alive--)
      const script = Buffer.from(args.at(-1)!, 'base64').toString('utf16le')
      runs.push({
        commandLine: [command, ...args.slice(0, -1)],
        script,
        call: /exit \((.*)\)$/.exec(script)![1]!,
        child,
        end: (code = 0, stderr = '') => void child.send({ code, stderr }),
      })
      return child
    },
  }

  afterEach(() => {
    for (const { child } of runs.splice(0)) child.kill('SIGKILL')
    taken = 0
    mostAlive = 0
  })

  return {
    options,
    advance,
    runs,
    mostAlive: () => mostAlive,
    /** The next process that the test has not seen yet. */
    async next(): Promise<Run> {
      const index = taken++
      return vi.waitUntil(() => runs[index], { interval: 5 })
    },
  }
}
