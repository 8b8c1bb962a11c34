import { signal } from '@preact/signals'
import type { SpotifyPublicState } from '#contracts/engagement.ts'
import { bindSettings } from '../../frame/saving/bind-settings.ts'

export const spotifySettings = bindSettings('spotify')

/** Undefined until the local server has greeted us. */
export const spotifyState = signal<SpotifyPublicState | undefined>(undefined)
