import type { ComponentChildren } from 'preact'
import { useEffect, useRef } from 'preact/hooks'
import { MAX_COOLDOWN_SECONDS } from '#contracts/trigger-rules.ts'
import { Glyph } from '../../../../shared/controls/glyph.tsx'
import { NumberField } from '../../../../shared/controls/number-field.tsx'
import { TextField } from '../../../../shared/controls/text-field.tsx'
import { EventFields } from '../trigger/event-fields.tsx'
import { type Choice, EVENTS, findAudience, findEvent, WHO } from '../trigger/tables.ts'
import { type TriggerProps, triggerForEvent } from '../trigger/trigger.ts'
import { Popover } from './popover.tsx'

interface ChoicesProps<Row extends Choice<string>> {
  rows: readonly Row[]
  value: string | undefined
  onPick(id: Row['id']): void
  aside?(row: Row): ComponentChildren
}

function Choices<Row extends Choice<string>>({ rows, value, onPick, aside }: ChoicesProps<Row>) {
  const list = useRef<HTMLDivElement>(null)
  // In a low window the settings of a choice take room from the list, and would cover the choice itself.
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) =>
      entry!.target.querySelector('[aria-pressed="true"]')?.scrollIntoView({ block: 'nearest' }),
    )
    observer.observe(list.current!)
    return () => observer.disconnect()
  }, [])
  return (
    <div class="trigger-choices" ref={list}>
      {rows.map(row => (
        <button
          type="button"
          key={row.id}
          class="menu-row"
          aria-pressed={row.id === value}
          onClick={() => onPick(row.id)}
        >
          <span class="tile">
            <Glyph name={row.icon} />
          </span>
          <b>{row.name}</b>
          {aside?.(row)}
          <span class="hint">{row.desc}</span>
        </button>
      ))}
    </div>
  )
}

const Tokens = ({ tokens }: { tokens: readonly string[] }) => (
  <span class="tokens">
    {tokens.map(token => (
      <span key={token} class="token">
        {token}
      </span>
    ))}
  </span>
)

function EventPopover({ trigger, onChange }: TriggerProps) {
  return (
    <>
      <h3>Pick an event</h3>
      <Choices
        rows={EVENTS}
        value={trigger.event}
        onPick={event => onChange(triggerForEvent(trigger, event))}
        aside={({ tokens }) => <Tokens tokens={tokens.slice(0, 2).map(token => token.slice(1, -1))} />}
      />
      <footer>
        <EventFields trigger={trigger} onChange={onChange} />
      </footer>
    </>
  )
}

function WhoPopover({ trigger, onChange }: TriggerProps) {
  return (
    <>
      <h3>Who can trigger this</h3>
      <Choices rows={WHO} value={trigger.who} onPick={who => onChange({ ...trigger, who })} />
      <footer class="stack">
        {trigger.who === 'specific' && (
          <TextField
            label="Username"
            placeholder="@username"
            value={trigger.specificUser ?? ''}
            onChange={text => onChange({ ...trigger, specificUser: text.replace(/^@/, '') })}
          />
        )}
        <div class="columns">
          <NumberField
            label="Cooldown per viewer"
            unit="s"
            min={10}
            max={MAX_COOLDOWN_SECONDS}
            step={0.5}
            whenEmpty={10}
            value={trigger.cooldownSeconds || 10}
            onChange={cooldownSeconds => onChange({ ...trigger, cooldownSeconds })}
          />
          <NumberField
            label="Queue cap"
            min={1}
            max={100}
            whenEmpty={25}
            value={trigger.queueLimit || 25}
            onChange={queueLimit => onChange({ ...trigger, queueLimit })}
          />
        </div>
      </footer>
    </>
  )
}

function PillText({ kind, choice, detail }: { kind: string; choice: Choice<string>; detail?: string }) {
  return (
    <>
      <Glyph name={choice.icon} />
      <span>
        <span class="soft">{kind} ·</span> {choice.name} {detail && <span class="soft">· {detail}</span>}
      </span>
      <Glyph name="down" />
    </>
  )
}

/** When the design plays, and for whom. */
export function TriggerBar(props: TriggerProps) {
  const { trigger } = props
  const event = findEvent(trigger.event) ?? EVENTS[0]
  const audience = findAudience(trigger.who) ?? WHO[0]
  const user = trigger.who === 'specific' && trigger.specificUser ? `@${trigger.specificUser}` : undefined
  return (
    <div class="trigger-bar">
      <span class="kicker">When</span>
      <Popover
        class="event-popover"
        label="Pick an event"
        openerClass="button trigger-pill"
        opener={<PillText kind="Event" choice={event} />}
      >
        {() => <EventPopover {...props} />}
      </Popover>
      <Tokens tokens={event.tokens} />
      <span class="kicker">From</span>
      <Popover
        class="who-popover"
        label="Who can trigger this"
        openerClass="button trigger-pill"
        opener={<PillText kind="Who" choice={audience} detail={user} />}
      >
        {() => <WhoPopover {...props} />}
      </Popover>
    </div>
  )
}
