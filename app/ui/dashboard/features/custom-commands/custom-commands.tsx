import './custom-commands.css'
import { Button } from '../../../shared/controls/button.tsx'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { ReplyNotice } from '../tiktok/reply-notice.tsx'
import { CommandForm } from './command-form.tsx'
import { commands, form, openCommand } from './editor.ts'
import { roleSummary } from './roles.ts'

function CommandList() {
  if (!commands.value) return <EmptyState state="loading" title="Loading commands…" />
  if (commands.value.length === 0) {
    return (
      <EmptyState
        state="empty"
        icon="chat"
        title="No custom commands yet."
        text="Triggers can start with !, ., /, or -. Example: !hello."
      />
    )
  }
  return commands.value.map(command => (
    <button
      key={command.id}
      type="button"
      class="command"
      aria-current={command.id === form.value.id}
      onClick={() => openCommand(command)}
    >
      <b dir="auto" title={command.name}>
        {command.name}
      </b>
      <span class="pill" data-on={command.enabled}>
        {command.enabled ? 'On' : 'Off'}
      </span>
      <code dir="auto" title={command.trigger}>
        {command.trigger}
      </code>
      <span class="hint">{roleSummary(command.allowedRoles)}</span>
    </button>
  ))
}

export function CustomCommands() {
  return (
    <section class="custom-commands card stack">
      <header>
        <h2>Custom Commands</h2>
        <div title="Enabled commands fire in chat. Disabled commands stay saved but will not fire.">
          <Switch
            label="Enable this command"
            value={form.value.enabled}
            onChange={enabled => form.edit({ enabled })}
          />
        </div>
      </header>
      <ReplyNotice />
      <div class="command-editor">
        <div class="command-side">
          <Button once icon="add" onClick={() => openCommand()}>
            Add Command
          </Button>
          <div id="cc-command-list">
            <CommandList />
          </div>
        </div>
        <CommandForm />
      </div>
    </section>
  )
}
