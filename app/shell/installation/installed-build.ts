import { statSync } from 'node:fs'
import { dirname, join, win32 } from 'node:path'
import { app } from '#desktop/index.ts'

/** The shell's own program under our name and icon, with which we try a source tree on Windows. */
const BRANDED_PROGRAM = 'vuzovovaz.exe'

export interface RunningBuild {
  /** What the shell says, which goes by the name of its program. */
  isPackaged: boolean
  platform: NodeJS.Platform
  program: string
  appFolder: string
}

/** Whether this is an application that somebody installed, and not a run from source. */
export function isInstalledBuild({ isPackaged, platform, program, appFolder }: RunningBuild): boolean {
  const isSourceTree =
    platform === 'win32' &&
    win32.basename(program).toLowerCase() === BRANDED_PROGRAM &&
    !/\.asar(?:[\\/]|$)/.test(appFolder) &&
    statSync(join(appFolder, 'shell', 'main.ts'), { throwIfNoEntry: false })?.isFile() === true
  return isPackaged && !isSourceTree
}

export const IS_PACKAGED = isInstalledBuild({
  isPackaged: app.isPackaged,
  platform: process.platform,
  program: process.execPath,
  appFolder: dirname(dirname(import.meta.dirname)),
})
