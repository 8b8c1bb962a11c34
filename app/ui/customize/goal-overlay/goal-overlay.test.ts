import type { Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { goalOverlayDefaults } from '#contracts/settings/goal-overlay.ts'
import { settings } from '#core/settings/store.ts'
import { startLocalServer } from '#test/local-server.ts'

const { engagement, saveSettings, openWindow } = await startLocalServer()

const GOALS = [
  {
    type: 'subscribers',
    title: 'Crew',
    target: 5000,
    whenReached: 'Double Goal',
    enabled: false,
    unknown: 1,
  },
  { type: 'coins', target: 77 },
]

beforeEach(() => saveSettings({ goalOverlay: goalOverlayDefaults, goalsOverlay: { goals: GOALS } }))
afterEach(() => vi.restoreAllMocks())

const storedGoals = () => settings.getSettings().goalsOverlay.goals
const stored = (type: string) => storedGoals().find(goal => goal.type === type)
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const expectCounter = (page: Page) => expect.poll(() => page.textContent('.zgo-counter'))

async function open(overlay: string) {
  const windowClose = vi.fn()
  const page = await openWindow('customize-goal-overlay', { windowClose }, { overlay })
  await page.waitForSelector('.controls.ready')
  async function save(): Promise<void> {
    await press(page, 'Save Changes')
    await vi.waitFor(() => expect(windowClose).toHaveBeenCalled())
  }
  return { page, save }
}

test('a save changes this goal alone, and keeps what was saved elsewhere meanwhile', async () => {
  const { page, save } = await open('goal-overlay:subscribers')
  expect(await page.textContent('h1')).toBe('Customize Subscriber Goal')
  await expectCounter(page).toBe('318 / 5,000')
  await press(page, 'Bubble Arc')
  await page.waitForSelector('.zgo-arc')
  expect(await page.getByRole('radio', { name: 'Slant' }).isDisabled()).toBe(true)
  await saveSettings({
    goalsOverlay: {
      goals: [
        { ...GOALS[0], target: 6000 },
        { type: 'coins', target: 99 },
      ],
    },
  })
  await save()

  expect(stored('subs')).toMatchObject({
    ...GOALS[0],
    type: 'subs',
    target: 6000,
    whenReached: 'double',
    style: { preset: 'arc' },
  })
  expect(Object.keys(stored('subs')!.style!)).toHaveLength(23)
  expect(stored('coins')?.target).toBe(99)
})

test('half-typed text stays in its box, changes nothing and is not saved over', async () => {
  const { page, save } = await open('goal-overlay:subs')
  await press(page, 'Capsule')
  const color = page.getByRole('textbox', { name: 'Bar start', exact: true })
  await color.fill('#123456')
  await color.fill('#12')
  const value = page.getByLabel('Goal value')
  await value.fill('')
  await value.pressSequentially('25k')
  await press(page, 'Save Changes')
  await expect.poll(() => value.evaluate(field => field === document.activeElement)).toBe(true)
  expect([await color.inputValue(), await value.inputValue()]).toEqual(['#12', '25k'])
  expect(stored('subs')).toBeUndefined()

  await value.fill('25,000')
  await color.fill('#123456')
  await page.getByLabel('Title text').fill('')
  expect(await page.getByLabel('Title text').inputValue()).toBe('')
  await save()
  expect(stored('subs')).toMatchObject({ title: 'Crew', target: 25_000, style: { barGradA: '#123456' } })
})

test('a failed read stops the write, at Save and before a refresh', async () => {
  const { page } = await open('goal-overlay:follows')
  await page.getByLabel('Start from current follower total').click()
  await page.route('**/settings', route =>
    route.request().method() === 'GET' ? route.fulfill({ status: 500, json: {} }) : route.continue(),
  )
  await press(page, 'Save Changes')
  await page.getByRole('alert').waitFor()
  await press(page, 'Refresh baseline now')
  await page.getByText('Could not refresh. This goal starts from 0.').waitFor()
  expect(storedGoals()).toEqual(GOALS)
})

test('a refresh stores the edits first, and the preview starts from the followers', async () => {
  const { page } = await open('goal-overlay:follows')
  await expectCounter(page).toBe('30 / 30')
  let wasOn: boolean | undefined
  vi.spyOn(engagement, 'refreshFollowsBaseline').mockImplementation(async () => {
    wasOn = stored('follows')?.baselineFromFollowerTotal?.enabled
    return { value: 1000, status: 'ok', source: null, updatedAt: null }
  })
  await page.getByLabel('Start from current follower total').click()
  await press(page, 'Refresh baseline now')
  await page.getByText('Baseline refreshed from TikTok: 1,000 followers.').waitFor()
  await expectCounter(page).toBe('1,000 / 1,030')
  expect(wasOn).toBe(true)
})

test('without a goal, the window edits the look that goals inherit', async () => {
  const { page, save } = await open('goal-overlay')
  await press(page, 'Capsule')
  await save()
  expect(settings.getSettings().goalOverlay).toEqual({
    ...goalOverlayDefaults,
    preset: 'pill',
    font: 'nunito',
  })
  expect(storedGoals()).toEqual(GOALS)
  await (await open('goal-overlay:coins')).page.waitForSelector('.zgo-pill')
})

test('a picked font shows in the preview, and "Play sound" brings its two cards', async () => {
  const { page, save } = await open('goal-overlay')
  await page.locator('.zintra-font-picker__button').click()
  await page.locator('.zintra-font-picker__option', { hasText: 'Luckiest Guy' }).click()
  const font = () => page.locator('.zgo-counter').evaluate(text => getComputedStyle(text).fontFamily)
  await expect.poll(font).toMatch(/^"Luckiest Guy"/)

  const cards = page.getByRole('group', { name: /Upload custom sound|MyInstants library/ })
  expect(await cards.count()).toBe(0)
  await page.getByLabel('Action on reaching').selectOption('Play sound')
  await expect.poll(() => cards.count()).toBe(2)
  expect(await page.getByLabel('Sound file').isDisabled()).toBe(true)
  await save()
  expect(settings.getSettings().goalOverlay).toMatchObject({ font: 'luckiest-guy', action: 'Play sound' })
})

test('a window for a goal that does not exist says so, and cannot save', async () => {
  const page = await openWindow('customize-goal-overlay', {}, { overlay: 'goal-overlay:viewers' })
  await page.getByText('Could not load Goal Overlay assets: There is no goal "viewers".').waitFor()
  expect(await page.getByRole('button', { name: 'Save Changes' }).isDisabled()).toBe(true)
})
