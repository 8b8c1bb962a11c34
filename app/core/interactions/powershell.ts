import { type SpawnOptions, spawnSync } from 'node:child_process'
import type { PressFailure, PressOutcome } from '#contracts/features/interactions.ts'
import type { Clock } from '../clock.ts'
import { createProcessStarter, type ScriptProcess } from './process-starter.ts'

const EXECUTION_TIMEOUT_MS = 5000
const CLEANUP_TIMEOUT_MS = 1500
const CLEANUP_KILL_WAIT_MS = 1000

const RESULT_EXIT_REASONS: Record<number, PressOutcome> = {
  0: 'sent',
  20: 'os-rejected',
  21: 'key-release-failed',
  22: 'compatibility-rejected',
  23: 'key-release-failed',
  24: 'compatibility-error',
}

const PROGRAM = 'powershell.exe'
const ARGUMENTS = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-EncodedCommand']

const argumentsFor = (script: string) => [...ARGUMENTS, Buffer.from(script, 'utf16le').toString('base64')]

export interface PowerShellOptions extends Partial<Clock> {
  spawnProcess?(command: string, args: string[], options: SpawnOptions): ScriptProcess
  spawnProcessSync?(command: string, args: string[], options: SpawnOptions): { status: number | null }
}

interface Limits {
  timeoutMs: number
  /** Without it, a process that overran is waited for until it is gone. */
  resolveAfterKillMs?: number
}

/** Runs press scripts, and after any failure sees to it that the key is up. */
export function createPowerShell({
  spawnProcess = createProcessStarter(),
  spawnProcessSync = spawnSync,
  setTimeout = globalThis.setTimeout,
  clearTimeout = globalThis.clearTimeout,
}: PowerShellOptions = {}) {
  /** From a press's start until its key is known to be up, or given up on. */
  let unfinished: { child: ScriptProcess; releaseScripts: readonly string[] } | undefined

  function start(script: string): ScriptProcess | null {
    try {
      return spawnProcess(PROGRAM, argumentsFor(script), {
        windowsHide: true,
        stdio: ['ignore', 'ignore', 'pipe'],
      })
    } catch {
      return null
    }
  }

  function outcomeOf(child: ScriptProcess, { timeoutMs, resolveAfterKillMs }: Limits): Promise<PressOutcome> {
    const { promise, resolve } = Promise.withResolvers<PressOutcome>()
    let failure: PressFailure | undefined
    let hasComplained = false
    let timer = setTimeout(() => {
      failure ??= 'timeout'
      child.kill()
      if (resolveAfterKillMs) timer = setTimeout(() => resolve('timeout'), resolveAfterKillMs)
    }, timeoutMs)

    child.stderr?.on('data', () => {
      hasComplained = true
    })
    child.on('error', () => {
      failure = 'executor-unavailable'
    })
    child.once('close', code => {
      clearTimeout(timer)
      const unexplained = hasComplained ? 'executor-error' : 'executor-failed'
      resolve(failure ?? RESULT_EXIT_REASONS[code ?? -1] ?? unexplained)
    })
    return promise
  }

  async function release(scripts: readonly string[]): Promise<boolean> {
    const limits = { timeoutMs: CLEANUP_TIMEOUT_MS, resolveAfterKillMs: CLEANUP_KILL_WAIT_MS }
    for (const script of scripts) {
      const child = start(script)
      if (child && (await outcomeOf(child, limits)) === 'sent') return true
    }
    return false
  }

  return {
    async run(script: string, releaseScripts: readonly string[]): Promise<PressOutcome> {
      const child = start(script)
      if (!child) return 'executor-unavailable'
      unfinished = { child, releaseScripts }
      const outcome = await outcomeOf(child, { timeoutMs: EXECUTION_TIMEOUT_MS })
      const isUp = outcome === 'sent' || (await release(releaseScripts))
      unfinished = undefined
      if (!isUp) return 'key-release-failed'
      return outcome === 'key-release-failed' ? 'key-release-recovered' : outcome
    },

    /** As the process exits. Windows ends our children with us, and one that holds a key would leave it down. */
    close(): void {
      if (!unfinished) return
      unfinished.child.kill()
      const options = { windowsHide: true, stdio: 'ignore', timeout: EXECUTION_TIMEOUT_MS } as const
      for (const script of unfinished.releaseScripts) {
        if (spawnProcessSync(PROGRAM, argumentsFor(script), options).status === 0) return
      }
    },
  }
}
