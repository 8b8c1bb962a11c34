import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import { extraFlags, findBrowser } from '../../find-browser.mjs'
import { BLANK } from './page.ts'
import { giveUpScreen, hasScreen, OFF_SCREEN } from './screen.ts'
import { UNUSED_FEATURES } from './unused-features.ts'

const FLAGS = [
  '--remote-debugging-pipe',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  `--disable-features=${UNUSED_FEATURES.join(',')}`,
  '--disable-sync',
  // From an administrator's terminal Chrome and Edge would start themselves once more with fewer rights, without our pipe.
  '--do-not-de-elevate',
  '--edge-skip-compat-layer-relaunch',
  '--hide-crash-restore-bubble',
  // A dashboard behind the game and a hidden live page have to keep up.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  `--window-position=${OFF_SCREEN},${OFF_SCREEN}`,
  // Should somebody get to see it after all, then hardly.
  '--window-size=1,1',
  // It doesn't start for root otherwise, and would say so in every window.
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
]

const WITHOUT_SCREEN = ['--headless', '--screen-info={1920x1080}']
/** Elsewhere on Linux a window can't be put out of sight. */
const ON_SCREEN = process.env.DISPLAY ? ['--ozone-platform=x11'] : []

/** Our pages have windows without tabs, and they sound without a click. */
const OWN_PAGES = [
  `--app=${BLANK}`,
  '--test-type',
  '--autoplay-policy=no-user-gesture-required',
  '--password-store=basic',
]

/** Other people's pages run with all the web's protections. Whoever signs in there is a person, not a script. */
const FOREIGN_PAGES = [
  '--no-startup-window',
  '--mute-audio',
  '--disable-blink-features=AutomationControlled',
  // Or the browser would warn of that flag, right above the field for the password.
  '--test-type',
  // A hidden page must not put a question on the streamer's screen.
  '--deny-permission-prompts',
]

/** What the system doesn't let us start has ended as well. */
function refused({ message }: Error): null {
  console.error(`[SHELL] The browser could not be started: ${message}`)
  return null
}

type Connect = (toBrowser: Writable, fromBrowser: Readable) => void

/**
 * Finds the browser's program, and answers how to run it. That lasts until the browser has ended, and gives its exit
 * code. It connects anew where the browser has to be started once more.
 */
export function prepareProgram(profile: string, isForOwnPages: boolean) {
  const program = findBrowser()
  if (!program) throw new Error('Zintra needs Chromium, Google Chrome or Microsoft Edge.')
  const kind = isForOwnPages ? OWN_PAGES : FOREIGN_PAGES
  const flags = [...FLAGS, ...kind, ...extraFlags(), `--user-data-dir=${profile}`]

  async function runOnce(connect: Connect): Promise<number | null> {
    const browser = spawn(program!, [...flags, ...(hasScreen() ? ON_SCREEN : WITHOUT_SCREEN)], {
      // Out of reach of a terminal's Ctrl+C: windows close only after their pages were asked.
      detached: process.platform !== 'win32',
      // When this process dies, in whatever way, its end of the pipe closes and the browser ends as well.
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    })
    const [, , , toBrowser, fromBrowser] = browser.stdio
    connect(toBrowser as Writable, fromBrowser as Readable)
    // By then we have also read its last words, and know which windows were closed before.
    const [code] = await once(browser, 'close')
    return code
  }

  return async function run(connect: Connect): Promise<number | null> {
    const start = () => runOnce(connect).catch(refused)
    const code = await start()
    return code && giveUpScreen() ? start() : code
  }
}
