import { readdirSync } from 'node:fs'

/**
 * Measures what must be fast. Each module in `bench/` measures one thing; its default export resolves to the
 * lines to print, one a figure. Name a module to run it alone.
 */
type Measure = () => string[] | Promise<string[]>

const only = process.argv[2]
const names = readdirSync(new URL('bench/', import.meta.url))
  .filter(file => /^[\w-]+\.ts$/.test(file))
  .map(file => file.replace(/\.ts$/, ''))
  .filter(name => !only || name === only)

for (const name of names) {
  const { default: measure }: { default: Measure } = await import(`./bench/${name}.ts`)
  for (const line of await measure()) console.log(`${name}: ${line}`)
}
