import { randomBytes } from 'node:crypto'
import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { extname, join } from 'node:path'
import { compactText } from '#contracts/aliases.ts'
import {
  type CreatorMedia,
  collectMediaIdsFromOverlay,
  MAX_GIF_BYTES,
  MAX_NAME_LENGTH,
  MAX_PICTURE_BYTES,
  mediaFilePath,
  readMediaId,
} from '#contracts/features/creator.ts'
import { atomicWrite } from '../files/atomic-write.ts'
import { DATA_DIR } from '../paths.ts'
import { extensionFromUrlOrName } from '../sounds/audio-file.ts'
import { fileBase } from '../sounds/sound-name.ts'
import { tolerate } from '../tolerate.ts'
import type { OverlayStore } from './overlays.ts'

export const MEDIA_DIR = join(DATA_DIR, 'creator-media')
export const MEDIA_TOO_LARGE = 'Media file is too large.'
const TYPE_NOT_ALLOWED = 'Media file type is not allowed.'

const JPEG = { mime: 'image/jpeg', maxBytes: MAX_PICTURE_BYTES, start: /^\xff\xd8\xff/ }
const FORMATS = new Map([
  ['.png', { mime: 'image/png', maxBytes: MAX_PICTURE_BYTES, start: /^\x89PNG/ }],
  ['.jpg', JPEG],
  ['.jpeg', JPEG],
  ['.webp', { mime: 'image/webp', maxBytes: MAX_PICTURE_BYTES, start: /^RIFF.{4}WEBP/s }],
  ['.gif', { mime: 'image/gif', maxBytes: MAX_GIF_BYTES, start: /^GIF8[79]a/ }],
])
const DECLARED_TYPES = /^(|image\/(png|jpe?g|webp|gif)|application\/octet-stream)$/
const LEAVES_FOLDER = /(^|[/\\])\.\.[/\\]/

interface MediaUpload {
  bytes: Buffer
  fileName: string
  name: string
  contentType: string
}

function problemOf({ bytes, fileName, name, contentType }: MediaUpload): string | undefined {
  const format = FORMATS.get(extensionFromUrlOrName(fileName))
  if (!format) return TYPE_NOT_ALLOWED
  if (bytes.length > format.maxBytes) return MEDIA_TOO_LARGE
  if (!DECLARED_TYPES.test(contentType.split(';')[0]!.trim().toLowerCase())) return TYPE_NOT_ALLOWED
  if (!format.start.test(bytes.toString('latin1', 0, 12)))
    return 'Media file type does not match its contents.'
  if (LEAVES_FOLDER.test(fileName) || LEAVES_FOLDER.test(name)) return 'Media file name is not allowed.'
  return undefined
}

/** Uploaded pictures. Their files are all that is kept of them. */
export function createMedia({ overlays, wallNow }: { overlays: OverlayStore; wallNow(): number }) {
  /** The path comes from the folder's listing, never from the caller. */
  function findFile(mediaId: unknown): { path: string; type: string } | undefined {
    const id = readMediaId(mediaId)
    if (!id) return undefined
    mkdirSync(MEDIA_DIR, { recursive: true, mode: 0o700 })
    const name = readdirSync(MEDIA_DIR).find(entry => entry.startsWith(`${id}-`)) ?? ''
    const format = FORMATS.get(extname(name).toLowerCase())
    return format && { path: join(MEDIA_DIR, name), type: format.mime }
  }

  return {
    findFile,

    saveUpload(upload: MediaUpload): { media: CreatorMedia } | { problem: string } {
      const problem = problemOf(upload)
      if (problem) return { problem }
      const extension = extensionFromUrlOrName(upload.fileName)
      const name = compactText(upload.name || upload.fileName).slice(0, MAX_NAME_LENGTH) || 'Media'
      const id = `media_${wallNow()}_${randomBytes(6).toString('hex')}`
      atomicWrite(join(MEDIA_DIR, `${id}-${fileBase(name, 'media')}${extension}`), upload.bytes)
      const kind = extension === '.gif' ? 'gif' : 'image'
      const { mime } = FORMATS.get(extension)!
      return {
        media: { id, name, kind, mime, url: mediaFilePath(id), createdAt: new Date(wallNow()).toISOString() },
      }
    },

    /** Deletes those of the files that no stored item names. Never throws. */
    cleanupUnreferencedMediaIds(ids: Set<string>): void {
      if (ids.size === 0) return
      tolerate('looking for unused pictures', () => {
        const named = new Set(overlays.listOverlays().flatMap(item => [...collectMediaIdsFromOverlay(item)]))
        for (const id of ids) {
          const file = named.has(id) ? undefined : findFile(id)
          if (file) tolerate('deleting an unused picture', () => rmSync(file.path))
        }
      })
    },
  }
}
