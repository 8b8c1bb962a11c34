import {
  WINLOSS_SHORTCUT_KEYS,
  type WinLossLook,
  type WinLossOverlaySettings,
  winLossOverlayDefaults,
} from '#contracts/settings/win-loss-overlay.ts'
import { createHotkeys, HOTKEYS_HEAD, hotkeysSwitch } from '../hotkeys.ts'
import { WIN_LOSS_LOOKS } from '../pictures/win-loss.tsx'
import { color, font, pixels } from '../rows.ts'
import { inSection, type Schema, WIDGET_SIZE } from '../schema.ts'

const source = inSection('winLossOverlay')
const hotkeys = createHotkeys(WINLOSS_SHORTCUT_KEYS, source.read, key => `winLossOverlay.${key}`)

const isFlame = ({ preset }: WinLossLook) => preset === 'flame'
const showsScore = (look: WinLossLook) => !isFlame(look)
const namesSides = (look: WinLossLook) => showsScore(look) && look.preset !== 'form'

const word = <const Path extends keyof WinLossLook>(
  path: Path,
  label: string,
  when: (look: WinLossLook) => boolean,
) =>
  ({
    kind: 'text',
    path,
    label,
    when,
    half: true,
    maxLength: 24,
    placeholder: winLossOverlayDefaults[path],
  }) as const

export const winLoss: Schema<WinLossOverlaySettings> = {
  label: 'Win/Loss',
  ...source,
  defaults: winLossOverlayDefaults,
  preview: { path: '/win-loss?customize', ...WIDGET_SIZE },
  previewsEdits: true,
  onLoad: hotkeys.loadStatus,
  onReset: hotkeys.clearNotes,
  mayClose: hotkeys.checkSaved,
  form: [
    {
      title: 'Look',
      controls: [
        { kind: 'presets', path: 'preset', label: 'Look', hideLabel: true, options: WIN_LOSS_LOOKS },
      ],
    },
    {
      title: 'Words',
      controls: [
        { kind: 'text', path: 'title', label: 'Title', maxLength: 40 },
        {
          kind: 'switch',
          path: 'showTitle',
          label: 'Show title',
          hint: 'Shows the title above the numbers.',
        },
        word('winLabel', 'Win label', namesSides),
        word('lossLabel', 'Loss label', namesSides),
        word('winStreakLabel', 'Win streak label', isFlame),
        word('lossStreakLabel', 'Loss streak label', isFlame),
      ],
    },
    {
      title: 'Style',
      controls: [
        font('Font'),
        pixels('numberSize', 'Number size', 40, 220),
        pixels('labelSize', 'Label size', 10, 40),
        color('textColor', 'Text color'),
        { ...color('winColor', 'Win color'), when: showsScore },
        { ...color('lossColor', 'Loss color'), when: showsScore },
      ],
    },
    {
      title: 'What to show',
      controls: [
        {
          kind: 'switch',
          path: 'showWinRate',
          label: 'Show win rate',
          hint: 'Shows the win rate under the numbers.',
        },
        {
          kind: 'switch',
          path: 'showStreak',
          label: 'Show streak',
          hint: 'Shows the current streak under the numbers.',
          when: showsScore,
        },
      ],
    },
    {
      ...HOTKEYS_HEAD,
      controls: [
        hotkeysSwitch,
        ...hotkeys.boxes({
          keyWin: ['Win key', 'Adds a win.'],
          keyLoss: ['Loss key', 'Adds a loss.'],
          keyUndo: ['Undo last key', 'Takes back the last win or loss.'],
          keyReset: ['Reset key', 'Clears every win and loss.'],
        }),
      ],
    },
  ],
}
