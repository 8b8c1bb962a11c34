import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Locator } from 'playwright-core'
import { onTestFinished } from 'vitest'
import { startScreen, xdotool } from './screen.ts'

/** A streamer's desk: a screen whose windows are managed, a real mouse and a real keyboard. */
export async function startDesk(): Promise<void> {
  await startScreen()
  const manager = spawn('openbox', ['--sm-disable', '--startup', 'echo ready'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  onTestFinished(() => void manager.kill())
  await once(manager.stdout, 'data')
}

/** Once it stands still and nothing lies above it in its page. What lies above the page takes the click, as at a desk. */
export async function click(target: Locator): Promise<void> {
  await target.click({ trial: true })
  await clickBlindly(target)
}

export async function clickBlindly(target: Locator): Promise<void> {
  const { x, y, width, height } = (await target.boundingBox())!
  // Their difference is what the window draws around its page.
  const page = await target.page().evaluate(() => ({
    left: screenX + (outerWidth - innerWidth) / 2,
    top: screenY + outerHeight - innerHeight,
  }))
  const [left, top] = [page.left + x + width / 2, page.top + y + height / 2].map(Math.round)
  await xdotool(`mousemove ${left} ${top} click 1`)
}

export const press = (key: string) => xdotool(`key ${key}`)
export const type = (text: string) => xdotool(`type ${text}`)

/** Of the window that takes the keys. */
export const activeTitle = async () => (await xdotool('getactivewindow getwindowname')).stdout.trim()

/** Of all windows on the screen that aren't minimised. */
export async function visibleTitles(): Promise<string[]> {
  const windows = (await xdotool('search --onlyvisible --name .')).stdout.trim().split('\n')
  // One of them may close meanwhile.
  const titles = await Promise.allSettled(windows.map(id => xdotool(`getwindowname ${id}`)))
  return titles.flatMap(title => (title.status === 'fulfilled' ? title.value.stdout.trim() : []))
}
