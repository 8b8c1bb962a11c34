import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import type { Figure } from '../bench.ts'
import { openLongShow } from './shared/eight-hours.ts'

const VIEWERS = 2000
const STEP_MS = 20_000

function liveHeap(): number {
  setFlagsFromString('--expose-gc')
  runInNewContext('gc')()
  return process.memoryUsage().heapUsed
}

export default async function measure(): Promise<Figure[]> {
  // Code that ran only at the start would be dropped meanwhile, and make room for a leak.
  setFlagsFromString('--no-flush-bytecode')
  const show = await openLongShow(VIEWERS)
  await show.playHours(1, STEP_MS)
  const first = liveHeap()
  await show.playHours(7, STEP_MS)
  const last = liveHeap()
  await show.close()
  const unit = `× the core's heap of the first hour (${Math.round(first / 1e6)} MB) after eight, with ${VIEWERS} viewers`
  return [{ value: last / first, unit, atMost: 1.1 }]
}
