import { ttsDefaults } from '#contracts/settings/tts.ts'
import { AudienceFields } from '../../../shared/audience-fields.tsx'
import { NumberField } from '../../../shared/controls/number-field.tsx'
import { Segmented } from '../../../shared/controls/segmented.tsx'
import { Checkbox } from '../../../shared/controls/toggles.tsx'
import { editNow, tts } from './state.ts'

type Groups = Pick<typeof ttsDefaults, 'permissions' | 'spam'>

/** For a control of one field within a group. A tick is saved at once, typing after a pause. */
function fieldIn<Group extends keyof Groups, Key extends keyof Groups[Group]>(group: Group, key: Key) {
  const stored: Groups = tts.value
  const defaults: Groups = ttsDefaults
  const fields = { ...defaults[group], ...stored[group] }
  return {
    value: fields[key],
    whenEmpty: defaults[group][key],
    disabled: !tts.isKnown,
    onChange(value: Groups[Group][Key]) {
      const edit = typeof value === 'boolean' ? editNow : tts.edit
      edit({ [group]: { ...fields, [key]: value } })
    },
  }
}

export function AllowedUsers() {
  return (
    <section class="card stack">
      <h2>Allowed Users</h2>
      <AudienceFields field={key => fieldIn('permissions', key)} />
    </section>
  )
}

export function CommentTypes() {
  return (
    <section class="card stack">
      <h2>Comment Types</h2>
      <Segmented
        label="Read..."
        options={{ all: 'Any comment', dot: 'Comments starting with dot (.)' }}
        disabled={!tts.isKnown}
        value={tts.value.commentFilter === 'all' ? 'all' : 'dot'}
        onChange={commentFilter => editNow({ commentFilter })}
      />
    </section>
  )
}

export function SpamProtection() {
  return (
    <section class="card stack">
      <h2>Spam Protection</h2>
      <div class="columns">
        <NumberField
          label="User Cooldown (seconds)"
          min={0}
          max={3600}
          {...fieldIn('spam', 'userCooldown')}
        />
        <NumberField label="Max Queue Length" min={1} max={50} {...fieldIn('spam', 'maxQueueLength')} />
        <NumberField label="Max Comment Length" min={1} max={500} {...fieldIn('spam', 'maxCommentLength')} />
      </div>
      <div class="ticks">
        <Checkbox label="Filter Spam" {...fieldIn('spam', 'filterLetterSpam')} />
        <Checkbox label="Filter @mentions" {...fieldIn('spam', 'filterMentions')} />
        <Checkbox label="Filter !commands" {...fieldIn('spam', 'filterCommands')} />
      </div>
    </section>
  )
}
