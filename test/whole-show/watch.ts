import type { ConsoleMessage, Page } from 'playwright-core'

/** What a streamer would hear and see, and what only the developer tools would tell them. */

declare global {
  interface Window {
    /** Every text that was ever drawn, since much is drawn only for a moment. */
    drawn: Set<string>
    /** The address of every sound that was played to its end. */
    heard: string[]
  }
}

/** Runs in the page. */
function takeNotes(): void {
  window.drawn = new Set()
  window.heard = []
  const note = () => window.drawn.add((document.body?.textContent ?? '').replace(/\s+/g, ' '))
  if (location.protocol === 'http:') {
    new MutationObserver(note).observe(document, { subtree: true, childList: true, characterData: true })
  }
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = function () {
    const { src } = this
    // Capturing, to hear of the end before the page moves on.
    this.addEventListener('ended', () => window.heard.push(src), { capture: true, once: true })
    return play.call(this)
  }
}

export const complaints: string[] = []

/** Nobody answers between the death of the core and the moment at which another process has its port. */
const UNANSWERED = /ERR_CONNECTION_(REFUSED|RESET|CLOSED)|ERR_EMPTY_RESPONSE|WebSocket connection to/
let isCoreAway = false

export async function whileCoreIsAway(scene: () => Promise<void>): Promise<void> {
  isCoreAway = true
  await scene()
  isCoreAway = false
}

const listening = new Set<Page>()

/** Whether the page would hear of an event that happened now. */
export const isListening = (page: Page) => listening.has(page)

const SOCKET_IO_WELCOME = '40{'

/** The browser logs an error for whatever a page asks for and doesn't get, so that is heard here too. */
export async function watch(name: string, page: Page): Promise<void> {
  const noteThrown = (error: Error) => complaints.push(`${name} threw ${error.stack}`)
  function noteLogged(message: ConsoleMessage): void {
    if (message.type() !== 'error' || (isCoreAway && UNANSWERED.test(message.text()))) return
    complaints.push(`${name}: ${message.text()} (${message.location().url})`)
  }
  page.on('pageerror', noteThrown).on('console', noteLogged)
  page.on('crash', () => complaints.push(`${name} crashed`))
  // The dashboard has loaded before anybody can watch it.
  for (const error of await page.pageErrors()) noteThrown(error)
  for (const message of await page.consoleMessages()) noteLogged(message)

  page.on('websocket', socket => {
    socket.on('framereceived', ({ payload }) => {
      if (!String(payload).startsWith(SOCKET_IO_WELCOME)) return
      listening.add(page)
      socket.on('close', () => listening.delete(page))
    })
  })
  await page.addInitScript(takeNotes)
  await page.evaluate(takeNotes)
}

/** What can be read on the page now, on one line. */
export const textOn = async (page: Page) => (await page.innerText('body')).replace(/\s+/g, ' ').trim()

export const everDrawnOn = (page: Page) => page.evaluate(() => [...window.drawn].join('\n'))

export const heardOn = (page: Page) => page.evaluate(() => window.heard)
