import { computed, effect } from '@preact/signals'
import { ask } from '../../../shared/local-server.ts'
import { addLog } from '../../frame/activity/activity-log.tsx'
import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { loadedSettings } from '../../frame/saving/loaded-settings.ts'
import type { OwnTest } from '../../frame/simulate/catalog.ts'
import { OverlayNote, TtsPanel } from './panel.tsx'
import { player, settingsHooks } from './state.ts'

/** As stored: a save is pushed over the same socket as the clips, so none overtakes it. */
const isEnabled = computed(() => loadedSettings.value?.tts?.enabled === true)

effect(() => {
  if (!isEnabled.value) player.stop()
})

/** Said once until a line is heard again: in a busy chat, each one would say the same. */
let isSilenceTold = false

const speakTest: OwnTest = {
  icon: '🔊',
  label: 'Speak a test message',
  hint: 'Reads a short message out loud',
  async run() {
    const { status, problem } = await ask('POST /engagement/test/:type', { type: 'tts' }, {})
    if (problem) return { tone: 'is-warn', text: `Nothing will be heard. ${problem}` }
    return status === 'ok'
      ? {
          tone: 'is-good',
          text: 'A test message is being read out loud. A sound that plays cannot be taken back.',
        }
      : { tone: 'is-warn', text: 'TTS is turned off or busy, so nothing was read.' }
  },
}

export const tts: DashboardModule = {
  panels: { tts: TtsPanel },
  cards: [
    {
      id: 'tts',
      panel: 'tts',
      order: 10,
      name: 'TTS',
      description: 'Dot-triggered text-to-speech queue with cooldowns and browser voice playback.',
      path: '/tts',
      // A small source, which the panel fills wherever it is placed.
      preview: { query: '?preview', shape: { width: 800, height: 450 } },
      toggle: enabledOf('ttsOverlay'),
      simulate: { lead: [], extras: () => [speakTest], showAll: false },
      Controls: OverlayNote,
    },
  ],
  settings: [settingsHooks],
  events: {
    'tts-audio'(clip) {
      isSilenceTold = false
      if (isEnabled.value) player.handleTtsAudio(clip)
    },
    'tts-silence': player.stop,
    'tts-unheard'({ user, problem = 'The voice gave no answer.' }) {
      if (!isSilenceTold) addLog(`🔇 Nobody heard the line of ${user.displayName}. ${problem}`, 'disconnect')
      isSilenceTold = true
    },
  },
}
