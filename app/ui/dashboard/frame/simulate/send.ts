import type { AnswerOf } from '#contracts/api.ts'
import { ask } from '../../../shared/local-server.ts'
import type { SimulatedEvent, SimulateItem, SimulateResult } from './catalog.ts'

export interface SendHooks {
  /** A result ends the matter: nothing is sent. */
  beforeSend?(event: SimulatedEvent): Promise<SimulateResult | undefined>
  /** Words the success in the caller's own terms. `seconds` is how long the event lasts. */
  afterSend?(
    event: SimulatedEvent,
    answer: AnswerOf<'POST /simulate/:type'>,
    seconds: number,
  ): SimulateResult | undefined
}

export const DID_NOT_WORK: SimulateResult = { tone: 'is-bad', text: 'That did not work. Try again.' }

async function sendEvent(event: SimulatedEvent, { afterSend }: SendHooks): Promise<SimulateResult> {
  const { type, label, coins = 0, giftId = '', giftName = '', count = 1, repeatCount = 1 } = event
  const answer = await ask('POST /simulate/:type', { type }, { coins, giftId, giftName, count, repeatCount })
  const seconds = Math.round(answer.retractMs / 1000)
  return (
    afterSend?.(event, answer, seconds) ?? {
      tone: 'is-good',
      text: `${label} was sent for real. Your overlays react like they do to a real one. The numbers go back within ${seconds} seconds. A sound that plays cannot be taken back.`,
    }
  )
}

export async function send(item: SimulateItem, hooks: SendHooks): Promise<SimulateResult> {
  try {
    if ('run' in item) return await item.run()
    return (await hooks.beforeSend?.(item)) ?? (await sendEvent(item, hooks))
  } catch (error) {
    console.warn(`"${item.label}" could not be tried:`, error)
    return DID_NOT_WORK
  }
}
