import { expect, test } from 'vitest'
import type { CreatorTrigger } from '#contracts/features/creator.ts'
import { createDraft } from './draft.ts'

test('an edit that is made while a save is under way is still unsaved after it', async () => {
  const draft = createDraft(undefined)
  const { promise, resolve } = Promise.withResolvers<void>()
  const saving = draft.save('Mine', () => promise)
  draft.duration.value = 9
  resolve()
  await saving
  expect(draft.isEdited.value).toBe(true)
})

test.each<[CreatorTrigger, string]>([
  [{ event: 'chat_command', command: ' ' }, 'Type the command'],
  [{ who: 'specific', specificUser: '@' }, 'Type the username'],
])('a design that %j keeps from ever playing is not called saved', async (trigger, complaint) => {
  const draft = createDraft(undefined)
  draft.trigger.value = { ...draft.trigger.value, ...trigger }
  await expect(draft.save('Mine', async () => {})).rejects.toThrow(complaint)
  expect(draft.isStored.value).toBe(false)
})
