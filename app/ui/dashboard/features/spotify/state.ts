import { signal } from '@preact/signals'
import type { SpotifyPublicState } from '#contracts/engagement.ts'
import { CALM_STATUS } from '#contracts/features/spotify.ts'
import { bindSettings } from '../../frame/saving/bind-settings.ts'

export const spotifySettings = bindSettings('spotify')

/** Undefined until the local server has greeted us. */
export const spotifyState = signal<SpotifyPublicState | undefined>(undefined)

export const isCalm = ({ status }: SpotifyPublicState) => Object.values(CALM_STATUS).includes(status)
