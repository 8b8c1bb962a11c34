import { homedir } from 'node:os'
import { join } from 'node:path'

const PER_USER: Partial<Record<NodeJS.Platform, string>> = {
  win32: process.env.APPDATA,
  darwin: join(homedir(), 'Library', 'Application Support'),
}

/** Where this user's data lies, as Electron would have it. */
export const USER_DATA =
  process.env.ZINTRA_USER_DATA_ROOT ||
  join(PER_USER[process.platform] ?? process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config'), 'Zintra')
