import { readBattleRules } from '#contracts/settings/battle.ts'
import { chatBattleDefaults } from '#contracts/settings/chat-battle.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { isRoleAllowed, isStreamer } from '#contracts/viewer-roles.ts'
import type { ViewerRecord } from '#core/engagement/viewers.ts'

/** A start takes both the command's roles and "Who Can Start", whose "streamer" is no role and so admits no viewer. */
export function canTriggerBattle(
  settings: Settings,
  viewer: ViewerRecord,
  command: 'start' | 'stop',
): boolean {
  if (isStreamer(viewer, settings.tiktokUsername)) return true
  const roles =
    settings.chatBattle?.commands?.[command]?.allowedRoles ??
    chatBattleDefaults.commands[command].allowedRoles
  if (!isRoleAllowed(viewer, roles)) return false
  return command === 'stop' || isRoleAllowed(viewer, readBattleRules(settings.battle).triggerPermission)
}
