import { existsSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Answer, Question } from '../../../contracts/message-box.ts'
import type { Dialog, MessageBoxOptions } from '../desktop-shell.ts'
import { hasScreen } from './browser.ts'
import { BrowserWindow } from './browser-window.ts'

const PAGE = join(import.meta.dirname, '../../../../dist/shell/message-box.html')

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
    return (await win.webContents.executeJavaScript('answer')) as Answer | null
  } catch {
    return null
  } finally {
    win.destroy()
  }
}

export const dialog: Dialog = {
  async showMessageBox(...args: [MessageBoxOptions] | [Owner, MessageBoxOptions]) {
    const [owner, options] = args.length === 1 ? [undefined, ...args] : args
    const { title = '', message, detail, buttons = ['OK'], defaultId = 0, cancelId = 0 } = options
    const answer = await ask(owner, title, { message, detail, buttons, defaultButton: defaultId })
    return { response: answer?.button ?? cancelId }
  },

  async showSaveDialog(owner, options) {
    const { title = 'Save', buttonLabel = 'Save', defaultPath = '' } = options
    const answer = await ask(owner, title, {
      message: 'Save this file as',
      path: defaultPath,
      buttons: [buttonLabel, 'Cancel'],
      defaultButton: 0,
    })
    if (answer?.button !== 0 || !answer.path) return { canceled: true, filePath: '' }
    if (!existsSync(answer.path)) return { canceled: false, filePath: answer.path }

    const { response } = await dialog.showMessageBox(owner, {
      title,
      message: `${basename(answer.path)} is already there.`,
      detail: 'Saving replaces it.',
      buttons: ['Replace', 'Choose another name'],
      defaultId: 1,
      cancelId: 1,
    })
    if (response === 0) return { canceled: false, filePath: answer.path }
    return dialog.showSaveDialog(owner, { ...options, defaultPath: answer.path })
  },
}
