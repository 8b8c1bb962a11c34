import type { ChatFeedOverlaySettings } from '#contracts/settings/chat-feed-overlay.ts'
import type { Control } from './form.ts'

/** Checked by the compiler: each of these mistakes must keep a window from being built. */
export const mistakes: Control<ChatFeedOverlaySettings>[] = [
  // @ts-expect-error no such setting
  { kind: 'switch', label: '', hint: '', path: 'shoPfp.nonsense' },
  // @ts-expect-error a group of settings
  { kind: 'color', label: '', path: 'roles.normal' },
  // @ts-expect-error a slider on a boolean
  { kind: 'slider', label: '', min: 0, max: 1, path: 'showPfp' },
  // @ts-expect-error a colour on a choice
  { kind: 'color', label: '', path: 'alignment' },
  // @ts-expect-error a choice that the setting does not have
  { kind: 'select', label: '', path: 'alignment', options: { middle: '' } },
  // @ts-expect-error free text on a choice
  { kind: 'text', label: '', path: 'alignment' },
  // @ts-expect-error a gift whose name would go into a number
  { kind: 'gift', label: '', path: 'font', namePath: 'fontSize', imagePath: 'font' },
]
