import { mkdirSync, mkdtempSync, truncateSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test } from 'vitest'
import { ttsDefaults } from '#contracts/settings/tts.ts'
import { temporaryPathFor } from '#core/files/atomic-write.ts'
import { MODEL_FILES, modelFilePath } from '#core/tts/voices/local/model-files.ts'
import { startLocalServer } from '#test/local-server.ts'
import { expectToast } from '#test/toasts.ts'

const voiceModelDir = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'no-voice-'))
const server = await startLocalServer({ voiceModelDir })

test('without a model, every way to hear speech says what is missing', async () => {
  await server.saveSettings({ tts: { ...ttsDefaults, enabled: true } })
  const page = await server.openWindow('dashboard')
  await page.click('[data-panel=tts]')
  await page.locator('#ov-tts-card').getByText('Simulate event').click()
  await page.getByText('Speak a test message').click()
  await page.getByText('Nothing will be heard. The local voices have not been downloaded yet').waitFor()
  await page.keyboard.press('Escape')

  const panel = page.locator('.tts-panel')
  await panel.getByText('Unavailable').waitFor()
  await panel.locator('.notice', { hasText: 'not been downloaded' }).waitFor()
  await panel.getByRole('button', { name: 'Play' }).click()
  await expectToast(page, 'The local voices have not been downloaded yet')

  const weights = MODEL_FILES.at(-1)!
  const unfinished = temporaryPathFor(modelFilePath(voiceModelDir, weights.name))
  mkdirSync(dirname(unfinished), { recursive: true })
  writeFileSync(unfinished, '')
  truncateSync(unfinished, Math.round(weights.bytes * 0.345))
  await panel.getByText('Downloading TTS engine... 34 %').waitFor()
  await panel.locator('.notice', { hasText: 'still being downloaded' }).waitFor()
})
