import { existsSync, statSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { Answer, Question } from '#contracts/message-box.ts'
import type { Dialog, MessageBoxOptions } from '../desktop-shell.ts'
import { hasScreen } from './browser/screen.ts'
import { BrowserWindow } from './browser-window.ts'
import { findNameFault, readPath, withEnding } from './save-path.ts'

const PAGE = join(import.meta.dirname, '../../../dist/shell/message-box.html')

type Owner = Parameters<Dialog['showSaveDialog']>[0]

/** Null when the window was closed without a choice. */
async function ask(owner: Owner | undefined, title: string, question: Question): Promise<Answer | null> {
  const win = new BrowserWindow({
    title,
    parent: owner,
    modal: true,
    resizable: false,
    width: 460,
    height: 260,
    show: false,
  })
  try {
    await win.loadFile(PAGE, { query: { question: JSON.stringify(question) } })
    // One that stands alone holds up the application's end, and nobody could answer it.
    if (!owner && !hasScreen()) return null
    win.show()
    return (await win.webContents.executeJavaScript('ask()')) as Answer | null
  } catch {
    return null
  } finally {
    win.destroy()
  }
}

const isFolder = (path: string) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false

export const dialog: Dialog = {
  async showMessageBox(...args: [MessageBoxOptions] | [Owner, MessageBoxOptions]) {
    const [owner, options] = args.length === 1 ? [undefined, ...args] : args
    const { title = '', message, detail, buttons = ['OK'], defaultId = 0, cancelId = 0 } = options
    const answer = await ask(owner, title, { message, detail, buttons, defaultButton: defaultId })
    return { response: answer?.button ?? cancelId }
  },

  async showSaveDialog(owner, options) {
    const { title = 'Save', buttonLabel = 'Save', defaultPath = '', filters = [] } = options
    const endings = filters.flatMap(({ extensions }) => extensions).filter(ending => ending !== '*')
    let path = defaultPath
    let detail: string | undefined
    for (;;) {
      const question = { message: 'Save this file as', detail, path, buttons: [buttonLabel, 'Cancel'] }
      const answer = await ask(owner, title, { ...question, defaultButton: 0 })
      if (answer?.button !== 0 || !answer.path?.trim()) return { canceled: true, filePath: '' }
      path = readPath(answer.path, defaultPath)
      // A folder takes our name.
      path = isFolder(path) ? join(path, basename(defaultPath)) : withEnding(path, defaultPath, endings)
      detail = isFolder(dirname(path)) ? findNameFault(path) : `There is no folder ${dirname(path)}.`
      if (!detail && (!existsSync(path) || (await mayReplace(owner, title, path))))
        return { canceled: false, filePath: path }
    }
  },
}

async function mayReplace(owner: Owner, title: string, path: string): Promise<boolean> {
  const { response } = await dialog.showMessageBox(owner, {
    title,
    message: `${basename(path)} is already there.`,
    detail: 'Saving replaces it.',
    buttons: ['Replace', 'Choose another name'],
    defaultId: 1,
    cancelId: 1,
  })
  return response === 0
}
