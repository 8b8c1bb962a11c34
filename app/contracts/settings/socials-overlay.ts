/*
 * Reads the socials overlay's section from an unknown value into complete settings.
 * `normalizeSocialsOverlay` pulls the fields through small readers, and the accounts through a
 * list reader of their own. Numbers out of range are clamped without a report, whereas an unknown
 * option, a malformed colour or an unusable platform goes to `refuse`. With `onDropped` that
 * reports the problem and reading goes on with what is left or a fallback; without it the first
 * problem throws. The option lists feed both the types and the checks.
 */
import { clampInteger, isRecord, type JsonRecord, recordOf, textOf } from '../readers.ts'
import { type DropOptions, type OnDropped, refuse } from './validation-error.ts'

export const SOCIALS_OPTIONS = {
  layouts: ['pill', 'lowerthird', 'dock', 'island'],
  skins: ['glass', 'brand', 'neon', 'esports', 'retro', 'mono'],
  transitions: ['fade', 'slide', 'roll', 'flip', 'pop', 'wipe'],
  positions: [
    'topLeft',
    'topCenter',
    'topRight',
    'middleLeft',
    'center',
    'middleRight',
    'bottomLeft',
    'bottomCenter',
    'bottomRight',
  ],
  modes: ['always', 'interval', 'pulse'],
  labelStyles: ['handle', 'platformHandle', 'followOn'],
  iconStyles: ['brand', 'mono'],
  motions: ['full', 'low'],
} as const

/**
 * The union of one list's entries, so a value added to `SOCIALS_OPTIONS` is allowed by the type
 * and by `readOption` at once.
 */
type Option<List extends keyof typeof SOCIALS_OPTIONS> = (typeof SOCIALS_OPTIONS)[List][number]

export interface SocialAccount {
  /** Not only the platforms known here: a newer release may have saved others. */
  platform: string
  handle: string
  label: string
  enabled: boolean
}

export interface SocialsOverlaySettings {
  enabled: boolean
  layout: Option<'layouts'>
  skin: Option<'skins'>
  transition: Option<'transitions'>
  position: Option<'positions'>
  /** Per cent. */
  scale: number
  margin: number
  font: string
  fontSize: number
  labelStyle: Option<'labelStyles'>
  iconStyle: Option<'iconStyles'>
  /** An empty colour leaves it to the skin. */
  textColor: string
  barColor: string
  borderColor: string
  iconColor: string
  motion: Option<'motions'>
  presence: { mode: Option<'modes'>; waitMinutes: number; holdSeconds: number; startDelaySeconds: number }
  accounts: SocialAccount[]
}

export const socialsOverlayDefaults: SocialsOverlaySettings = {
  enabled: true,
  layout: 'pill',
  skin: 'brand',
  transition: 'roll',
  position: 'bottomLeft',
  scale: 100,
  margin: 32,
  font: 'nunito',
  fontSize: 24,
  labelStyle: 'handle',
  iconStyle: 'brand',
  textColor: '',
  barColor: '',
  borderColor: '',
  iconColor: '',
  motion: 'full',
  presence: { mode: 'interval', waitMinutes: 2, holdSeconds: 4, startDelaySeconds: 30 },
  accounts: [],
}

/**
 * Both ends are allowed. Each key is also the name of the setting, since `whole` looks up the
 * range and the value with the same key.
 */
export const SOCIALS_RANGES = {
  scale: [50, 200],
  margin: [0, 120],
  fontSize: [14, 48],
  waitMinutes: [1, 30],
  holdSeconds: [2, 15],
  startDelaySeconds: [0, 300],
} as const
export const SOCIALS_MAX_ACCOUNTS = 24
export const SOCIALS_HANDLE_MAX = 40
export const SOCIALS_LABEL_MAX = 24

/** One line of text that is safe to show: no control or invisible characters, no markup. Counts whole characters. */
export function socialsClean(value: unknown, limit: number): string {
  // Line breaks and tabs are control characters, so they vanish here before blanks are collapsed:
  // two words parted only by a line break run together. A no-break space survives this step and is
  // folded into a plain one by the next.
  const text = String(value ?? '')
    .replace(/[\p{Cc}\p{Cf}<>]/gu, '')
    .replace(/\s+/g, ' ')
    .trim()
  // Spreading splits by code point, so an emoji made of two UTF-16 units is not cut in half.
  return [...text].slice(0, limit).join('')
}

function readRecord(value: unknown, name: string, onDropped?: OnDropped): JsonRecord {
  if (isRecord(value)) return value
  refuse(`${name} must be an object.`, onDropped)
  return {}
}

/**
 * Matches exactly, so `Pill` is refused where `pill` is accepted. A missing or null value takes
 * the fallback without a report.
 */
function readOption<const T>(
  source: JsonRecord,
  key: string,
  options: readonly T[],
  fallback: T,
  onDropped?: OnDropped,
): T {
  const value = source[key]
  if (options.includes(value as T)) return value as T
  if (value !== undefined && value !== null) refuse(`socialsOverlay.${key} is not supported.`, onDropped)
  return fallback
}

/**
 * A falsy value means no colour of its own and is not reported; `#EC4899` is stored as `#ec4899`.
 */
function readColor(value: unknown, key: string, onDropped?: OnDropped): string {
  if (typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value)) return value.toLowerCase()
  if (value) refuse(`socialsOverlay.${key} must be a #RRGGBB color.`, onDropped)
  return ''
}

/** One account a platform. */
export function normalizeSocialsAccounts(value: unknown, { onDropped }: DropOptions = {}): SocialAccount[] {
  if (!Array.isArray(value)) {
    if (value !== undefined && value !== null) refuse('socialsOverlay.accounts must be an array.', onDropped)
    return []
  }
  // With a handler the list is cut, not discarded: of 25 entries the first 24 are still read.
  if (value.length > SOCIALS_MAX_ACCOUNTS) {
    refuse(`Socials can hold at most ${SOCIALS_MAX_ACCOUNTS} accounts.`, onDropped)
  }
  const accounts = new Map<string, SocialAccount>()
  for (const [index, entry] of value.slice(0, SOCIALS_MAX_ACCOUNTS).entries()) {
    const account = recordOf(entry)
    // Numbered by position in the given list, so entries dropped earlier do not shift the number.
    const name = `Socials account ${index + 1}`
    const platform = typeof account.platform === 'string' ? account.platform.trim() : ''
    // Capitals are refused, not lowered: `TikTok` fails, while `tiktok` with blanks around it
    // passes once trimmed.
    if (!/^[a-z0-9]{1,24}$/.test(platform)) {
      refuse(`${name} needs a platform.`, onDropped)
      continue
    }
    // Only accounts already kept count, so the first one wins, and one skipped for its empty
    // handle leaves the platform free for a later entry.
    if (accounts.has(platform)) {
      refuse(`${name} repeats a platform.`, onDropped)
      continue
    }
    const handle = socialsClean(account.handle, SOCIALS_HANDLE_MAX)
    // The cut handle differs from the uncut one only if something was lost. There is no
    // `continue`: with a handler the shortened handle is kept.
    if (handle !== socialsClean(account.handle, Infinity)) {
      refuse(`${name} has a handle longer than ${SOCIALS_HANDLE_MAX} characters.`, onDropped)
    }
    // Skipped without a report, so a blank handle does not make a save fail.
    if (!handle) continue
    const label = socialsClean(account.label, SOCIALS_LABEL_MAX)
    accounts.set(platform, { platform, handle, label, enabled: account.enabled !== false })
  }
  return [...accounts.values()]
}

export function normalizeSocialsOverlay(
  value: unknown = {},
  { onDropped }: DropOptions = {},
): SocialsOverlaySettings {
  const source = readRecord(value, 'socialsOverlay', onDropped)
  // Null counts as absent here, while a null `value` is refused above, since only undefined
  // triggers the parameter's default.
  const presence = readRecord(source.presence ?? {}, 'socialsOverlay.presence', onDropped)
  const defaults = socialsOverlayDefaults
  const whole = (from: JsonRecord, key: keyof typeof SOCIALS_RANGES, fallback: number) => {
    const [min, max] = SOCIALS_RANGES[key]
    return clampInteger(from[key], min, max, fallback)
  }
  const color = (key: string) => readColor(source[key], key, onDropped)
  const { layouts, skins, transitions, positions, modes, labelStyles, iconStyles, motions } = SOCIALS_OPTIONS
  return {
    enabled: source.enabled !== false,
    layout: readOption(source, 'layout', layouts, defaults.layout, onDropped),
    skin: readOption(source, 'skin', skins, defaults.skin, onDropped),
    transition: readOption(source, 'transition', transitions, defaults.transition, onDropped),
    position: readOption(source, 'position', positions, defaults.position, onDropped),
    scale: whole(source, 'scale', defaults.scale),
    margin: whole(source, 'margin', defaults.margin),
    font: textOf(source.font).trim().slice(0, 80) || defaults.font,
    fontSize: whole(source, 'fontSize', defaults.fontSize),
    labelStyle: readOption(source, 'labelStyle', labelStyles, defaults.labelStyle, onDropped),
    iconStyle: readOption(source, 'iconStyle', iconStyles, defaults.iconStyle, onDropped),
    textColor: color('textColor'),
    barColor: color('barColor'),
    borderColor: color('borderColor'),
    iconColor: color('iconColor'),
    motion: readOption(source, 'motion', motions, defaults.motion, onDropped),
    presence: {
      mode: readOption(presence, 'mode', modes, defaults.presence.mode, onDropped),
      waitMinutes: whole(presence, 'waitMinutes', defaults.presence.waitMinutes),
      holdSeconds: whole(presence, 'holdSeconds', defaults.presence.holdSeconds),
      startDelaySeconds: whole(presence, 'startDelaySeconds', defaults.presence.startDelaySeconds),
    },
    accounts: normalizeSocialsAccounts(source.accounts, { onDropped }),
  }
}
