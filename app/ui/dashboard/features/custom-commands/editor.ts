import { signal } from '@preact/signals'
import * as chatMessage from '#contracts/settings/custom-command-message.ts'
import {
  CUSTOM_COMMAND_DEFAULT_COOLDOWN_SECONDS,
  type CustomCommand,
  normalizeCustomCommands,
} from '#contracts/settings/custom-commands.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { createForm, openOver } from '../../../shared/unsaved-draft.ts'
import { leadToForm } from '../../frame/lead-to-form.ts'
import type { SettingsHooks } from '../../frame/module.ts'

let lastId = 0

function blankCommand(): CustomCommand {
  lastId += 1
  return {
    id: `custom-${Date.now()}-${lastId}`,
    name: '',
    trigger: '',
    message: '',
    allowedRoles: ['all_users'],
    cooldownSeconds: CUSTOM_COMMAND_DEFAULT_COOLDOWN_SECONDS,
    enabled: true,
  }
}

/** As they are stored. Null until they are loaded: a list saved before that would replace them. */
export const commands = signal<CustomCommand[] | null>(null)
export const form = createForm(blankCommand())
export const formError = signal('')
export const isSaving = signal(false)

/** Grows as a save begins and as it ends, so that settings that were read meanwhile are known to be old. */
let revision = 0

const stored = (id: string) => commands.value?.find(command => command.id === id)

export const isFormStored = () => stored(form.value.id) !== undefined

export const nameInForm = () => form.value.name.trim() || form.value.trigger.trim() || 'New command'

function fillForm(command = blankCommand()): void {
  form.fill(command)
  formError.value = ''
}

/** Without a command, a new one. */
export function openCommand(command?: CustomCommand): void {
  openOver(form, nameInForm, () => fillForm(command))
  leadToForm('.custom-commands .columns input')
}

function showStoredOrFirst(): void {
  fillForm(stored(form.value.id) ?? commands.value?.[0])
}

async function saveCommands(customCommands: CustomCommand[], notice: string, failure: string): Promise<void> {
  if (isSaving.value) return
  const sentForm = form.value
  formError.value = ''
  isSaving.value = true
  revision += 1
  try {
    await ask('POST /settings', { customCommands })
    commands.value = normalizeCustomCommands(customCommands, { allowLegacyMessages: true })
    toast(notice, 'success')
    // What the streamer has typed since stays.
    if (form.value === sentForm) showStoredOrFirst()
  } catch (error) {
    formError.value = reasonOf(error, failure)
  }
  isSaving.value = false
  revision += 1
}

/** Trigger, roles and duplicates are the server's to refuse. */
export async function saveCurrentCommand(): Promise<void> {
  if (!commands.value) return
  const command = form.value
  if (!chatMessage.valid(chatMessage.normalize(command.message))) {
    formError.value = 'Enter a message of 1–125 characters.'
    return
  }
  const list = isFormStored()
    ? commands.value.map(other => (other.id === command.id ? command : other))
    : [...commands.value, command]
  await saveCommands(list, 'Custom command saved', 'Save failed')
}

export async function deleteCurrentCommand(): Promise<void> {
  const rest = commands.value?.filter(command => command.id !== form.value.id)
  if (rest) await saveCommands(rest, 'Custom command deleted', 'Delete failed')
}

export const editor: SettingsHooks = {
  prepareForSettingsReload: async () => revision,

  applySettings(settings, { expectedRevision = revision }) {
    if (isSaving.value || expectedRevision !== revision) return
    commands.value = settings.customCommands
    if (!form.isEdited) showStoredOrFirst()
  },
}
