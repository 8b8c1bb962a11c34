import type { ViewerRole } from '../viewer-roles.ts'

/** Who may use a chat command. The streamer always may. */
export interface CommandAccess {
  allowedRoles: ViewerRole[]
}
