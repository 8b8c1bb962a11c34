import type { SoundAlertTrigger } from '#contracts/settings/sound-alert-trigger.ts'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import { LEGACY_FOLLOW_COOLDOWN_SEC } from './playing/legacy-sounds.ts'

export function newRule(id: string, trigger: SoundAlertTrigger, soundId: string | null): SoundAlertRule {
  // Or a viewer could sound it again and again by unfollowing.
  const viewerCooldownSec = trigger.kind === 'follow' ? LEGACY_FOLLOW_COOLDOWN_SEC : 0
  return {
    id,
    enabled: true,
    origin: null,
    trigger,
    sound: { soundId, volume: 100 },
    limits: { viewerCooldownSec, globalCooldownSec: 0, comboMode: 'end', maxPlaysPerCombo: 0 },
  }
}

export function newRuleId(rules: readonly SoundAlertRule[]): string {
  const id = `sa_${Math.random().toString(36).slice(2, 10)}`
  return rules.some(rule => rule.id === id) ? newRuleId(rules) : id
}
