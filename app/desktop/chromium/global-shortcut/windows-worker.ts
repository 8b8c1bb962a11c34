import { parentPort, receiveMessageOnPort, workerData } from 'node:worker_threads'
import koffi from 'koffi'
import { codeOf, type KeyReport, type KeyRequest, reply } from './protocol.ts'

/** Windows tells of a hotkey in the message queue of the thread that registered it. This is that thread. */

const WM_HOTKEY = 0x0312
/** Without MOD_NOREPEAT: a held key is told from taps by its repeats. */
const MOD = { alt: 1, ctrl: 2, shift: 4 }
const VIRTUAL_KEYS = { character: (key: string) => key.charCodeAt(0), f1: 0x70, num0: 0x60 }

koffi.struct('MSG', {
  hwnd: 'void *',
  message: 'uint32',
  wParam: 'uintptr',
  lParam: 'intptr',
  time: 'uint32',
  x: 'int32',
  y: 'int32',
  lPrivate: 'uint32',
})
const user32 = koffi.load('user32.dll')
const registerHotKey = user32.func('int __stdcall RegisterHotKey(void *, int, uint32, uint32)')
const unregisterHotKey = user32.func('int __stdcall UnregisterHotKey(void *, int)')
const getMessage = user32.func('int __stdcall GetMessageW(_Out_ MSG *, void *, uint32, uint32)')
const peekMessage = user32.func('int __stdcall PeekMessageW(_Out_ MSG *, void *, uint32, uint32, uint32)')
const getThreadId = koffi.load('kernel32.dll').func('uint32 __stdcall GetCurrentThreadId()')

const port = parentPort!

function carryOut({ id, combination }: KeyRequest): boolean {
  if (!combination) return unregisterHotKey(null, id) !== 0
  const { ctrl, alt, shift, key } = combination
  const modifiers = (ctrl ? MOD.ctrl : 0) | (alt ? MOD.alt : 0) | (shift ? MOD.shift : 0)
  return registerHotKey(null, id, modifiers, codeOf(key, VIRTUAL_KEYS)) !== 0
}

function answerRequests(): void {
  for (let next = receiveMessageOnPort(port); next; next = receiveMessageOnPort(port)) {
    reply(next.message, carryOut(next.message))
  }
}

function runMessageLoop(): void {
  const received = { message: 0, wParam: 0, time: 0 }
  answerRequests()
  while (getMessage(received, null, 0, 0) > 0) {
    const { message, wParam, time } = received
    if (message === WM_HOTKEY) port.postMessage({ id: Number(wParam), time } satisfies KeyReport)
    else answerRequests()
  }
}

// A thread has no queue that others could post to until it has looked into it.
peekMessage({}, null, 0, 0, 0)
const isWanted = Atomics.compareExchange(workerData as Int32Array, 0, 0, getThreadId()) === 0
if (isWanted) runMessageLoop()
