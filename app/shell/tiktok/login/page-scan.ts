import type { BrowserWindow } from '#desktop/index.ts'
import { answerInTime } from '../answer-in-time.ts'
import { type Account, cleanAccount, safeTikTokHost } from '../identity.ts'
import { scriptOf } from '../page-script.ts'

const SCAN_TIMEOUT_MS = 5000

/** For when TikTok's account service says nothing: its pages remember who is signed in. */
export async function extractTikTokIdentityFromWindow(win: BrowserWindow): Promise<Account | null> {
  if (win.isDestroyed() || !safeTikTokHost(win.webContents.getURL())) return null
  // Not as a user's gesture: the login window stays open for as long as somebody uses it.
  const scan = win.webContents.executeJavaScript(scriptOf([], scanPage)).catch(() => null)
  const found: Partial<Account> | null | 'late' = await answerInTime(scan, SCAN_TIMEOUT_MS)
  return found === 'late' ? null : cleanAccount(found?.openId, found?.username)
}

/** Runs in the page, where it can reach nothing outside of itself. */
function scanPage(): Account | null {
  const [MAX_TEXT, MAX_DEPTH, MAX_ITEMS, MAX_ENTRIES, MAX_NAME] = [2_000_000, 5, 80, 160, 128]
  const NAME_KEYS = ['username', 'uniqueid', 'displayname', 'nickname']
  const found = { openId: '', username: '' }
  const isComplete = () => found.openId && found.username
  const cleanId = (text: string) => text.trim().match(/^[\w-]{1,128}$/)?.[0] ?? ''
  const cleanName = (text: string) => text.replace(/[^\w.-]/g, '').slice(0, MAX_NAME)

  function testKey(key: string, value: string): void {
    const name = key.replace(/[-_]/g, '').toLowerCase()
    if (name === 'openid') found.openId ||= cleanId(value)
    if (NAME_KEYS.includes(name)) found.username ||= cleanName(value)
  }

  function walk(value: unknown, depth: number): void {
    if (depth > MAX_DEPTH || !value || typeof value !== 'object' || isComplete()) return
    if (Array.isArray(value)) {
      for (const item of value.slice(0, MAX_ITEMS)) walk(item, depth + 1)
      return
    }
    for (const [key, entry] of Object.entries(value).slice(0, MAX_ENTRIES)) {
      if (typeof entry === 'string' || typeof entry === 'number') testKey(key, String(entry))
      else walk(entry, depth + 1)
    }
  }

  function scanText(text: string): void {
    if (found.openId) return
    const head = text.slice(0, MAX_TEXT)
    const id = head.match(/["']open[_-]?id["']\s*:\s*["']([^"']+)["']/i)?.[1]
    const name = head.match(/["'](?:uniqueId|username|displayName|nickname)["']\s*:\s*["']([^"']+)["']/)?.[1]
    if (id) found.openId = cleanId(id)
    if (name) found.username = cleanName(name)
  }

  function scan(text: string, mayParse: boolean): void {
    scanText(text)
    try {
      if (mayParse) walk(JSON.parse(text), 0)
    } catch {
      // Not everything that a page keeps is JSON.
    }
  }

  for (const store of ['localStorage', 'sessionStorage'] as const) {
    try {
      for (const text of Object.values<string>(window[store])) {
        if (!isComplete()) scan(text, text.length <= MAX_TEXT)
      }
    } catch {
      // A page may be denied its storage.
    }
  }
  for (const id of ['SIGI_STATE', '__UNIVERSAL_DATA_FOR_REHYDRATION__']) {
    scan(document.getElementById(id)?.textContent ?? '', true)
  }
  return found.openId ? found : null
}
