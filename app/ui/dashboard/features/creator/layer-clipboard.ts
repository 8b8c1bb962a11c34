import { type CreatorLayer, collectMediaIdsFromOverlay } from '#contracts/features/creator.ts'

/** Outlives the open design, so that a layer can be carried into another. */
export const clipboard: { layer?: CreatorLayer } = {}

export const mediaOf = (layers: CreatorLayer[]): string[] => [...collectMediaIdsFromOverlay({ layers })]

/** A copy whose file is gone would be pasted without its picture. */
export function forgetCopyOf(deletedMedia: string[]): void {
  if (clipboard.layer && mediaOf([clipboard.layer]).some(id => deletedMedia.includes(id)))
    clipboard.layer = undefined
}
