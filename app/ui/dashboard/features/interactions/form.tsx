import { keyLabel } from '#contracts/features/interactions.ts'
import { STREAM_INTERACTION_ALLOWED_KEYS } from '#contracts/settings/interaction-keys.ts'
import { LIKES_AT_ONCE_HINT, type TriggerKind } from '#contracts/trigger-rules.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { leadToError } from '../../../shared/controls/lead-to-error.ts'
import { NumberField } from '../../../shared/controls/number-field.tsx'
import type { Option } from '../../../shared/controls/options.ts'
import { Select } from '../../../shared/controls/select.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { Checkbox } from '../../../shared/controls/toggles.tsx'
import { GiftPicker } from '../../../shared/gift-picker/gift-picker.tsx'
import { useUnsavedDraft } from '../../../shared/unsaved-draft.ts'
import type { Draft } from './draft.ts'
import { testCurrentInteraction, testCurrentKey } from './presses.ts'
import { deleteCurrentInteraction, saveCurrentInteraction } from './saving.ts'
import { findSaved, form, formError, isLoaded, nameInForm } from './state.ts'

const KEY_OPTIONS = STREAM_INTERACTION_ALLOWED_KEYS.map(key => ({ value: key, label: keyLabel(key) }))

const TRIGGERS: readonly Option<TriggerKind>[] = [
  { value: 'gift_specific', label: 'Specific gift' },
  { value: 'gift_min', label: 'Gift coin minimum' },
  { value: 'likes', label: 'Likes' },
  { value: 'follows', label: 'Follow' },
  { value: 'share', label: 'Share' },
  { value: 'sub', label: 'Subscription' },
  { value: 'chat_command', label: 'Chat command' },
]

/** A stored interaction may be of a kind that the form doesn't offer, and stays so. */
function triggerOptions(stored?: TriggerKind): readonly Option<TriggerKind>[] {
  const isOffered = !stored || TRIGGERS.some(({ value }) => value === stored)
  return isOffered ? TRIGGERS : [...TRIGGERS, { value: stored, label: stored }]
}

const field = <Name extends keyof Draft>(name: Name) => ({
  value: form.value[name],
  onChange: (value: Draft[Name]) => form.edit({ [name]: value }),
})

function giftStatus({ giftId, giftName }: Draft): string {
  if (giftId) return `Selected: ${giftName || giftId}`
  return giftName.trim()
    ? 'Choose a matching gift from the catalog.'
    : 'Choose a gift from the saved TikTok catalog.'
}

function Gift() {
  return (
    <GiftPicker
      label="Gift"
      placeholder="Search gift catalog"
      maxLength={120}
      hint={giftStatus(form.value)}
      text={form.value.giftName}
      pickedIds={[form.value.giftId]}
      onType={giftName => form.edit({ giftName, giftId: '' })}
      onPick={({ giftId, name }) => form.edit({ giftId, giftName: name || giftId })}
      texts={{ loading: 'Searching gifts...', failed: 'Gift catalog is unavailable.' }}
    />
  )
}

export function InteractionForm() {
  const { id, event, storedTrigger } = form.value
  const isNew = !findSaved(id)
  useUnsavedDraft(nameInForm(), form.isEdited)
  return (
    <div class="keys-form stack" key={id}>
      <div class="columns">
        <TextField label="Name" placeholder="Jump" maxLength={80} {...field('name')} />
        <Select label="Key" options={KEY_OPTIONS} {...field('key')} />
      </div>
      <div class="columns">
        <Select label="Trigger" options={triggerOptions(storedTrigger?.event)} {...field('event')} />
        {event === 'gift_min' && (
          <NumberField label="Coin minimum" min={1} max={999_999} {...field('coinThreshold')} />
        )}
        {event === 'likes' && (
          <NumberField
            label="Like amount"
            hint={LIKES_AT_ONCE_HINT}
            min={1}
            max={999_999}
            {...field('likeThreshold')}
          />
        )}
        {event === 'chat_command' && (
          <TextField label="Command" placeholder="!jump" maxLength={80} {...field('command')} />
        )}
      </div>
      {event === 'gift_specific' && <Gift />}
      <div class="columns">
        <NumberField label="Cooldown seconds" min={1} max={3600} {...field('cooldownSeconds')} />
        <NumberField label="Hold ms" min={20} max={1000} step={10} {...field('holdMs')} />
      </div>
      <div class="columns">
        <Checkbox label="Interaction enabled" {...field('enabled')} />
        <Checkbox label="Show in Interaction Showcase" {...field('showInShowcase')} />
      </div>
      {formError.value && (
        <p class="keys-status" role="alert" data-tone="failure">
          {formError.value}
        </p>
      )}
      <div class="row">
        <Button kind="quiet" once class="keys-lead" disabled={isNew} onClick={deleteCurrentInteraction}>
          Delete
        </Button>
        <Button disabled={isNew} onClick={testCurrentInteraction}>
          Test Slider
        </Button>
        <Button disabled={isNew} onClick={testCurrentKey}>
          Test Key
        </Button>
        {form.isEdited && <span class="soft">Not saved yet.</span>}
        <Button
          kind="primary"
          disabled={!isLoaded.value || !form.isEdited}
          onClick={() => leadToError('.keys-form') || saveCurrentInteraction()}
        >
          Save Interaction
        </Button>
      </div>
    </div>
  )
}
