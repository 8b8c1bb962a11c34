import { clamp, textOf } from '#contracts/readers.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import {
  normalizeSpecialUsers,
  normalizeTtsSettings,
  readTts,
  type TtsSettings,
  type TtsSpecialUser,
  ttsDefaults,
  type VoiceDirectory,
} from '#contracts/settings/tts.ts'
import { tiktokHandle } from '#contracts/tiktok-handle.ts'
import type { ViewerRecord } from '../../engagement/viewers.ts'

export interface TtsConfig extends Omit<TtsSettings, 'volume' | 'commentFilter'> {
  /** Nothing is read under any other word than "all" and "dot". */
  commentFilter: string
}

/** The file may have been edited by hand, or be from the time when the overlay's section ruled speech. */
export function getConfig({ tts, ttsOverlay }: Partial<Settings>, voices: VoiceDirectory): TtsConfig {
  const { enabled, language, randomVoice, spam } = normalizeTtsSettings(tts, voices)
  const cooldown = ttsOverlay?.cooldownSeconds || ttsDefaults.spam.userCooldown
  const queueLength = ttsOverlay?.queueLimit || ttsDefaults.spam.maxQueueLength
  return {
    enabled: tts ? enabled : ttsOverlay?.enabled !== false,
    language,
    voice: textOf(tts?.voice) || ttsDefaults.voice,
    randomVoice,
    commentFilter: tts?.commentFilter || ttsOverlay?.triggerMode || ttsDefaults.commentFilter,
    spam: {
      ...spam,
      userCooldown: clamp(tts?.spam?.userCooldown, 0, 3600, cooldown),
      maxQueueLength: clamp(tts?.spam?.maxQueueLength, 1, 50, queueLength),
    },
    permissions: readTts(tts).permissions,
    specialUsers: normalizeSpecialUsers(tts?.specialUsers, voices),
  }
}

export function specialUserFor(config: TtsConfig, viewer: ViewerRecord): TtsSpecialUser | undefined {
  if (viewer.platform !== 'tiktok') return undefined
  const handle = tiktokHandle(viewer.canonicalUsername)
  return config.specialUsers.find(user => user.username === handle)
}
