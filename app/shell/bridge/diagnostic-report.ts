import { basename, join } from 'node:path'
import type { ReportAnswer } from '#contracts/features/diagnostics.ts'
import { atomicWrite } from '#core/files/atomic-write.ts'
import { fileExists } from '#core/files/file-exists.ts'
import type { BrowserWindow, Dialog } from '#desktop/index.ts'

const TITLE = 'Save TikTok Diagnostic Report'

export interface ReportServices {
  reportText(request: unknown): Promise<string>
  dialog: Dialog
  downloadsFolder: string
}

/** Saves the report where the streamer wants it, one at a time for all windows. */
export function createReportSaver({ reportText, dialog, downloadsFolder }: ReportServices) {
  let isSaving = false

  async function choosePath(owner: BrowserWindow, defaultPath: string): Promise<string | undefined> {
    const { canceled, filePath } = await dialog.showSaveDialog(owner, {
      title: TITLE,
      buttonLabel: 'Save Report',
      defaultPath,
      filters: [{ name: 'Text report', extensions: ['txt'] }],
    })
    if (canceled || !filePath) return undefined
    if (/\.txt$/i.test(filePath)) return filePath

    // The dialog asked about replacing the name that was chosen, not the one that we make of it.
    const completed = `${filePath}.txt`
    if (!fileExists(completed)) return completed
    const { response } = await dialog.showMessageBox(owner, {
      title: TITLE,
      message: `${basename(completed)} is already there.`,
      detail: 'Saving replaces it.',
      buttons: ['Replace', 'Choose another name'],
      defaultId: 1,
      cancelId: 1,
    })
    return response === 0 ? completed : choosePath(owner, completed)
  }

  return async function saveTikTokDiagnosticReport(
    owner: BrowserWindow,
    request: unknown,
  ): Promise<ReportAnswer> {
    if (isSaving) return { status: 'busy' }
    isSaving = true
    try {
      const text = await reportText(request)
      const today = new Date().toISOString().slice(0, 10)
      const path = await choosePath(owner, join(downloadsFolder, `zintra-tiktok-diagnostic-${today}.txt`))
      if (!path) return { status: 'canceled' }
      atomicWrite(path, text)
      return { status: 'ok', filename: basename(path) }
    } catch (error) {
      console.warn(`[diagnostics] The report could not be saved: ${(error as Error).message}`)
      return { status: 'error' }
    } finally {
      isSaving = false
    }
  }
}
