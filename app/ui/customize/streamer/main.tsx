import { MODE_LABELS, SKINS } from '#contracts/ranks/card-looks.ts'
import { type StreamerCardSettings, streamerCardDefaults } from '#contracts/settings/streamer-card.ts'
import { ColorField } from '../../shared/controls/color-field.tsx'
import { FontField } from '../../shared/controls/font-field.tsx'
import { PresetField } from '../../shared/controls/preset-field.tsx'
import { Segmented } from '../../shared/controls/segmented.tsx'
import { Select } from '../../shared/controls/select.tsx'
import { Slider } from '../../shared/controls/slider.tsx'
import { Switch } from '../../shared/controls/toggles.tsx'
import { type EditorProps, openCustomizeDraft } from '../../shared/customize/frame.tsx'
import { SKIN_PRESETS } from './skin-pictures.tsx'

/** The switch and the player are set on the dashboard's card: neither "Reset" nor "Save" touches them. */
const lookOf = ({ enabled: _enabled, lookup: _lookup, ...look }: StreamerCardSettings) => look

type Look = ReturnType<typeof lookOf>

const CORNERS = { '': "The skin's own", square: 'Square', soft: 'Soft', round: 'Round', pill: 'Pill' }
const RATINGS = { current: 'Current', peak: 'Peak', both: 'Both' }

function ratingOf({ showPeakAsMmr, showCompactPeak }: Look): keyof typeof RATINGS {
  if (showPeakAsMmr) return 'peak'
  return showCompactPeak ? 'both' : 'current'
}

function Editor({ draft }: EditorProps<Look>) {
  const look = draft.value
  const skin = SKINS[look.skin]
  const followsRank = look.skinAccent === 'rank'

  function edit(change: Partial<Look>): void {
    draft.value = { ...draft.value, ...change }
  }
  const field = <Key extends keyof Look>(key: Key) => ({
    value: look[key],
    onChange: (value: Look[Key]) => edit({ [key]: value }),
  })

  return (
    <>
      <fieldset class="group">
        <legend>Rank</legend>
        <Select label="Mode" options={MODE_LABELS} {...field('mode')} />
        <Segmented
          label="MMR"
          hint="The peak is the highest rating that Zintra has read for this mode."
          options={RATINGS}
          value={ratingOf(look)}
          onChange={shown => edit({ showPeakAsMmr: shown === 'peak', showCompactPeak: shown === 'both' })}
        />
      </fieldset>
      <fieldset class="group">
        <legend>Look</legend>
        <PresetField label="Skin" options={SKIN_PRESETS} height={50} {...field('skin')} />
        <Select label="Corners" options={CORNERS} {...field('skinCorners')} />
        <FontField label="Font" {...field('font')} />
        <Slider label="Name size" min={50} max={110} unit="%" {...field('nameScale')} />
      </fieldset>
      <fieldset class="group">
        <legend>Colors</legend>
        <Switch
          label="Accent follows the rank"
          value={followsRank}
          onChange={isOn => edit({ skinAccent: isOn ? 'rank' : '' })}
        />
        {!followsRank && <ColorField label="Accent" auto={skin.accent} {...field('skinAccent')} />}
        <ColorField label="Background" auto={skin.background} {...field('skinBg')} />
        <Slider label="Background opacity" min={0} max={100} unit="%" {...field('skinBgOpacity')} />
        <Slider label="Glow" min={0} max={100} unit="%" {...field('skinGlow')} />
      </fieldset>
    </>
  )
}

openCustomizeDraft<Look>({
  name: 'Rocket League Rank Card',
  defaults: lookOf(streamerCardDefaults),
  read: settings => lookOf(settings.streamerCard),
  write: streamerCard => ({ streamerCard }),
  preview: { path: '/streamer?customize', width: 800, height: 600 },
  texts: { previewTitle: 'Rank Card Preview', previewNote: 'A sample until you look up a player' },
  Editor,
})
