import {
  type Answer,
  type DesktopMessages,
  type DesktopRequests,
  MESSAGES,
  REQUESTS,
} from '#contracts/bridge.ts'
import { BrowserWindow, ipcMain, type PageMessage } from '#desktop/index.ts'
import { isOwnPage } from './own-page.ts'

type Method = (...args: never[]) => unknown

type Handler<Of extends Method> = (
  caller: BrowserWindow,
  ...args: Parameters<Of>
) => ReturnType<Of> | Awaited<ReturnType<Of>>

/** What answers the pages: for each of their methods one function, which also gets the window that asks. */
export type BridgeHandlers = { [Name in keyof DesktopRequests]: Handler<DesktopRequests[Name]> } & {
  [Name in keyof DesktopMessages]: Handler<DesktopMessages[Name]>
}

function findCaller({ sender, senderFrame }: PageMessage): BrowserWindow | null {
  const isOurs = senderFrame?.parent === null && isOwnPage(senderFrame.url)
  return isOurs ? BrowserWindow.fromWebContents(sender) : null
}

export function registerBridge(handlers: BridgeHandlers): void {
  /** The tables and the handlers have the same names; only the compiler can't follow them through a loop. */
  const table = handlers as Record<string, Handler<(...args: unknown[]) => unknown>>

  for (const [name, channel] of Object.entries(REQUESTS)) {
    ipcMain.handle(channel, async (event, ...args): Promise<Answer> => {
      try {
        const caller = findCaller(event)
        if (!caller) throw new Error('Only pages of Zintra may ask this.')
        return { value: await table[name]!(caller, ...args) }
      } catch (error) {
        return { failure: (error as Error).message }
      }
    })
  }
  for (const [name, channel] of Object.entries(MESSAGES)) {
    ipcMain.on(channel, (event, ...args) => {
      const caller = findCaller(event)
      if (caller) table[name]!(caller, ...args)
    })
  }
}
