import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'

const ROUNDS = 10
const FOLDERS = 5

/** Saves a growing number for ever, and says so only after each save has returned. */
const SAVE_LOOP = `
  import { writeSync } from 'node:fs'
  import { createSettingsStore } from ${JSON.stringify(new URL('store.ts', import.meta.url).href)}
  const store = createSettingsStore({ configDir: process.argv[1] })
  for (let count = Number(store.getSettings().tiktokUsername) + 1; ; count++) {
    store.updateSettings({ tiktokUsername: String(count), tiktokSessionId: 'session ' + count })
    writeSync(1, count + '\\n')
  }
`

/** Resolves to the last save that the process confirmed before it was killed in the middle of its work. */
async function killWhileSaving(configDir: string): Promise<number> {
  const child = spawn(process.execPath, ['--input-type=module', '-e', SAVE_LOOP, configDir], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  let output = ''
  child.stdout.on('data', chunk => {
    if (output === '') setTimeout(() => child.kill('SIGKILL'), Math.random() * 40)
    output += chunk
  })
  await new Promise(resolve => child.on('close', resolve))
  return Number(output.trimEnd().split('\n').at(-1))
}

it('keeps every confirmed save of a process that is killed, fifty times over', async () => {
  const folders = Array.from({ length: FOLDERS }, () => mkdtempSync(join(tmpdir(), 'zintra-crash-')))
  await Promise.all(
    folders.map(async configDir => {
      for (let round = 0; round < ROUNDS; round++) {
        const confirmed = await killWhileSaving(configDir)
        const file = JSON.parse(readFileSync(join(configDir, 'settings.json'), 'utf8'))
        const backup = JSON.parse(readFileSync(join(configDir, 'settings.json.bak'), 'utf8'))
        expect(confirmed).toBeGreaterThan(0)
        // The save that was under way may have come through or not.
        expect([confirmed, confirmed + 1]).toContain(Number(file.tiktokUsername))
        expect(Number(file.tiktokUsername) - Number(backup.tiktokUsername)).toBeLessThanOrEqual(1)
      }
      rmSync(configDir, { recursive: true })
    }),
  )
})
