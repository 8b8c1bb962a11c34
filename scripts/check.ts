import { spawn } from 'node:child_process'

/** Side by side: none reads what another writes. */
const CHECKS = {
  types: ['node_modules/typescript/bin/tsc', '--pretty', 'false'],
  lint: ['node_modules/@biomejs/biome/bin/biome', 'check', '--error-on-warnings'],
  lists: ['scripts/forgotten.ts'],
}

const results = await Promise.all(
  Object.entries(CHECKS).map(async ([name, command]) => {
    const child = spawn(process.execPath, command, { stdio: ['ignore', 'pipe', 'pipe'] })
    let output = ''
    child.stdout.on('data', chunk => (output += chunk))
    child.stderr.on('data', chunk => (output += chunk))
    const status = await new Promise<number>(resolve => child.on('close', code => resolve(code ?? 1)))
    return { name, status, output }
  }),
)

for (const { name, status, output } of results) {
  if (status !== 0) console.error(output)
  console.log(`${name}: ${status === 0 ? 'ok' : 'failed'}`)
}
process.exitCode = results.some(result => result.status !== 0) ? 1 : 0
