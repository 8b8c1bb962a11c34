import { extname } from 'node:path'
import { isRecord, readInteger, textOf } from '#contracts/readers.ts'

export const PACK_ID = 'choose-your-path-vivorovar'

const MAX_PACK_BYTES = 2 * 1024 ** 3
const MAX_ASSET_BYTES = 250 * 1024 ** 2
const MAX_DOORS = 200
const MAX_LEVELS = 200

/** By the name of their folder. */
const KINDS = {
  doors: { name: 'door', extensions: ['.png', '.webp', '.jpg', '.jpeg'] },
  levels: { name: 'level', extensions: ['.mp4', '.webm'] },
  sounds: { name: 'intro sound', extensions: ['.mp3', '.wav', '.m4a', '.ogg'] },
}

export type AssetKind = keyof typeof KINDS

export interface PackAsset {
  id: string
  fileName: string
  bytes: number
  sha256: string
  url: string
}

export interface PackManifest {
  id: typeof PACK_ID
  version: number
  catalogSha256: string
  doors: PackAsset[]
  levels: PackAsset[]
  intro: PackAsset
  totalBytes: number
}

/** A name that stays inside its folder on every system, or nothing. */
export function safeFileName(value: unknown): string | undefined {
  const name = textOf(value).trim()
  const hasBadCharacter = [...name].some(character => character < ' ' || '\\/:*?"<>|'.includes(character))
  return name.length > 180 || hasBadCharacter || /^\.{0,2}$/.test(name) ? undefined : name
}

/** The port counts: on another one, somebody else may answer. */
export function isOnHost(url: URL | null, host: string): boolean {
  return url?.protocol === 'https:' && url.host === URL.parse(`https://${host}`)?.host
}

function readHash(value: unknown): string | undefined {
  const hash = textOf(value).trim().toLowerCase()
  return /^[0-9a-f]{64}$/.test(hash) ? hash : undefined
}

export function validateAsset(raw: unknown, kind: AssetKind, host: string): PackAsset {
  const { name, extensions } = KINDS[kind]
  const invalid = (what: string) => new Error(`Invalid ${name} ${what}`)
  if (!isRecord(raw)) throw invalid('asset')
  const url = URL.parse(textOf(raw.url))
  if (!url) throw invalid('URL')
  const id = textOf(raw.id).trim()
  if (!id || id.length > 100) throw invalid('id')
  const fileName = safeFileName(raw.fileName)
  if (!fileName || !extensions.includes(extname(fileName).toLowerCase())) throw invalid('filename')
  if (!isOnHost(url, host)) throw invalid('host')
  const bytes = readInteger(raw.bytes) ?? 0
  if (bytes < 1 || bytes > MAX_ASSET_BYTES) throw invalid('size')
  const sha256 = readHash(raw.sha256)
  if (!sha256) throw invalid('hash')
  return { id, fileName, bytes, sha256, url: url.href }
}

function isListUpTo(value: unknown, max: number): value is unknown[] {
  return Array.isArray(value) && value.length >= 1 && value.length <= max
}

/** Throws what is wrong with it. `host` is the only one that its files may come from. */
export function validateManifest(raw: unknown, host: string): PackManifest {
  if (!isRecord(raw) || raw.id !== PACK_ID) throw new Error('Invalid pack manifest')
  const version = readInteger(raw.version) ?? 0
  if (version < 1) throw new Error('Invalid pack version')
  const catalogSha256 = readHash(raw.catalogSha256)
  if (!catalogSha256) throw new Error('Invalid catalog hash')
  if (!isListUpTo(raw.doors, MAX_DOORS)) throw new Error('Invalid door catalog')
  if (!isListUpTo(raw.levels, MAX_LEVELS)) throw new Error('Invalid level catalog')

  const doors = raw.doors.map(door => validateAsset(door, 'doors', host))
  const levels = raw.levels.map(level => validateAsset(level, 'levels', host))
  const intro = validateAsset(raw.intro, 'sounds', host)
  const assets = [...doors, ...levels, intro]
  const ids = new Set(assets.map(({ id }) => id))
  // Most file systems that we run on don't tell capitals apart.
  const names = new Set(assets.map(({ fileName }) => fileName.toLowerCase()))
  if (ids.size < assets.length || names.size < assets.length) throw new Error('Duplicate pack asset')
  const totalBytes = assets.reduce((sum, { bytes }) => sum + bytes, 0)
  if (totalBytes > MAX_PACK_BYTES) throw new Error('Pack is too large')
  return { id: PACK_ID, version, catalogSha256, doors, levels, intro, totalBytes }
}

/** In the order in which they are downloaded. */
export function assetsOf({ doors, levels, intro }: PackManifest): Array<PackAsset & { kind: AssetKind }> {
  const ofKind = (kind: AssetKind, assets: PackAsset[]) => assets.map(asset => ({ ...asset, kind }))
  return [...ofKind('doors', doors), ...ofKind('levels', levels), ...ofKind('sounds', [intro])]
}
