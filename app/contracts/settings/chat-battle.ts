import type { CommandAccess } from './command-access.ts'

export interface ChatBattleSettings {
  commands: { start: CommandAccess; stop: CommandAccess }
}

export const chatBattleDefaults: ChatBattleSettings = {
  commands: { start: { allowedRoles: ['all_users'] }, stop: { allowedRoles: ['mods'] } },
}
