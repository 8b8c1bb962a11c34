import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { enableCompileCache } from 'node:module'
import { dirname, join } from 'node:path'
import { app } from '#desktop/index.ts'
import { IS_PACKAGED } from './installation/installed-build.ts'
import { installLogGuards } from './installation/log-guards.ts'
import { failStart } from './start-failure.ts'

installLogGuards()
app.setName('Zintra')
if (process.platform === 'win32') {
  app.setAppUserModelId(IS_PACKAGED ? 'com.zintra.desktop' : 'com.zintra.desktop.dev')
}
// An installation's own folder is never written. Whatever resolves a path does so once, when it loads.
if (IS_PACKAGED) process.env.ZINTRA_USER_DATA_ROOT = app.getPath('userData')
process.env.ZINTRA_USER_DIR = app.getPath('userData')
// A run from source has one from `npm start`.
if (IS_PACKAGED) enableCompileCache(join(app.getPath('userData'), 'compiled'))

try {
  // A second start opens no file and no connection: the first one hears of it and comes to the front.
  const runsFrom = join(app.getPath('userData'), 'runs-from.txt')
  if (app.requestSingleInstanceLock()) {
    writeFileSync(runsFrom, dirname(dirname(import.meta.dirname)))
    // An older version that opens next leaves it as it is, and would be taken for this one.
    process.once('exit', () => rmSync(runsFrom, { force: true }))
    const { runApplication } = await import('./application.ts')
    // Not awaited: Electron gets ready only after this module has run to its end.
    runApplication().catch(failStart)
  } else {
    // An older version doesn't say.
    const from = existsSync(runsFrom) ? `, from ${readFileSync(runsFrom, 'utf8')}` : ''
    console.log(`Zintra is already open${from}. To use another copy, close that one first.`)
    app.quit()
  }
} catch (error) {
  void failStart(error as Error)
}
