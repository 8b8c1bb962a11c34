import {
  COUNTER_SHORTCUT_KEYS,
  type CounterOverlaySettings,
  counterOverlayDefaults,
} from '#contracts/settings/counter-overlay.ts'
import { createHotkeys, HOTKEYS_HEAD, hotkeysSwitch } from '../hotkeys.ts'
import { COUNTER_LOOKS } from '../pictures/counter.tsx'
import { color, font, pixels } from '../rows.ts'
import { inSection, type Schema, WIDGET_SIZE } from '../schema.ts'

const source = inSection('counterOverlay')
const hotkeys = createHotkeys(COUNTER_SHORTCUT_KEYS, source.read, key => `counterOverlay.${key}`)

export const counter: Schema<CounterOverlaySettings> = {
  label: 'Counter',
  ...source,
  defaults: counterOverlayDefaults,
  preview: { path: '/counter?customize', ...WIDGET_SIZE },
  previewsEdits: true,
  onLoad: hotkeys.loadStatus,
  onReset: hotkeys.clearNotes,
  mayClose: hotkeys.checkSaved,
  form: [
    {
      title: 'Look',
      controls: [{ kind: 'presets', path: 'preset', label: 'Look', hideLabel: true, options: COUNTER_LOOKS }],
    },
    {
      title: 'Words and numbers',
      controls: [
        { kind: 'text', path: 'title', label: 'Title', maxLength: 40 },
        { kind: 'switch', path: 'showTitle', label: 'Show title', hint: 'Shows the title above the number.' },
        {
          kind: 'number',
          path: 'goal',
          label: 'Goal',
          min: 1,
          max: 999999,
          when: ({ preset }) => preset === 'goal',
        },
      ],
    },
    {
      title: 'Style',
      controls: [
        font('Font'),
        pixels('numberSize', 'Number size', 40, 260),
        pixels('titleSize', 'Title size', 10, 80),
        color('numberColor', 'Number color'),
        color('titleColor', 'Title color'),
        { ...color('accentColor', 'Accent color'), when: ({ preset }) => preset !== 'simple' },
      ],
    },
    {
      ...HOTKEYS_HEAD,
      controls: [
        hotkeysSwitch,
        { kind: 'number', path: 'step', label: 'How much each press adds', min: 1, max: 1000 },
        ...hotkeys.boxes({
          keyUp: ['Add key', 'Adds to the count.'],
          keyDown: ['Take away key', 'Takes away from the count.'],
          keyReset: ['Reset key', 'Sets the count back to zero.'],
        }),
      ],
    },
  ],
}
