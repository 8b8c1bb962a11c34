import { applyTokens } from '#contracts/event-tokens.ts'
import type { CreatorLayer, CreatorOverlay, CreatorTrigger } from '#contracts/features/creator.ts'
import { textOf } from '#contracts/readers.ts'
import { normalizeTrigger, type TriggerRule } from '#contracts/trigger-rules.ts'

/** When a stored design plays. */
export interface Design {
  id: string
  /** Null for a trigger that nothing can fire. */
  rule: TriggerRule | null
  /** Others greet a streak of gifts at its first. */
  waitsForStreak: boolean
}

/** A Screen takes commands without a prefix too, which the engines refuse. */
function readRule(trigger: CreatorTrigger): TriggerRule | null {
  if (trigger.event !== 'chat_command') return normalizeTrigger(trigger).trigger
  const { trigger: rule } = normalizeTrigger({ ...trigger, event: 'join' })
  return rule && { ...rule, event: 'chat_command', command: trigger.command }
}

/** Only the end of a streak knows these. */
function tellsCount(layer: CreatorLayer): boolean {
  if (layer?.type !== 'text' || layer.visible === false) return false
  const written = textOf(layer.text?.content)
  return applyTokens(written, { '{repeatCount}': '', '{coins}': '' }) !== written
}

export function readDesign({ id, trigger, layers }: CreatorOverlay): Design {
  return { id, rule: readRule(trigger), waitsForStreak: layers.some(tellsCount) }
}
