import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import type { DesktopShell } from '../desktop-shell.ts'

/** What the rest of Electron's API comes to in a process that has no window system of its own. */

const NO_KEY_STORE = 'This computer has no key store that we can use.'
const HAND_OVER_MS = 1000

const OPENERS: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  darwin: ['open'],
}

export const shell: DesktopShell['shell'] = {
  async openExternal(url) {
    const [program, ...args] = OPENERS[process.platform] ?? ['xdg-open']
    const opener = spawn(program, [...args, url], { detached: true, stdio: 'ignore' })
    opener.unref()
    // It may become the browser itself and run on; only a failure comes at once.
    const [code] = await Promise.race([once(opener, 'exit'), wait(HAND_OVER_MS, [0], { ref: false })])
    if (code) throw new Error('This computer has no program that opens links.')
  },
}

export const safeStorage: DesktopShell['safeStorage'] = {
  isEncryptionAvailable: () => false,
  encryptString() {
    throw new Error(NO_KEY_STORE)
  },
  decryptString() {
    throw new Error(NO_KEY_STORE)
  },
}

/** Our window frame knows the real one, and fits each window into it. */
export const screen: DesktopShell['screen'] = {
  getPrimaryDisplay: () => ({ workAreaSize: { width: Infinity, height: Infinity } }),
}
