import { Button } from '../../../../shared/controls/button.tsx'
import { Glyph } from '../../../../shared/controls/glyph.tsx'
import { TextField } from '../../../../shared/controls/text-field.tsx'
import { Switch } from '../../../../shared/controls/toggles.tsx'
import type { Draft } from './draft.ts'

export function ChatPreview({ chat }: Pick<Draft, 'chat'>) {
  const { enabled, message } = chat.value
  function change(patch: Partial<typeof chat.value>) {
    chat.value = { ...chat.value, ...patch }
  }
  return (
    <div class="chat-bar" data-enabled={enabled}>
      <div class="chat-caption">
        <Glyph name="chat" />
        <b>Send Chat Message</b>
        <Switch
          hideLabel
          label={enabled ? 'Disable chat message' : 'Enable chat message'}
          value={enabled}
          onChange={enabled => change({ enabled })}
        />
        <span class="hint">Saved with the overlay, not sent yet</span>
      </div>
      {enabled ? (
        <TextField hideLabel label="Chat message" value={message} onChange={message => change({ message })} />
      ) : (
        <Button title="Enable chat message" onClick={() => change({ enabled: true })}>
          Click to enable
        </Button>
      )}
    </div>
  )
}
