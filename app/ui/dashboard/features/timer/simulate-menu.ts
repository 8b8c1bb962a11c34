import { ask } from '../../../shared/local-server.ts'
import type { CardMenu } from '../../frame/cards/card.ts'
import { describeSent, describeSimulation } from './wording.ts'

const MAX_OWN_GIFTS = 12

export const simulateMenu: CardMenu = {
  tooltip: 'Pick an event and see what it does to the timer',
  title: 'What do you want to try on the timer?',
  hint: 'Pick one. If the timer is running, it is sent for real and goes back in 5 seconds. If it is stopped, you only see what would happen.',

  extras: ({ settings }) =>
    settings.timerOverlay.giftRules
      .flatMap(box => box.gifts)
      .slice(0, MAX_OWN_GIFTS)
      .map(({ id, name }) => ({
        type: 'gift',
        icon: '🎀',
        label: name.slice(0, 40),
        hint: 'A gift with its own time',
        coins: 1,
        giftId: id,
      })),

  async beforeSend({ type, label, coins = 0, giftId = '' }) {
    if ((await ask('GET /timer-status')).running) return undefined
    const { effect } = await ask('POST /timer/simulate', {
      type: type === 'likes' ? 'like' : type,
      coins,
      giftId,
    })
    return describeSimulation(label, effect)
  },

  afterSend: ({ label }, { timer }, seconds) => describeSent(label, timer.changedSeconds, seconds),
}
