/*
 * Draws one alert in the list, with its switch, name, sound, volume and actions. The row keeps no
 * copy of the rule: each control calls changeRule or another list function, and the new list comes
 * back as props. Only the delete button has state of its own, for the question it asks before
 * deleting.
 */
import { useEffect, useState } from 'preact/hooks'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Slider } from '../../../shared/controls/slider.tsx'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { UNREAD_MS } from '../../../shared/controls/unread.ts'
import { GiftPicture } from '../../../shared/gift-picker/gift-picker.tsx'
import { SoundChooser } from '../sound-library/sound-chooser.tsx'
import { kindInfo } from './kinds.ts'
import { changeRule, copyRule, deleteRules, rules, testSound } from './rules.ts'
import { summarize, titleOf } from './summary.ts'

const CONFIRM_MS = 3000

function DeleteButton({ id }: { id: string }) {
  // Any change to the list is a new list, and so takes the question back.
  const [asked, setAsked] = useState<{ list: readonly SoundAlertRule[]; at: number }>()
  // Compares the list by identity, which works because every edit assigns a new array, even one
  // that touches another rule.
  const isArmed = asked !== undefined && asked.list === rules.value
  // Takes the question back after three seconds. Each new question is a new object, so the cleanup
  // stops the old timer and a fresh one starts.
  useEffect(() => {
    if (!asked) return
    const timer = setTimeout(() => setAsked(undefined), CONFIRM_MS)
    return () => clearTimeout(timer)
  }, [asked])

  function press() {
    // The first press only asks. A second one deletes if UNREAD_MS has passed since then, so a
    // quick double click can't delete; a press that comes too early is ignored and doesn't restart
    // the wait.
    if (!isArmed) setAsked({ list: rules.value, at: performance.now() })
    else if (performance.now() - asked.at >= UNREAD_MS) void deleteRules(id)
  }

  return (
    <Button small once class="delete" kind={isArmed ? 'danger' : 'quiet'} onClick={press}>
      {isArmed ? 'Sure?' : 'Delete'}
    </Button>
  )
}

interface RuleRowProps {
  rule: SoundAlertRule
  onEdit(rule: SoundAlertRule): void
}

/**
 * The switch is disabled while no sound is chosen. Volume changes are passed with immediate set to
 * false, unlike the other edits here, since a dragged slider reports many values in a row.
 */
export function RuleRow({ rule, onEdit }: RuleRowProps) {
  const { id, enabled, trigger, sound } = rule
  const { icon } = kindInfo(trigger.kind)
  const title = titleOf(trigger)
  const summary = summarize(rule)
  // Taking the sound away also switches the alert off, in the same edit. Choosing one later
  // doesn't switch it back on; that is left to the switch.
  const chooseSound = (soundId: string | null) =>
    changeRule(id, { enabled: enabled && soundId !== null, sound: { ...sound, soundId } })
  return (
    <li class="rule" data-off={!enabled || undefined}>
      <Switch
        hideLabel
        label={`Enable ${title} alert`}
        disabled={!sound.soundId}
        value={enabled}
        onChange={isOn => changeRule(id, { enabled: isOn })}
      />
      <div class="rule-name">
        <span class="rule-icon" aria-hidden="true">
          {trigger.kind === 'gift' && trigger.giftIcon ? (
            <GiftPicture address={trigger.giftIcon} name={trigger.giftName ?? ''} />
          ) : (
            icon
          )}
        </span>
        <h3 title={title}>
          {title} {rule.origin && <span class="pill">From Event Sounds</span>}
        </h3>
        <p class="hint" title={summary}>
          {summary}
        </p>
      </div>
      <div class="rule-sound">
        <SoundChooser
          hideLabel
          label="Sound"
          none={sound.soundId ? 'No sound' : 'Choose a sound'}
          value={sound.soundId}
          onChange={chooseSound}
        />
        <Slider
          label="Volume"
          min={0}
          max={100}
          unit="%"
          value={sound.volume}
          onChange={volume => changeRule(id, { sound: { ...sound, volume } }, { immediate: false })}
        />
      </div>
      <div class="rule-actions">
        <Button small icon="play" disabled={!sound.soundId} onClick={() => testSound(sound)}>
          Test
        </Button>
        <Button small kind="quiet" onClick={() => onEdit(rule)}>
          Edit
        </Button>
        <Button small once kind="quiet" onClick={() => copyRule(id)}>
          Copy
        </Button>
        <DeleteButton id={id} />
      </div>
    </li>
  )
}
