import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * Where everything lies on disk. Fixed when this module loads: in an installed build the shell publishes the
 * per-user data root before it loads anything else, so the installation folder is never written.
 */
export const APP_DIR = dirname(dirname(fileURLToPath(import.meta.url)))
/** The built pages: `overlay` for broadcasting software, `shell` for our own windows. */
export const DIST_DIR = join(dirname(APP_DIR), 'dist')
export const OVERLAY_DIR = join(DIST_DIR, 'overlay')
export const SHELL_PAGES_DIR = join(DIST_DIR, 'shell')

/** Ships with the application and is only ever read. */
export const BUNDLE_CONFIG_DIR = join(APP_DIR, 'config')

/** Unset in a run from source. */
export const DATA_ROOT = process.env.ZINTRA_USER_DATA_ROOT?.trim()

export const CONFIG_DIR = DATA_ROOT ? join(DATA_ROOT, 'config') : BUNDLE_CONFIG_DIR
/** Databases and everything else that an engine keeps. */
export const DATA_DIR = DATA_ROOT ? join(DATA_ROOT, 'data') : join(APP_DIR, 'data')
/** The user's own folder, the same for all copies of the application. The shell names it when it runs from source. */
export const USER_DIR = DATA_ROOT || process.env.ZINTRA_USER_DIR || DATA_DIR
