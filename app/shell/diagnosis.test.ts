import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import type { ReportRequest } from '#contracts/features/diagnostics.ts'
import { LEGAL } from '#contracts/legal-copy.ts'
import { answerWith, startDesktop } from '#test/desktop.ts'
import { startLiveRoom } from '#test/live-room/room.ts'
import { startSite } from '#test/live-room/site.ts'
import { openOverlayPage } from '#test/overlay-page.ts'
import { createDataRoot, findFreePort, startApplication, stop } from '#test/programs.ts'

/** What the whole application tells a streamer about their connection. */

const room = await startLiveRoom({ live: false })
const site = await startSite(room)
afterAll(async () => {
  site.close()
  await room.close()
})

async function createUser(settings: object = {}) {
  const port = await findFreePort()
  const dataRoot = createDataRoot({
    port,
    eventApi: { enabled: false },
    overlayHost: { enabled: false },
    consent: { acceptedVersion: LEGAL.version, accepted18Plus: true, acceptedAt: null },
    ...settings,
  })
  return { port, dataRoot }
}

test('a new streamer is led from signing in to the first chat line on the overlay', async () => {
  const { port, dataRoot } = await createUser()
  const desktop = await startDesktop(dataRoot)
  const dashboard = await desktop.shown('dashboard')
  const says = (text: string) => dashboard.locator('.status-block').getByText(text).waitFor()
  const overlay = await openOverlayPage(`http://127.0.0.1:${port}/chat-feed`)

  await says('Sign in with Connect TikTok')
  await dashboard.getByRole('button', { name: 'Connect TikTok' }).click()
  await says('Add your TikTok username')
  await dashboard.getByLabel('TikTok @username').fill('@Streamer')
  await dashboard.getByText('Save Username').click()
  await says("Your stream isn't live yet.")

  room.state.live = true
  await expect.poll(room.listeners).toBe(1)
  room.viewers(3)
  await dashboard.getByRole('log').getByText('TikTok connected').waitFor()
  room.chat('anna', 'first!')
  await overlay.getByText('first!').waitFor()
  await says('TikTok · receiving events')

  await dashboard.click('[data-panel=settings]')
  await dashboard.getByText('Run diagnostic').click()
  await dashboard.getByText('Your setup checks passed and your stream was found.').waitFor()
  expect(room.signer.requests).toEqual([])

  await dashboard.evaluate(() => window.desktopApi!.windowClose())
  await desktop.ended()
})

test('the report holds a run that was killed, and no secret from any source', async () => {
  const key = 'planted-key'
  // The client's error quotes an address that it can't use.
  Object.assign(room.state, { live: true, pushUrl: 'planted-in-an-error' })
  const user = await createUser({ tiktokUsername: 'planted_name', tiktokSign: { apiKey: key } })
  const historyFile = join(user.dataRoot, 'diagnostics', 'tiktok-connection-history.json')
  const killed = await startApplication(user)
  await expect.poll(() => existsSync(historyFile) && readFileSync(historyFile, 'utf8')).toMatch('"failure"')
  await stop(killed.child)
  // A version is the one kind of text that the report takes over.
  const stored = JSON.parse(readFileSync(historyFile, 'utf8'))
  writeFileSync(historyFile, JSON.stringify({ ...stored, connectorVersion: key }))

  room.state.live = false
  const desktop = await startDesktop(user.dataRoot)
  const dashboard = await desktop.shown('dashboard')
  const planted = { id: 'internet', label: 'planted', state: 'planted', code: 'planted' }
  const request = { report: { verdict: planted, steps: [planted] }, lastObservedCode: 'planted' }
  await dashboard.getByText('Server running').waitFor()
  const answer = dashboard.evaluate(
    request => window.desktopApi!.saveDiagnosticReport(request),
    request as unknown as ReportRequest,
  )
  const dialog = await desktop.shown('message-box')
  expect(await dialog.getByLabel('File').inputValue()).toMatch(
    /zintra-tiktok-diagnostic-\d{4}-\d\d-\d\d\.txt$/,
  )
  await dialog.getByLabel('File').fill(join(user.dataRoot, 'report'))
  await answerWith(dialog, 'Save Report')
  expect(await answer).toEqual({ status: 'ok', filename: 'report.txt' })

  const report = readFileSync(join(user.dataRoot, 'report.txt'), 'utf8')
  expect(report).toContain('Previous process gap: unobserved')
  expect(report).toMatch(/^Previous checkpoint: \d+ app=\S+ connector=\[REDACTED\]$/m)
  expect(report).toContain('attempt=1 failure stage=connector_connect transport=direct')
  expect(report).not.toContain('planted')
})
