import type { ChoosePathAudio } from '#contracts/features/choose-path.ts'
import { clamp } from '#contracts/readers.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { SERVER } from '../../../shared/local-server.ts'
import { bindSettings } from '../../frame/saving/bind-settings.ts'
import { createPreview } from '../sound-library/preview.ts'

const PACK_SOUND = /^\/choose-your-path\/assets\/(sounds|levels)\/[\w.~%!$&'()*+,;=:@-]+$/

export const settings = bindSettings('choosePathOverlay')

/** One sound at a time: the level's own replaces the intro. */
const player = createPreview(() => {
  toast('Choose Your Path audio could not start. Check Windows audio permissions.', 'warning')
})

export function handleAudio({ action, url, volume }: ChoosePathAudio): void {
  if (action === 'stop') player.stop()
  else if (action === 'play' && url && PACK_SOUND.test(url)) {
    player.play(SERVER + url, clamp(volume, 0, 100, settings.value.volume))
  }
}

export function setVolume(volume: number): void {
  player.setVolume(volume)
  settings.edit({ volume })
}
