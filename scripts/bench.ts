import { readdirSync } from 'node:fs'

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
  console.log(`${name}: ${show(value)} ${unit}${verdict}`)
  if (!kept) process.exitCode = 1
}

const only = process.argv[2]
const names = readdirSync(new URL('bench/', import.meta.url))
  .filter(file => /^[\w-]+\.ts$/.test(file))
  .map(file => file.replace(/\.ts$/, ''))
  .filter(name => !only || name === only)
if (names.length === 0) throw new Error(`There is no benchmark named ${only}.`)

for (const name of names) {
  const { default: measure }: { default: Measure } = await import(`./bench/${name}.ts`)
  for (const figure of await measure()) report(name, figure)
}
