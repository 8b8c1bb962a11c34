export const WIN_LOSS_PRESETS = ['simple-wl', 'twin', 'form', 'flame', 'esports', 'flip'] as const

export interface WinLossOverlaySettings {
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
