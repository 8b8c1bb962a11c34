import { type ChildProcess, spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type { News, Order } from './press-helper.ts'

const HELPER = join(import.meta.dirname, 'press-helper.ts')

/** What a press has to know of its process. A `ChildProcess` will do. */
export interface ScriptProcess {
  stderr: { on(event: 'data', listener: () => void): unknown } | null
  on(event: 'error', listener: () => void): unknown
  once(event: 'close', listener: (code: number | null) => void): unknown
  kill(): unknown
}

/** It never keeps us running. */
function launchHelper(): ChildProcess {
  const helper = spawn(process.execPath, [HELPER], {
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    windowsHide: true,
    // Inside the desktop shell the program of this process is the shell's.
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
  })
  helper.on('error', () => {})
  helper.unref()
  helper.channel?.unref()
  return helper
}

/**
 * Starts one process after the other. That holds up whoever does it, the longer the more memory they have: for us it
 * would be several frames of every overlay. So a small helper does it, which comes with the first process and stays.
 */
export function createProcessStarter() {
  let latest: ChildProcess | undefined

  return (...order: Order): ScriptProcess => {
    const helper = latest?.connected && !latest.killed ? latest : launchHelper()
    latest = helper
    const script = Object.assign(new EventEmitter<{ error: []; close: [code: number | null] }>(), {
      stderr: new EventEmitter<{ data: [] }>(),
      // The helper itself may be what hangs. Windows ends with it whatever it has started.
      kill: () => helper.kill('SIGKILL'),
    })
    function hear([event, code = null]: News): void {
      if (event === 'complaint') script.stderr.emit('data')
      else if (event === 'error') script.emit('error')
      else end(code)
    }
    function end(code: number | null): void {
      helper.off('message', hear).off('exit', lose).off('error', lose)
      script.emit('close', code)
    }
    const lose = () => end(null)
    // Not "close", which also waits for the channel to run dry.
    helper.on('message', hear).once('exit', lose).once('error', lose)
    // One that has just ended can't be told. Its end is news enough.
    helper.send(order, () => {})
    return script
  }
}
