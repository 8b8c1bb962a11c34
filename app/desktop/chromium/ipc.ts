/*
 * Sorts what pages send by channel. A plain message reaches the channel's listeners and yields no
 * answer, while a request goes to the channel's one handler, whose result or error comes back
 * through the promise.
 */
import { EventEmitter } from 'node:events'
import type { IpcMain, PageMessage } from '../desktop-shell.ts'
import type { FromPage } from './page-script.ts'

type Handler = Parameters<IpcMain['handle']>[1]

const handlers = new Map<string, Handler>()
const listeners = new EventEmitter()

export const ipcMain: IpcMain = {
  // A later handler for the same channel replaces the earlier one.
  handle: (channel, handler) => void handlers.set(channel, handler),
  on: (channel, listener) => listeners.on(channel, listener),
}

export function receiveMessage(event: PageMessage, { channel, args }: FromPage): void {
  listeners.emit(channel, event, ...args)
}

export async function answerRequest(event: PageMessage, { channel, args }: FromPage): Promise<unknown> {
  const handler = handlers.get(channel)
  if (!handler) throw new Error(`Nobody answers on "${channel}".`)
  return handler(event, ...args)
}
