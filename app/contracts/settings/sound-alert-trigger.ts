/*
 * Checks the trigger of a sound alert and rebuilds it from known fields only.
 * `normalizeSoundAlertTrigger` finds the kind, hands the record to that kind's entry in
 * `readFields` and adds the viewer filter where the event has a viewer. A missing gift, an unknown
 * option or a number out of range throws; keys that the kind does not know are left out. The types
 * are derived from `SoundAlertFields`, so a new kind starts there and the compiler then asks for
 * its reader.
 */
import { isRecord, isUnset, type JsonRecord, nullableString } from '../readers.ts'
import { isTikTokHandle, tiktokHandle } from '../tiktok-handle.ts'
import {
  soundAlertHttpUrl,
  soundAlertInteger,
  soundAlertOption,
  soundAlertRange,
} from './sound-alert-fields.ts'
import { validationError } from './validation-error.ts'

/** What each kind of event can be narrowed by. Null: not narrowed. */
export interface SoundAlertFields {
  /** One certain gift, known by its id, its name or both. */
  gift: { giftId: string | null; giftName: string | null; giftIcon: string | null }
  /** `unit`: the coins of one gift; `total`: those of the whole send. */
  any_gift: { coinsMin: number; coinsMax: number | null; valueMode: 'unit' | 'total' }
  /**
   * Kinds typed `object` have no fields beyond the kind and, where there is a viewer, `usernames`.
   */
  follow: object
  share: object
  subscribe: object
  super_fan_box: object
  join: object
  emote: { emoteKind: 'all' | 'fan_club' | 'super_fan'; emoteId: string | null }
  gifter_level_up: LevelRange
  fan_level_up: LevelRange
  like: { likeMode: 'burst' | 'milestone'; likeThreshold: number }
  battle_start: object
  battle_win: object
  battle_lose: object
  treasure_chest: DiamondRange
  portal: DiamondRange
  poll_start: object
  poll_end: object
  pinned_comment: object
  shop_purchase: object
}

interface LevelRange {
  minLevel: number | null
  maxLevel: number | null
}

interface DiamondRange {
  diamondsMin: number | null
  diamondsMax: number | null
}

export type SoundAlertKind = keyof SoundAlertFields

/** Events of the room, with no viewer behind them. */
const SOUND_ALERT_NO_VIEWER_KINDS = [
  'battle_start',
  'battle_win',
  'battle_lose',
  'poll_start',
  'poll_end',
] as const

/** The handles that the alert is limited to; none: every viewer. */
type ViewerFilter<Kind> = Kind extends (typeof SOUND_ALERT_NO_VIEWER_KINDS)[number]
  ? object
  : { usernames: string[] }

/**
 * A union with one member a kind, so that checking `kind` narrows the other fields.
 */
export type SoundAlertTrigger = {
  [Kind in SoundAlertKind]: { kind: Kind } & SoundAlertFields[Kind] & ViewerFilter<Kind>
}[SoundAlertKind]

/**
 * The message in `normalizeSoundAlertUsernames` spells this number out, so the two change
 * together.
 */
const SOUND_ALERT_MAX_USERNAMES = 20

const nothing = () => ({})

/**
 * Also the source of `SOUND_ALERT_KINDS`. It is filled while the module loads, before the lines
 * below it run, so the readers named here have to stay hoisted `function` declarations.
 */
const readFields: { [Kind in SoundAlertKind]: (trigger: JsonRecord) => SoundAlertFields[Kind] } = {
  gift: readGift,
  // A maximum of 0 arrives as null, no upper bound; an absent minimum becomes 0, where levels and
  // diamonds keep null.
  any_gift: trigger => {
    const { minimum, maximum } = soundAlertRange(trigger, 'coinsMin', 'coinsMax', 'Gift coins')
    return {
      coinsMin: minimum ?? 0,
      coinsMax: maximum,
      valueMode: soundAlertOption(trigger.valueMode, ['unit', 'total'], 'unit', 'Gift value mode'),
    }
  },
  follow: nothing,
  share: nothing,
  subscribe: nothing,
  super_fan_box: nothing,
  join: nothing,
  emote: trigger => ({
    emoteKind: soundAlertOption(trigger.emoteKind, ['all', 'fan_club', 'super_fan'], 'all', 'Sticker kind'),
    emoteId: nullableString(trigger.emoteId, 120),
  }),
  gifter_level_up: readLevels,
  fan_level_up: readLevels,
  like: trigger => {
    const likeMode = soundAlertOption(trigger.likeMode, ['burst', 'milestone'], 'burst', 'Likes mode')
    const likeThreshold = soundAlertInteger(trigger.likeThreshold, 'Likes amount', { min: 1, max: 1_000_000 })
    // Null means left blank; a 0 has already failed the range that starts at 1.
    if (likeThreshold === null) throw validationError('A likes alert needs an amount.')
    return { likeMode, likeThreshold }
  },
  battle_start: nothing,
  battle_win: nothing,
  battle_lose: nothing,
  treasure_chest: readDiamonds,
  portal: readDiamonds,
  poll_start: nothing,
  poll_end: nothing,
  pinned_comment: nothing,
  shop_purchase: nothing,
}

const SOUND_ALERT_KINDS = Object.keys(readFields) as SoundAlertKind[]

export function normalizeSoundAlertTrigger(value: unknown): SoundAlertTrigger {
  if (!isRecord(value)) throw validationError('Alert trigger must be an object.')
  const name = typeof value.kind === 'string' ? value.kind.trim() : ''
  // Looked up among the table's own keys, because indexing with the raw name would also find
  // inherited ones such as `constructor`.
  const kind = SOUND_ALERT_KINDS.find(known => known === name)
  if (!kind) throw validationError('Alert trigger is not supported.')
  const hasViewer = !SOUND_ALERT_NO_VIEWER_KINDS.some(roomKind => roomKind === kind)
  // Room events drop `usernames` unread, so even a malformed list there is no error; spreading
  // `false` adds nothing.
  return {
    kind,
    ...readFields[kind](value),
    ...(hasViewer && { usernames: normalizeSoundAlertUsernames(value.usernames) }),
  } as SoundAlertTrigger
}

function readGift(trigger: JsonRecord): SoundAlertFields['gift'] {
  const giftId = nullableString(trigger.giftId, 120)
  const giftName = nullableString(trigger.giftName, 120)
  // Either one is enough to know the gift by. A name of blanks counts as none, while an unusable
  // icon merely becomes null.
  if (!giftId && !giftName) throw validationError('A specific gift alert needs a gift.')
  return { giftId, giftName, giftIcon: soundAlertHttpUrl(trigger.giftIcon) }
}

function readLevels(trigger: JsonRecord): LevelRange {
  const { minimum, maximum } = soundAlertRange(trigger, 'minLevel', 'maxLevel', 'Level')
  return { minLevel: minimum, maxLevel: maximum }
}

function readDiamonds(trigger: JsonRecord): DiamondRange {
  const { minimum, maximum } = soundAlertRange(trigger, 'diamondsMin', 'diamondsMax', 'Diamonds')
  return { diamondsMin: minimum, diamondsMax: maximum }
}

/** Takes a list, or the text of a field in which handles are separated by blanks or commas. */
export function normalizeSoundAlertUsernames(value: unknown): string[] {
  if (isUnset(value)) return []
  const entries = typeof value === 'string' ? value.split(/[\s,]+/) : value
  if (!Array.isArray(entries)) throw validationError('Usernames must be a list.')
  const handles = new Set<string>()
  for (const entry of entries) {
    if (typeof entry !== 'string') throw validationError('Usernames must be text.')
    const handle = tiktokHandle(entry)
    // An empty handle is passed over, such as the piece that a trailing comma leaves: `bob,`
    // splits into `bob` and an empty text.
    if (handle && !isTikTokHandle(handle)) {
      throw validationError(`"${entry.trim().slice(0, 30)}" is not a valid TikTok username.`)
    }
    if (handle) handles.add(handle)
  }
  if (handles.size > SOUND_ALERT_MAX_USERNAMES) {
    throw validationError('An alert can name at most 20 viewers.')
  }
  return [...handles]
}
