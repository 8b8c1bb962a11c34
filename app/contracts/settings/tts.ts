import { choice, clamp, flag, isRecord, type JsonRecord, recordOf, textOf } from '../readers.ts'
import { isTikTokHandle, tiktokHandle } from '../tiktok-handle.ts'
import type { UserPermissions } from '../viewer-roles.ts'
import { normalizeUserPermissions, userPermissionsDefaults } from './user-permissions.ts'

export const SPECIAL_USER_LIMIT = 100

/** A viewer with a rule of their own. */
export interface TtsSpecialUser {
  username: string
  /** True lets the viewer past every other permission, false keeps them out. */
  allowed: boolean
  /** A voice id, or `default` for the voice that everybody has. */
  voice: string
}

export interface TtsSpamSettings {
  /** Seconds between two spoken lines of one viewer. */
  userCooldown: number
  maxQueueLength: number
  maxCommentLength: number
  filterLetterSpam: boolean
  filterMentions: boolean
  filterCommands: boolean
}

export interface TtsSettings {
  enabled: boolean
  language: string
  voice: string
  randomVoice: boolean
  volume: number
  /** Whether every line is read or only those that begin with a dot. */
  commentFilter: 'all' | 'dot'
  permissions: UserPermissions
  spam: TtsSpamSettings
  specialUsers: TtsSpecialUser[]
}

export const ttsDefaults: TtsSettings = {
  enabled: false,
  language: 'en-us',
  voice: 'Luna',
  randomVoice: false,
  volume: 80,
  commentFilter: 'dot',
  permissions: userPermissionsDefaults,
  spam: {
    userCooldown: 5,
    maxQueueLength: 10,
    maxCommentLength: 300,
    filterLetterSpam: true,
    filterMentions: false,
    filterCommands: false,
  },
  specialUsers: [],
}

/** Without a record of who may speak, everybody may. */
export function readTts(section: unknown): JsonRecord & Pick<TtsSettings, 'permissions'> {
  const stored = recordOf(section)
  const permissions = isRecord(stored.permissions) ? stored.permissions : { allUsers: true }
  // What the record lacks is refused. One from the settings store lacks nothing: defaults have filled its gaps.
  const granted = (name: keyof UserPermissions) => permissions[name] === true
  return {
    ...stored,
    permissions: {
      ...normalizeUserPermissions(permissions),
      subscribers: granted('subscribers'),
      moderators: granted('moderators'),
      topGifters: granted('topGifters'),
    },
  }
}

/** What the voice engines know. */
export interface VoiceDirectory {
  isKnownVoice: (voiceId: string) => boolean
  /** The code as the engines list it, or an empty text. */
  normalizeLanguageCode: (code: string) => string
}

/** `specialUsers` is there only when the input has it: a form without the list must not empty it. */
export type TtsSettingsPatch = Omit<TtsSettings, 'specialUsers'> & Partial<TtsSettings>

export function normalizeTtsSettings(value: unknown, voices: VoiceDirectory): TtsSettingsPatch {
  const given = recordOf(value)
  const voice = textOf(given.voice)
  return {
    enabled: flag(given.enabled, ttsDefaults.enabled),
    language: voices.normalizeLanguageCode(textOf(given.language)) || ttsDefaults.language,
    voice: voices.isKnownVoice(voice) ? voice : ttsDefaults.voice,
    randomVoice: flag(given.randomVoice, ttsDefaults.randomVoice),
    volume: clamp(given.volume, 0, 100, ttsDefaults.volume),
    commentFilter: choice(given.commentFilter, ['all', 'dot'], ttsDefaults.commentFilter),
    permissions: normalizeUserPermissions(given.permissions),
    spam: normalizeSpam(given.spam),
    ...('specialUsers' in given && { specialUsers: normalizeSpecialUsers(given.specialUsers, voices) }),
  }
}

function normalizeSpam(value: unknown): TtsSpamSettings {
  const given = recordOf(value)
  const defaults = ttsDefaults.spam
  return {
    userCooldown: clamp(given.userCooldown, 0, 3600, defaults.userCooldown),
    maxQueueLength: clamp(given.maxQueueLength, 1, 50, defaults.maxQueueLength),
    maxCommentLength: clamp(given.maxCommentLength, 1, 500, defaults.maxCommentLength),
    filterLetterSpam: flag(given.filterLetterSpam, defaults.filterLetterSpam),
    filterMentions: flag(given.filterMentions, defaults.filterMentions),
    filterCommands: flag(given.filterCommands, defaults.filterCommands),
  }
}

/** The first entry of a viewer counts. */
export function normalizeSpecialUsers(
  value: unknown,
  { isKnownVoice }: Pick<VoiceDirectory, 'isKnownVoice'>,
): TtsSpecialUser[] {
  const users = new Map<string, TtsSpecialUser>()
  for (const entry of Array.isArray(value) ? value : []) {
    if (users.size === SPECIAL_USER_LIMIT) break
    if (!isRecord(entry)) continue
    const username = tiktokHandle(textOf(entry.username))
    if (!isTikTokHandle(username) || users.has(username)) continue
    const voice = textOf(entry.voice)
    users.set(username, {
      username,
      allowed: entry.allowed === true,
      voice: isKnownVoice(voice) ? voice : 'default',
    })
  }
  return [...users.values()]
}
