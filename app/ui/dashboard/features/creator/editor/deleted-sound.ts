import type { LayerAudio } from '#contracts/features/creator.ts'
import { findSound } from '../../sound-library/library.ts'

/** A layer keeps the name of a sound that has left the library. */
export const isSoundDeleted = (audio: LayerAudio | undefined): boolean =>
  Boolean(audio?.id && !findSound(audio.id))
