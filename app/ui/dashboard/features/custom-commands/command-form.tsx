import { useEffect, useRef } from 'preact/hooks'
import * as chatMessage from '#contracts/settings/custom-command-message.ts'
import {
  CUSTOM_COMMAND_ALLOWED_ROLES,
  CUSTOM_COMMAND_DEFAULT_COOLDOWN_SECONDS,
  CUSTOM_COMMAND_MAX_COOLDOWN_SECONDS,
} from '#contracts/settings/custom-commands.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Field } from '../../../shared/controls/field.tsx'
import { leadToError } from '../../../shared/controls/lead-to-error.ts'
import { NumberField } from '../../../shared/controls/number-field.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { Checkbox } from '../../../shared/controls/toggles.tsx'
import { useUnsavedDraft } from '../../../shared/unsaved-draft.ts'
import {
  commands,
  deleteCurrentCommand,
  form,
  formError,
  isFormStored,
  isSaving,
  nameInForm,
  saveCurrentCommand,
} from './editor.ts'
import { ROLE_LABELS, withRole } from './roles.ts'

function MessageField({ message }: { message: string }) {
  const count = chatMessage.length(chatMessage.normalize(message))
  const isTooLong = count > chatMessage.MAX_LENGTH
  return (
    <Field
      label="Message"
      hint="(use {username}, {nickname}, or {comment} for dynamic replies)"
      aside={
        <b id="cc-message-count" class={isTooLong ? 'too-long' : undefined} aria-live="polite">
          {count} / {chatMessage.MAX_LENGTH}
        </b>
      }
    >
      {link => (
        <textarea
          {...link}
          class="field"
          dir="auto"
          rows={3}
          placeholder="Hey {nickname}, welcome in!"
          aria-invalid={isTooLong}
          value={message}
          onInput={event => form.edit({ message: event.currentTarget.value })}
        />
      )}
    </Field>
  )
}

function FormError() {
  const box = useRef<HTMLParagraphElement>(null)
  useEffect(() => {
    box.current?.scrollIntoView({ block: 'nearest' })
  }, [formError.value])
  if (!formError.value) return null
  return (
    <p ref={box} id="cc-form-error" class="notice" role="alert">
      {formError.value}
    </p>
  )
}

export function CommandForm() {
  const { name, trigger, message, cooldownSeconds, allowedRoles } = form.value
  useUnsavedDraft(nameInForm(), form.isEdited)
  return (
    <div class="stack">
      <div class="columns">
        <TextField label="Name" placeholder="Hello" value={name} onChange={name => form.edit({ name })} />
        <TextField
          label="Trigger"
          placeholder="!hello"
          value={trigger}
          onChange={trigger => form.edit({ trigger })}
        />
      </div>
      <div>
        <MessageField message={message} />
        <p id="cc-message-help" class="hint">
          125 characters maximum, including expanded placeholders. Longer replies are skipped. Line breaks
          become spaces. TikTok may filter submitted replies, including links.
        </p>
      </div>
      <NumberField
        label="Per-viewer cooldown"
        hint="(extra wait for this command; 0 = no extra wait. Zintra still limits automated replies to one per viewer every 5 seconds)"
        min={0}
        max={CUSTOM_COMMAND_MAX_COOLDOWN_SECONDS}
        whenEmpty={CUSTOM_COMMAND_DEFAULT_COOLDOWN_SECONDS}
        unit="seconds"
        value={cooldownSeconds}
        onChange={cooldownSeconds => form.edit({ cooldownSeconds })}
      />
      <fieldset id="cc-roles">
        <legend class="field-label">Who can use it</legend>
        {CUSTOM_COMMAND_ALLOWED_ROLES.map(role => (
          <Checkbox
            key={role}
            label={ROLE_LABELS[role]}
            value={allowedRoles.includes(role)}
            onChange={isOn => form.edit({ allowedRoles: withRole(allowedRoles, role, isOn) })}
          />
        ))}
      </fieldset>
      <div class="row command-actions">
        <Button kind="quiet" once disabled={isSaving.value || !isFormStored()} onClick={deleteCurrentCommand}>
          Delete
        </Button>
        {form.isEdited && <span class="soft">Not saved yet.</span>}
        <Button
          kind="primary"
          disabled={!commands.value || !form.isEdited}
          busy={isSaving.value}
          onClick={() => leadToError('.custom-commands .number-field') || saveCurrentCommand()}
        >
          Save Command
        </Button>
      </div>
      <FormError />
    </div>
  )
}
