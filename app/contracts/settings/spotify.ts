import { clampInteger, isRecord, type JsonRecord, recordOf, textOf } from '../readers.ts'
import { normalizeAllowedRoles, type UserPermissions, type ViewerRole } from '../viewer-roles.ts'
import { normalizeUserPermissions, userPermissionsDefaults } from './user-permissions.ts'
import { validationError } from './validation-error.ts'

export interface SongRequestSettings {
  playEnabled: boolean
  skipEnabled: boolean
  allowSkipRequestedTracks: boolean
  allowExplicit: boolean
  maxQueueLength: number
  maxPerUser: number
  displayOverlayPermanently: boolean
  permissions: UserPermissions
  /** The older form of `permissions`, written along for releases that know no other. */
  allowedRoles: Record<ViewerRole, boolean>
}

export interface SpotifySettings {
  clientId: string
  songRequests: SongRequestSettings
}

export const spotifyDefaults: SpotifySettings = {
  clientId: '',
  songRequests: {
    playEnabled: true,
    skipEnabled: false,
    allowSkipRequestedTracks: true,
    allowExplicit: true,
    maxQueueLength: 10,
    maxPerUser: 2,
    displayOverlayPermanently: true,
    permissions: userPermissionsDefaults,
    allowedRoles: rolesOf(userPermissionsDefaults),
  },
}

type Audience = Pick<SongRequestSettings, 'permissions' | 'allowedRoles'>

const readFields: {
  [Field in Exclude<keyof SongRequestSettings, keyof Audience>]: (
    value: unknown,
  ) => SongRequestSettings[Field]
} = {
  playEnabled: value => value !== false,
  skipEnabled: value => value === true,
  allowSkipRequestedTracks: value => value !== false,
  allowExplicit: value => value !== false,
  maxQueueLength: value => clampInteger(value, 1, 10, spotifyDefaults.songRequests.maxQueueLength),
  maxPerUser: value => clampInteger(value, 1, 10, spotifyDefaults.songRequests.maxPerUser),
  displayOverlayPermanently: value => value !== false,
}

/** Reads a patch of the section: what it leaves out stays as it is stored. */
export function normalizeSpotifySettings(value: unknown): JsonRecord {
  if (!isRecord(value)) throw validationError('Invalid Spotify songRequests')
  return {
    ...value,
    ...('clientId' in value && { clientId: textOf(value.clientId).trim().slice(0, 140) }),
    ...('songRequests' in value && { songRequests: normalizeSongRequests(value.songRequests) }),
  }
}

function normalizeSongRequests(value: unknown): Partial<SongRequestSettings> {
  if (!isRecord(value)) throw validationError('Invalid Spotify songRequests')
  const fields = Object.entries(readFields).filter(([field]) => field in value)
  return {
    ...Object.fromEntries(fields.map(([field, read]) => [field, read(value[field])])),
    ...readAudience(value),
  }
}

function readAudience({ permissions, allowedRoles }: JsonRecord): Partial<Audience> {
  if (permissions !== undefined) {
    if (!isRecord(permissions)) throw validationError('Invalid Spotify permissions')
    const audience = normalizeUserPermissions(permissions)
    return { permissions: audience, allowedRoles: rolesOf(audience) }
  }
  if (allowedRoles === undefined) return {}
  if (!isRecord(allowedRoles)) throw validationError('Invalid Spotify allowedRoles')
  const roles = normalizeAllowedRoles(allowedRoles)
  const audience = {
    ...userPermissionsDefaults,
    allUsers: roles.has('all_users'),
    followers: roles.has('followers'),
    subscribers: roles.has('subscribers'),
    moderators: roles.has('mods'),
    teamMembers: roles.has('team_member'),
    topGifters: false,
  }
  return { permissions: audience, allowedRoles: rolesOf(audience) }
}

/** Who may ask for songs once stood in `allowedRoles` alone. */
export function migrateSongRequestRoles(settings: JsonRecord): JsonRecord {
  const spotify = recordOf(settings.spotify)
  const songRequests = recordOf(spotify.songRequests)
  if (!isRecord(songRequests.allowedRoles) || 'permissions' in songRequests) return settings
  const migrated = { ...songRequests, ...readAudience(songRequests) }
  return { ...settings, spotify: { ...spotify, songRequests: migrated } }
}

function rolesOf(permissions: UserPermissions): Record<ViewerRole, boolean> {
  return {
    all_users: permissions.allUsers,
    followers: permissions.followers,
    mods: permissions.moderators,
    subscribers: permissions.subscribers,
    team_member: permissions.teamMembers,
  }
}
