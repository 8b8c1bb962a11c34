import {
  type InteractionFired,
  keyLabel,
  showcaseInteractions,
  triggerLabel,
} from '#contracts/features/interactions.ts'
import type { StreamInteractionsSettings } from '#contracts/settings/stream-interactions.ts'

export interface CardGift {
  id: string
  name: string
  imageUrl?: string
}

/** An interaction that has just fired is one as it comes; the others are made from the settings. */
export interface Card extends Pick<InteractionFired, 'id' | 'name' | 'timestamp' | 'trigger'> {
  source: InteractionFired['source'] | 'configured'
  action: { keyLabel: string }
  gift: CardGift | null
}

export function configuredCards(section: StreamInteractionsSettings): Card[] {
  return showcaseInteractions(section).map(({ id, name, trigger, action }) => {
    const { specificGift = '', specificGiftId = '' } = trigger
    const gift = { id: specificGiftId || specificGift, name: specificGift || specificGiftId }
    return {
      id,
      name,
      source: 'configured',
      timestamp: Date.now(),
      trigger: { event: trigger.event, label: triggerLabel(trigger) },
      action: { keyLabel: keyLabel(action.key) },
      gift: trigger.event === 'gift_specific' ? gift : null,
    }
  })
}

export function demoCard(gift: CardGift = { id: '', name: 'Donut' }): Card {
  return {
    id: 'demo',
    name: 'Jump',
    source: 'configured',
    timestamp: 0,
    trigger: { event: 'gift_specific', label: `Gift: ${gift.name}` },
    action: { keyLabel: 'Space' },
    gift,
  }
}

/** A gift speaks through its picture; an amount of coins doesn't. */
export function chipText({ trigger, source }: Card): string {
  const isShown = trigger.event === 'gift' || trigger.event === 'gift_specific'
  const parts = [!isShown && trigger.label, source === 'test' && 'Test']
  return parts.filter(Boolean).join(' · ')
}
