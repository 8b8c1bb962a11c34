import { expect, test, vi } from 'vitest'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { commands, editor, form, saveCurrentCommand } from './editor.ts'

const { ask } = vi.hoisted(() => ({ ask: vi.fn() }))
vi.mock('../../../shared/local-server.ts', () => ({ ask, reasonOf: String }))
vi.mock('../../../shared/controls/toast.ts', () => ({ toast() {} }))

test('nothing is saved before the list is known, and neither a slow save nor a slow load undoes anything', async () => {
  form.edit({ trigger: '!hello', message: 'Hi' })
  await saveCurrentCommand()
  expect(ask).not.toHaveBeenCalled()

  editor.applySettings!(defaultSettings, {})
  const expectedRevision = await editor.prepareForSettingsReload!()
  const saving = saveCurrentCommand()
  form.edit({ message: 'Hi there' })
  await saving
  editor.applySettings!(defaultSettings, { expectedRevision })
  expect(commands.value).toMatchObject([{ message: 'Hi' }])
  expect(form.value.message).toBe('Hi there')
})
