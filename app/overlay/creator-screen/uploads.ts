import type { CreatorOverlay } from '#contracts/features/creator.ts'
import { mediaUrlForImage } from '../shared/creator/draw-layer.ts'

/** Where the page has them, by their address. */
const copies = new Map<string, string>()

/**
 * The server forbids browsers to keep uploads, so each alert would load its pictures again, and hundreds of megabytes of
 * them would wait to be cleared away.
 */
export async function keepUploads(overlays: readonly CreatorOverlay[]): Promise<void> {
  const layers = overlays.flatMap(overlay => overlay.layers)
  const addresses = new Set(layers.map(layer => mediaUrlForImage(layer?.image, location.origin)))
  addresses.delete('')
  for (const [address, copy] of copies) {
    if (addresses.has(address)) continue
    copies.delete(address)
    URL.revokeObjectURL(copy)
  }
  for (const address of addresses) {
    if (copies.has(address)) continue
    const response = await fetch(address)
    const picture = await response.blob()
    // Another change may have brought it meanwhile.
    if (response.ok && !copies.has(address)) copies.set(address, URL.createObjectURL(picture))
  }
}

/** Before the browser has begun to load what the pictures name. */
export function showCopies(pictures: Iterable<HTMLImageElement>): void {
  for (const picture of pictures) {
    const copy = copies.get(picture.src)
    if (copy) picture.src = copy
  }
}
