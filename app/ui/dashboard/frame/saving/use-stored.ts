import { useRef, useState } from 'preact/hooks'
import type { PageSettings } from '#contracts/features/settings.ts'
import { createTurns } from '#contracts/in-turn.ts'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import type { SettingsPatch } from '#contracts/settings/settings.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, requireOk } from '../../../shared/local-server.ts'
import { loadedSettings, readSettings, refreshSettings } from './loaded-settings.ts'

/** One value somewhere in the settings. */
export interface Stored<Value> {
  read(settings: PageSettings): Value
  /** `settings` have just been read, so a list that must be sent whole can be built on them. */
  patch(value: Value, settings: PageSettings): SettingsPatch
  /** The toasts. A success has none unless given. */
  saved?(value: Value): string | undefined
  failed: string
}

/** One after the other: two changes of the same list would each write back the other's old value. */
const inTurn = createTurns()

async function save<Value>(stored: Stored<Value>, value: Value): Promise<void> {
  try {
    requireOk(await ask('POST /settings', stored.patch(value, await readSettings())))
    const message = stored.saved?.(value)
    if (message) toast(message, 'success')
  } catch {
    toast(stored.failed, 'error')
  }
  // The push may come after the answer, and the control would show its old value in between.
  await refreshSettings()
}

/**
 * For a control that is saved with each click: `<Select label="Rotate every" {...useStored(ROTATION)} />`. It follows
 * changes made elsewhere, and goes back when its save fails. What is typed or dragged wants `bindSettings`.
 */
export function useStored<Value>(stored: Stored<Value>) {
  const settings = loadedSettings.value
  const [wanted, setWanted] = useState<{ value: Value }>()
  const newest = useRef(wanted)

  async function onChange(value: Value): Promise<void> {
    const change = { value }
    newest.current = change
    setWanted(change)
    await inTurn(() => save(stored, value))
    if (newest.current === change) setWanted(undefined)
  }

  return {
    value: wanted ? wanted.value : stored.read(settings ?? defaultSettings),
    onChange,
    disabled: !settings,
  }
}
