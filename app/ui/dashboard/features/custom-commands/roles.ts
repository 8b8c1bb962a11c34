import { CUSTOM_COMMAND_ALLOWED_ROLES, type CustomCommandRole } from '#contracts/settings/custom-commands.ts'

export const ROLE_LABELS: Record<CustomCommandRole, string> = {
  all_users: 'All users',
  followers: 'Followers',
  mods: 'Mods',
  subscribers: 'Super Fans / Subscribers',
  team_member: 'Team members (Fan Club)',
}

export function withRole(roles: CustomCommandRole[], changed: CustomCommandRole, isOn: boolean) {
  return CUSTOM_COMMAND_ALLOWED_ROLES.filter(role => (role === changed ? isOn : roles.includes(role)))
}

export function roleSummary(roles: CustomCommandRole[]): string {
  if (roles.includes('all_users')) return ROLE_LABELS.all_users
  return CUSTOM_COMMAND_ALLOWED_ROLES.filter(role => roles.includes(role))
    .map(role => ROLE_LABELS[role])
    .join(', ')
}
