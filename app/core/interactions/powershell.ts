import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process'
import type { PressFailure, PressOutcome } from '../../contracts/features/interactions.ts'
import type { Clock } from '../clock.ts'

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

const ARGUMENTS = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-EncodedCommand']

export interface PowerShellOptions extends Partial<Clock> {
  spawnProcess?(command: string, args: string[], options: SpawnOptions): ChildProcess
}

interface Limits {
  timeoutMs: number
  /** Without it, a process that overran is waited for until it is gone. */
  resolveAfterKillMs?: number
}

/** Answers the function that runs a press script, and after any failure sees to it that the key is up. */
export function createPowerShell({
  spawnProcess = spawn,
  setTimeout = globalThis.setTimeout,
  clearTimeout = globalThis.clearTimeout,
}: PowerShellOptions = {}) {
  function start(script: string): ChildProcess | null {
    const encoded = Buffer.from(script, 'utf16le').toString('base64')
    try {
      return spawnProcess('powershell.exe', [...ARGUMENTS, encoded], {
        windowsHide: true,
        stdio: ['ignore', 'ignore', 'pipe'],
      })
    } catch {
      return null
    }
  }

  function outcomeOf(child: ChildProcess, { timeoutMs, resolveAfterKillMs }: Limits): Promise<PressOutcome> {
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

  return async function runPowerShell(
    script: string,
    releaseScripts: readonly string[],
  ): Promise<PressOutcome> {
    const child = start(script)
    if (!child) return 'executor-unavailable'
    const outcome = await outcomeOf(child, { timeoutMs: EXECUTION_TIMEOUT_MS })
    if (outcome === 'sent') return outcome
    if (!(await release(releaseScripts))) return 'key-release-failed'
    return outcome === 'key-release-failed' ? 'key-release-recovered' : outcome
  }
}
