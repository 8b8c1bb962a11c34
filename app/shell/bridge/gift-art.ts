import { extname, join } from 'node:path'
import type { GiftArtResult } from '#contracts/bridge.ts'
import type { CatalogGift } from '#contracts/features/catalog.ts'
import { readUpTo } from '#core/read-up-to.ts'
import type { BrowserWindow, Dialog } from '#desktop/index.ts'
import { saveFile } from './save-file.ts'

const MAX_GIFT_ART_BYTES = 15 * 1024 * 1024
const DOWNLOAD_TIMEOUT_MS = 15_000
const IMAGE_EXTENSIONS = ['.png', '.jpg', '.jpeg', '.webp', '.gif']
const NO_PICTURE = 'The image server sent no picture.'
const TOO_LARGE = 'Gift art is too large to download.'

export interface GiftArtServices {
  getGift(giftId: string): CatalogGift | null
  dialog: Pick<Dialog, 'showSaveDialog'>
  downloadsFolder: string
}

function readImageUrl(gift: CatalogGift): URL {
  if (!gift.imageUrl) throw new Error('This gift does not have art to download.')
  const url = URL.parse(gift.imageUrl)
  if (!url) throw new Error('This gift has an invalid image URL.')
  if (!/^https?:$/.test(url.protocol)) throw new Error('This gift has an unsupported image URL.')
  return url
}

const imageExtension = (path: string) => IMAGE_EXTENSIONS.find(known => known === extname(path).toLowerCase())

function extensionFor(url: URL): string {
  return imageExtension(url.pathname)?.replace('jpeg', 'jpg') ?? '.png'
}

function safeFilePart(text: string): string {
  const safe = text.replace(/[^\w.-]+/g, '-').replace(/^-+|-+$/g, '')
  return safe.slice(0, 80) || 'gift'
}

async function fetchGiftImage(url: URL): Promise<Buffer> {
  const response = await fetch(url, { signal: AbortSignal.timeout(DOWNLOAD_TIMEOUT_MS) })
  if (!response.ok) throw new Error(`Image server returned ${response.status}`)
  // Some servers answer with a page that says that the picture is gone, and call that a success.
  if (response.headers.get('content-type')?.startsWith('text/')) throw new Error(NO_PICTURE)
  const bytes = await readUpTo(response, MAX_GIFT_ART_BYTES)
  if (!bytes) throw new Error(TOO_LARGE)
  return bytes
}

/** Saves a gift's picture where the streamer wants it. Each way it can fail is a sentence for the streamer. */
export function createGiftArtSaver({ getGift, dialog, downloadsFolder }: GiftArtServices) {
  let isSaving = false

  return async function saveGiftArt(owner: BrowserWindow, giftId: string): Promise<GiftArtResult> {
    if (isSaving) throw new Error('Another gift download is already running.')
    const gift = getGift(giftId)
    if (!gift) throw new Error('Gift not found.')
    const url = readImageUrl(gift)
    const extension = extensionFor(url)
    const fileName = `${safeFilePart(gift.id)}-${safeFilePart(gift.name)}${extension}`
    const { canceled, filePath: chosen } = await dialog.showSaveDialog(owner, {
      title: 'Save Gift Art',
      buttonLabel: 'Save Gift Art',
      defaultPath: join(downloadsFolder, fileName),
      filters: [
        { name: 'Images', extensions: ['png', 'jpg', 'jpeg', 'webp', 'gif'] },
        { name: 'All Files', extensions: ['*'] },
      ],
    })
    if (canceled || !chosen) return { status: 'canceled', name: gift.name }

    isSaving = true
    try {
      const isComplete = imageExtension(chosen) !== undefined
      const filePath = isComplete ? chosen : chosen + extension
      // The dialog asked about replacing the name that was chosen, not the one that we make of it.
      await saveFile(filePath, await fetchGiftImage(url), isComplete ? 'w' : 'wx')
      return { status: 'ok', giftId: gift.id, name: gift.name, filePath }
    } finally {
      isSaving = false
    }
  }
}
