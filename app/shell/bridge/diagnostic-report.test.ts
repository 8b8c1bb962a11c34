import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { BrowserWindow, Dialog } from '#desktop/index.ts'
import { createReportSaver } from './diagnostic-report.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zintra-report-'))
  writeFileSync(join(folder, 'notes.txt'), 'mine')
  return () => rmSync(folder, { recursive: true })
})

const files = () =>
  Object.fromEntries(readdirSync(folder).map(name => [name, readFileSync(join(folder, name), 'utf8')]))

/** The streamer types these names, one a dialog, and then cancels. */
function saverFor(names: string[], button = 'Choose another name') {
  const dialog = {
    async showSaveDialog() {
      const name = names.shift()
      return { canceled: !name, filePath: name ? join(folder, name) : '' }
    },
    showMessageBox: async (_owner: unknown, { buttons }: { buttons: string[] }) => ({
      response: buttons.indexOf(button),
    }),
  } as unknown as Dialog
  const save = createReportSaver({ reportText: async () => 'report', dialog, downloadsFolder: folder })
  return () => save({} as BrowserWindow, {})
}

test.each([
  [['a'], undefined, 'a.txt'],
  [['a.TXT'], undefined, 'a.TXT'],
  [['notes', 'b'], undefined, 'b.txt'],
  [['notes'], 'Replace', 'notes.txt'],
])('typing %j and answering %s writes %s alone', async (names, button, filename) => {
  expect(await saverFor(names, button)()).toEqual({ status: 'ok', filename })
  expect(files()).toEqual({ 'notes.txt': 'mine', [filename]: 'report' })
})

test('one save runs at a time, and neither a failure nor a cancel leaves anything behind', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  mkdirSync(join(folder, 'folder.txt'))
  const save = saverFor(['folder.txt', 'notes'])
  expect(await Promise.all([save(), save()])).toEqual([{ status: 'error' }, { status: 'busy' }])
  expect(await save()).toEqual({ status: 'canceled' })
  rmSync(join(folder, 'folder.txt'), { recursive: true })
  expect(files()).toEqual({ 'notes.txt': 'mine' })
})
