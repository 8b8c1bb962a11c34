import type { CreatorTrigger } from '#contracts/features/creator.ts'
import { triggerWarning } from './trigger.ts'

export function TriggerWarning({ trigger }: { trigger: CreatorTrigger }) {
  const text = triggerWarning(trigger)
  return text ? (
    <p class="notice trigger-warning" role="status">
      {text}
    </p>
  ) : null
}
