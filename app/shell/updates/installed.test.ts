import { chmodSync, readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { createUser, startDesktop } from '#test/desktop.ts'
import { startUpdateFeed } from '#test/services/update-feed.ts'

const { version } = JSON.parse(readFileSync('package.json', 'utf8'))

const NEWS = {
  '/announcement.json': {
    show: true,
    mode: 'whatsnew',
    version,
    title: 'Fresh bubbles',
    body: 'More of them.',
  },
  '/api/discord-widget': { presence_count: 7, instant_invite: 'https://discord.gg/bubbles' },
  '/articles.json': [{ href: '/first-overlay', title: 'Your first overlay' }],
}

test.runIf(process.platform === 'linux')(
  'an installation shows the news, finds an update, outlasts an installer that does not start, and gives way to one that does',
  async () => {
    const feed = await startUpdateFeed({ version: '99.0.0' })
    for (const [path, content] of Object.entries(NEWS)) feed.files[path] = JSON.stringify(content)
    vi.stubEnv('ZINTRA_TEST_FEED_URL', feed.url)
    vi.stubEnv('ZINTRA_TEST_FEED_FOLDER', feed.folder)
    const { dataRoot, readSettings } = await createUser()
    const desktop = await startDesktop(dataRoot, 'test/services/installed-main.ts')
    const dashboard = await desktop.shown('dashboard')
    const press = (name: string) => dashboard.getByRole('button', { name, exact: true }).click()

    await dashboard.locator('.update-pill').getByText(`${version} Beta`).waitFor()
    await expect
      .poll(() => dashboard.locator('.home-rail').textContent())
      .toMatch(/Fresh bubbles.*7 members online.*Your first overlay/)

    await dashboard.getByText('A new Zintra update is ready.').waitFor()
    expect(feed.asked).not.toContain('.exe')
    // As it comes from the network, the file may not be run.
    await press('Update')
    await dashboard.getByTitle('Update install failed. Please download the latest installer.').waitFor()

    await dashboard.click('[data-panel=spotify]')
    await dashboard.getByLabel('Client ID').fill('unsaved')
    chmodSync(feed.installerFile, 0o700)
    await press('Check updates')
    await press('Update')
    expect(await desktop.ended()).toBe(0)
    await expect.poll(() => readFileSync(feed.argumentsFile, 'utf8')).toBe('--updated /S --force-run\n')
    expect(readSettings().spotify.clientId).toBe('unsaved')
  },
)
