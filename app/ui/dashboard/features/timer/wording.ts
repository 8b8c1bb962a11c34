import type { TimerSimulationEffect } from '#contracts/features/timer.ts'
import type { SimulateResult } from '../../frame/simulate/catalog.ts'

export const signedSeconds = (seconds: number) => `${seconds > 0 ? '+' : ''}${seconds} s`

function duration(seconds: number): string {
  const tenths = Math.round(Math.abs(seconds) * 10) / 10
  if (tenths < 60) return `${tenths} s`
  const whole = Math.round(tenths)
  const minutes = `${Math.floor(whole / 60)} min`
  return whole % 60 === 0 ? minutes : `${minutes} ${whole % 60} s`
}

/** As in "it adds…" and in "it would add…". */
function changeOf(seconds: number, random?: TimerSimulationEffect['random']) {
  if (random) {
    const amount = `the time by a surprise amount, from ${signedSeconds(random.min)} to ${signedSeconds(random.max)}`
    return { does: `changes ${amount}`, would: `would change ${amount}` }
  }
  const amount = duration(seconds)
  if (seconds > 0) return { does: `adds ${amount}`, would: `would add ${amount}` }
  return { does: `takes away ${amount}`, would: `would take away ${amount}` }
}

const NEXT_STEP = {
  paused: 'Press Start to keep going.',
  expired: 'Press Restart first.',
  idle: 'Press Start first.',
}

export function describeSimulation(label: string, effect: TimerSimulationEffect): SimulateResult {
  const { reason, seconds, random, skippedTriggers: skipped = 0 } = effect
  if (reason === 'disabled') {
    const text = 'The timer is turned off. Use the switch at the top of this card to turn it on.'
    return { tone: 'is-bad', text }
  }
  const actions = `${skipped} special ${skipped === 1 ? 'action' : 'actions'}`
  const note = skipped > 0 ? ` ${actions} for certain people or chat words can't be tested here.` : ''
  if (reason === 'none') return { text: `${label} does not change the timer yet.${note}` }
  const { does, would } = changeOf(seconds, random)
  if (reason === 'applied') return { tone: 'is-good', text: `${label} ${does}.${note}` }
  return {
    tone: 'is-warn',
    text: `${label} ${would}. The timer is not running, so nothing changed. ${NEXT_STEP[reason]}${note}`,
  }
}

export function describeSent(label: string, changedSeconds: number, undoSeconds: number): SimulateResult {
  const change = changedSeconds === 0 ? 'does not change the timer' : changeOf(changedSeconds).does
  return {
    tone: changedSeconds === 0 ? undefined : 'is-good',
    text: `${label} was sent for real and ${change}. Everything goes back in ${undoSeconds} seconds.`,
  }
}
