import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Measures what must be fast. Each module in `bench/` measures one thing; its default export resolves to its
 * figures. Name a module to run it alone.
 */
export type Measure = () => Figure[] | Promise<Figure[]>

export interface Figure {
  value: number
  /** Printed behind the value: what was counted. */
  unit: string
  /** A figure beyond its limit fails the run. */
  atLeast?: number
  atMost?: number
}

/** The longest takes two minutes on eight cores. */
const PATIENCE_MS = 15 * 60_000

function show(value: number): string {
  return value.toLocaleString('en', { maximumSignificantDigits: 3 })
}

function report(name: string, { value, unit, atLeast, atMost }: Figure): void {
  const limits = [
    atLeast !== undefined && `at least ${show(atLeast)}`,
    atMost !== undefined && `at most ${show(atMost)}`,
  ].filter(Boolean)
  const kept = value >= (atLeast ?? -Infinity) && value <= (atMost ?? Infinity)
  const verdict = limits.length > 0 ? ` (${limits.join(', ')}: ${kept ? 'ok' : 'FAILED'})` : ''
  console.info(`${name}: ${show(value)} ${unit}${verdict}`)
  if (!kept) process.exitCode = 1
}

async function runHere(name: string): Promise<void> {
  // Before any engine loads: none may touch the data of whoever runs this.
  const dataRoot = mkdtempSync(join(tmpdir(), 'zintra-bench-'))
  process.env.ZINTRA_USER_DATA_ROOT = dataRoot
  process.once('exit', () => rmSync(dataRoot, { recursive: true, force: true }))

  // The application tells of its connection, of every page and of every reply that its full queue drops.
  console.log = () => {}
  console.warn = () => {}

  setTimeout(() => {
    console.error(`${name}: FAILED, it has waited in vain.`)
    process.exit(1)
  }, PATIENCE_MS)
  const { default: measure }: { default: Measure } = await import(`./bench/${name}.ts`)
  for (const figure of await measure()) report(name, figure)
  // As in the application, games that are under way end with the process.
  process.exit()
}

/** Or each would inherit the heap of those before it, which makes collections and new processes slower. */
function runApart(name: string): void {
  const { status } = spawnSync(process.execPath, [import.meta.filename, name], { stdio: 'inherit' })
  if (status !== 0) process.exitCode = 1
}

const only = process.argv[2]
const names = readdirSync(new URL('bench/', import.meta.url))
  .filter(file => /^[\w-]+\.ts$/.test(file))
  .map(file => file.replace(/\.ts$/, ''))

if (!only) names.forEach(runApart)
else if (names.includes(only)) await runHere(only)
else throw new Error(`There is no benchmark named ${only}.`)
