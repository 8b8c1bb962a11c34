import { type SpawnOptions, spawn } from 'node:child_process'

/**
 * The program behind `process-starter.ts`: starts what it is told to, and tells how that went. It ends with the core,
 * whose channel is all that keeps it alive. An error may end it too: the core takes the press for failed, and the next
 * one gets a new helper.
 */

export type Order = [command: string, args: string[], options: SpawnOptions]
export type News = [event: 'complaint' | 'error'] | [event: 'close', code: number | null]

const tell = (...news: News) => process.send!(news)

process.on('message', (order: Order) => {
  const child = spawn(...order)
  child.stderr?.on('data', () => tell('complaint'))
  child.on('error', () => tell('error'))
  child.once('close', code => tell('close', code))
})
