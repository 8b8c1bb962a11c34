import { signal } from '@preact/signals'
import { SOUND_ALERT_MAX_RULES, type SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import type { SoundEventsSettings } from '#contracts/settings/sound-events.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import type { SettingsHooks } from '../../frame/module.ts'
import { createDashboardAutosave } from '../../frame/saving/autosave.ts'
import { refreshLibrary, soundLibrary, soundUrl } from '../sound-library/library.ts'
import { createPreview } from '../sound-library/preview.ts'
import { buildLegacyImport, type GiftArt } from './legacy-import.ts'
import { newRuleId } from './new-rule.ts'
import { type AlertSettings, createAlertPlayer } from './playing/alert-player.ts'

export const player = createAlertPlayer({ createAudio: soundId => new Audio(soundUrl(soundId)) })

/** What the server holds. Only this plays, never an edit that it has refused. Null until it is loaded. */
export const saved = signal<AlertSettings | null>(null)
/** The working copy. */
export const rules = signal<readonly SoundAlertRule[]>([])
export const alertsError = signal('')

/** From an import on, every save carries these too: whichever save lands last, it agrees with itself. */
let eventsToSave: SoundEventsSettings | undefined

function takeSaved(settings: AlertSettings): void {
  eventsToSave = undefined
  saved.value = settings
  player.applySettings(settings)
}

const working = (): AlertSettings => ({
  soundAlerts: { rules: [...rules.value] },
  soundEvents: eventsToSave ?? saved.value!.soundEvents,
  soundLibrary: [...soundLibrary.value],
})

const autosave = createDashboardAutosave({
  read: () => ({ soundAlerts: working().soundAlerts, soundEvents: eventsToSave }),
  // No keep-alive request: browsers refuse those from 64 KiB on, and the window waits for the save before it closes.
  persist: patch => ask('POST /settings', patch),
  accepted() {
    alertsError.value = ''
    takeSaved(working())
  },
  failed(error) {
    alertsError.value = reasonOf(error, 'Save failed')
  },
})

export const rulesHooks: SettingsHooks = {
  prepareForSettingsReload: autosave.prepareForSettingsReload,
  flushAutosave: autosave.flush,
  applySettings(settings, { expectedRevision }) {
    if (!autosave.canHydrate(expectedRevision)) return
    rules.value = settings.soundAlerts.rules
    takeSaved(settings)
  },
}

export function countAlertsWith(soundId: string): number {
  const events = Object.values(saved.value?.soundEvents.events ?? {}).filter(({ enabled }) => enabled)
  return [...rules.value.map(({ sound }) => sound), ...events].filter(user => user.soundId === soundId).length
}

function commit(next: readonly SoundAlertRule[], immediate = true): Promise<void> {
  rules.value = next
  return autosave.edit(immediate)
}

export function changeRule(id: string, change: Partial<SoundAlertRule>, { immediate = true } = {}): void {
  void commit(
    rules.value.map(rule => (rule.id === id ? { ...rule, ...change } : rule)),
    immediate,
  )
}

/** What the dialog hands back. The switch of a rule that is in the list stays as it is. */
export function saveRule(rule: SoundAlertRule): void {
  const { id, trigger, sound, limits } = rule
  if (rules.value.some(known => known.id === id)) changeRule(id, { trigger, sound, limits })
  else void commit([...rules.value, { ...rule, enabled: true }])
}

/** Asked before an alert is begun: with one too many, no edit of the list could be saved. */
export function hasRoom(): boolean {
  if (rules.value.length < SOUND_ALERT_MAX_RULES) return true
  toast(`Sound Alerts can hold at most ${SOUND_ALERT_MAX_RULES} alerts.`, 'error')
  return false
}

export function copyRule(id: string): void {
  if (!hasRoom()) return
  const copyOf = (rule: SoundAlertRule) => ({ ...rule, id: newRuleId(rules.value), origin: null })
  void commit(rules.value.flatMap(rule => (rule.id === id ? [rule, copyOf(rule)] : rule)))
}

export const deleteRules = (...ids: string[]) => commit(rules.value.filter(rule => !ids.includes(rule.id)))

const preview = createPreview(() => {
  alertsError.value = 'Could not play that sound.'
})

export function testSound({ soundId, volume }: SoundAlertRule['sound']): void {
  if (soundId) preview.play(soundUrl(soundId), volume)
}

/** A gift that the catalog lacks goes without. */
async function findGiftArt({ events }: SoundEventsSettings): Promise<GiftArt> {
  async function find(giftId?: string | null) {
    return giftId ? ask('GET /catalog/tiktok-gifts/:giftId', { giftId }).catch(() => undefined) : undefined
  }
  const [heartMe, galaxy] = await Promise.all([find(events.heartMe.giftId), find(events.galaxy.giftId)])
  return { heartMe, galaxy }
}

/** Answers whether there was anything to bring over. */
async function saveImport(): Promise<boolean> {
  await autosave.flush()
  const art = await findGiftArt(working().soundEvents)
  const before = working()
  const imported = buildLegacyImport(before, art)
  if (imported.rules.length === 0) return false
  eventsToSave = imported.soundEvents
  void commit([...rules.value, ...imported.rules])
  try {
    await autosave.flush()
  } catch (error) {
    // Only the import is taken back, not what was edited meanwhile. That is saved too, since a save that was
    // already waiting may yet store the import.
    eventsToSave = before.soundEvents
    await deleteRules(...imported.rules.map(rule => rule.id))
    throw error
  }
  return true
}

export async function importLegacy(): Promise<void> {
  alertsError.value = ''
  try {
    if (!(await saveImport())) return
    await refreshLibrary()
    toast('Event Sounds moved to Sound Alerts', 'success')
  } catch (error) {
    alertsError.value = reasonOf(error, 'Could not bring over your Event Sounds.')
  }
}
