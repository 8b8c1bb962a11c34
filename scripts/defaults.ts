import { spawnSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { BUNDLE_CONFIG_DIR } from '#core/paths.ts'

/** Run `npm run defaults` after a change of any section's defaults: they travel with the application as a file. */
const path = join(BUNDLE_CONFIG_DIR, 'default-settings.json')
writeFileSync(path, JSON.stringify(defaultSettings))
spawnSync(process.execPath, ['node_modules/@biomejs/biome/bin/biome', 'format', '--write', path], {
  stdio: 'inherit',
})
