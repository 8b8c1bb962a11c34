import { join } from 'node:path'
import {
  EXPORT_KINDS,
  type ExportKind,
  exportFileName,
  PERIODS,
  type Period,
} from '#contracts/features/analytics.ts'
import type { Analytics } from '#core/analytics/analytics.ts'
import type { BrowserWindow, Dialog } from '#desktop/index.ts'
import { saveFile } from './save-file.ts'

interface ExportServices {
  analytics: Pick<Analytics, 'read'>
  dialog: Pick<Dialog, 'showSaveDialog'>
  downloadsFolder: string
}

/** Saves the CSV file where the streamer wants it. Answers its path, or null when they thought better of it. */
export function createStatsSaver({ analytics, dialog, downloadsFolder }: ExportServices) {
  return async (owner: BrowserWindow, kind: ExportKind, days: Period): Promise<string | null> => {
    if (!EXPORT_KINDS.includes(kind) || !PERIODS.includes(days)) throw new Error('There is no such export.')
    const csv = await analytics.read('csv', days, kind)
    const { canceled, filePath } = await dialog.showSaveDialog(owner, {
      title: 'Export Stats',
      defaultPath: join(downloadsFolder, exportFileName(kind, days)),
      filters: [{ name: 'Spreadsheet (CSV)', extensions: ['csv'] }],
    })
    if (canceled || !filePath) return null
    await saveFile(filePath, csv)
    return filePath
  }
}
