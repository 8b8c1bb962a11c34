import { choice, clamp, hex, recordOf, textOf } from '../readers.ts'

export const WIN_LOSS_PRESETS = ['simple-wl', 'twin', 'form', 'flame', 'esports', 'flip'] as const
export const WINLOSS_SHORTCUT_KEYS = ['keyWin', 'keyLoss', 'keyUndo', 'keyReset'] as const

/** What the overlay page draws with. */
export interface WinLossLook {
  enabled: boolean
  title: string
  preset: (typeof WIN_LOSS_PRESETS)[number]
  fontFamily: string
  labelSize: number
  numberSize: number
  textColor: string
  winColor: string
  lossColor: string
  winLabel: string
  lossLabel: string
  winStreakLabel: string
  lossStreakLabel: string
  showTitle: boolean
  showWinRate: boolean
  showStreak: boolean
}

export interface WinLossOverlaySettings extends WinLossLook {
  shortcutsEnabled: boolean
  /** Accelerators such as `Ctrl+Alt+K`; an empty one is no hotkey. */
  keyWin: string
  keyLoss: string
  keyUndo: string
  keyReset: string
}

export const winLossOverlayDefaults: WinLossOverlaySettings = {
  enabled: true,
  title: 'Ranked',
  preset: 'twin',
  fontFamily: 'Nunito',
  labelSize: 22,
  numberSize: 96,
  textColor: '#ffffff',
  winColor: '#5ee6a8',
  lossColor: '#ff6b8b',
  winLabel: 'Wins',
  lossLabel: 'Losses',
  winStreakLabel: 'Win streak',
  lossStreakLabel: 'Loss streak',
  showTitle: true,
  showWinRate: true,
  showStreak: true,
  shortcutsEnabled: true,
  keyWin: '',
  keyLoss: '',
  keyUndo: '',
  keyReset: '',
}

export function normalizeWinLossLook(value: unknown): WinLossLook {
  const defaults = winLossOverlayDefaults
  const input = { ...defaults, ...recordOf(value) }
  const label = (text: unknown, fallback: string) => textOf(text).slice(0, 24) || fallback
  return {
    enabled: input.enabled !== false,
    title: textOf(input.title).slice(0, 40),
    preset: choice(input.preset, WIN_LOSS_PRESETS, defaults.preset),
    fontFamily: textOf(input.fontFamily) || defaults.fontFamily,
    labelSize: clamp(input.labelSize, 10, 60, defaults.labelSize),
    numberSize: clamp(input.numberSize, 40, 220, defaults.numberSize),
    textColor: hex(input.textColor, defaults.textColor),
    winColor: hex(input.winColor, defaults.winColor),
    lossColor: hex(input.lossColor, defaults.lossColor),
    winLabel: label(input.winLabel, defaults.winLabel),
    lossLabel: label(input.lossLabel, defaults.lossLabel),
    winStreakLabel: label(input.winStreakLabel, defaults.winStreakLabel),
    lossStreakLabel: label(input.lossStreakLabel, defaults.lossStreakLabel),
    showTitle: input.showTitle !== false,
    showWinRate: input.showWinRate !== false,
    showStreak: input.showStreak !== false,
  }
}
