import './look-editor.css'
import type { ComponentChildren } from 'preact'
import { SOCIALS_RANGES, type SocialsOverlaySettings } from '#contracts/settings/socials-overlay.ts'
import {
  FIXED_ICON_SKINS,
  LAYOUT_TRANSITIONS,
  lookOf,
  OPTION_NAMES,
  type SocialsLook,
  transitionFor,
} from '#contracts/socials/look.ts'
import { shownAccounts } from '#contracts/socials/platforms.ts'
import { ColorField } from '../../shared/controls/color-field.tsx'
import { FontField } from '../../shared/controls/font-field.tsx'
import { type Preset, PresetField } from '../../shared/controls/preset-field.tsx'
import { Segmented } from '../../shared/controls/segmented.tsx'
import { Select } from '../../shared/controls/select.tsx'
import { Slider } from '../../shared/controls/slider.tsx'
import { Switch } from '../../shared/controls/toggles.tsx'
import type { EditorProps } from '../../shared/customize/frame.tsx'
import { THUMBNAIL_HEIGHT, Thumbnail } from './thumbnail.tsx'

const LAYOUT_NOTES = {
  pill: 'Rolling Pill: one small pill that rolls through your accounts.',
  lowerthird: 'Lower Third: a broadcast banner. It reads best with "Follow on {platform}" under Show.',
  dock: 'Icon Dock: every account as an icon; the active one opens to show its handle.',
  island:
    'Island: an icon that stretches out to show the handle, then folds back into the icon between accounts.',
}

const TRANSITION_NOTES: Partial<Record<SocialsLook['layout'], string>> = {
  dock: 'How the handle opens beside the active icon.',
  island: 'How the icon changes when the next account arrives.',
}

const COLOR_KEYS = [
  ['textColor', 'Text color'],
  ['barColor', 'Background'],
  ['borderColor', 'Border'],
  ['iconColor', 'Icons'],
] as const

/** What "Auto" looks like, as solid colours. */
const SKIN_DEFAULTS = {
  brand: { textColor: '#3a3347', barColor: '#dad7e0', borderColor: '#b9b4c4', iconColor: '#3a3347' },
  glass: { textColor: '#ffffff', barColor: '#0e0a18', borderColor: '#4a4658', iconColor: '#ffffff' },
  neon: { textColor: '#f4fbff', barColor: '#07050d', borderColor: '#38e1ff', iconColor: '#38e1ff' },
  esports: { textColor: '#ffffff', barColor: '#0b0b0f', borderColor: '#3a3a48', iconColor: '#ffffff' },
  retro: { textColor: '#6b3f33', barColor: '#efe3d3', borderColor: '#8a5a4a', iconColor: '#fff6ec' },
  mono: { textColor: '#ffffff', barColor: '#0e0c12', borderColor: '#2a2830', iconColor: '#ff6a3d' },
}

function Group({
  title,
  kind = '',
  children,
}: {
  title: string
  kind?: string
  children: ComponentChildren
}) {
  return (
    <fieldset class={`group ${kind}`}>
      <legend>{title}</legend>
      {children}
    </fieldset>
  )
}

export function LookEditor({ draft }: EditorProps<SocialsOverlaySettings>) {
  const look = lookOf(draft.value)
  const { layout, skin } = look
  const hasFixedIcons = FIXED_ICON_SKINS.includes(skin)

  const field = <Key extends keyof SocialsLook>(key: Key) => ({
    value: look[key],
    onChange(value: SocialsLook[Key]) {
      draft.value = { ...draft.value, [key]: value }
    },
  })
  const slider = (key: 'scale' | 'margin' | 'fontSize') => ({
    ...field(key),
    min: SOCIALS_RANGES[key][0],
    max: SOCIALS_RANGES[key][1],
  })

  function tiles<Key extends 'layout' | 'skin'>(key: Key, names: Record<SocialsLook[Key], string>) {
    const presets = Object.entries(names).map(([value, label]) => [
      value,
      { label, picture: <Thumbnail look={{ ...look, [key]: value }} /> },
    ])
    const options = Object.fromEntries(presets) as Record<SocialsLook[Key], Preset>
    return { ...field(key), options, height: THUMBNAIL_HEIGHT, hideLabel: true }
  }

  return (
    <>
      <Group title="Layout" kind="socials-layouts">
        <PresetField label="Layout" hint={LAYOUT_NOTES[layout]} {...tiles('layout', OPTION_NAMES.layouts)} />
      </Group>
      <Group title="Skin">
        <PresetField label="Skin" {...tiles('skin', OPTION_NAMES.skins)} />
      </Group>
      <Group title="Motion">
        <Segmented
          label="Switch accounts with"
          hint={TRANSITION_NOTES[layout] ?? 'Only the motions that suit this layout are listed.'}
          options={LAYOUT_TRANSITIONS[layout].map(value => ({
            value,
            label: OPTION_NAMES.transitions[value],
          }))}
          {...field('transition')}
          value={transitionFor(layout, look.transition)}
        />
        <Switch
          label="Low motion"
          hint="Plain fades only. Use it if the source is slow on stream."
          value={look.motion === 'low'}
          onChange={isLow => field('motion').onChange(isLow ? 'low' : 'full')}
        />
      </Group>
      <Group title="Position and size" kind="socials-positions">
        <Segmented label="Position" hideLabel options={OPTION_NAMES.positions} {...field('position')} />
        <Slider label="Size" unit="%" {...slider('scale')} />
        <Slider label="Edge margin" unit=" px" {...slider('margin')} />
      </Group>
      <Group title="Text and icons">
        <FontField label="Font" {...field('font')} />
        <Slider label="Font size" unit="px" {...slider('fontSize')} />
        <Select label="Show" options={OPTION_NAMES.labelStyles} {...field('labelStyle')} />
        <Segmented
          label="Icon style"
          hint={hasFixedIcons ? `${OPTION_NAMES.skins[skin]} sets its own icons, so this is off.` : undefined}
          disabled={hasFixedIcons}
          options={OPTION_NAMES.iconStyles}
          {...field('iconStyle')}
        />
        {COLOR_KEYS.map(([key, label]) => (
          <div class="half" key={key}>
            <ColorField label={label} auto={SKIN_DEFAULTS[skin][key]} {...field(key)} />
          </div>
        ))}
        <p class="hint">
          Auto uses the skin's own color. Icons colors the one-color icon style, Neon, Retro Tab and Mono.
        </p>
      </Group>
    </>
  )
}

export function SampleNote({ draft }: EditorProps<SocialsOverlaySettings>) {
  if (shownAccounts(draft.value.accounts).length > 0) return null
  return <p class="socials-sample-note">Sample accounts shown. Add yours in Stream Tools.</p>
}
