import { type ControllerType, THEME_GROUP_IDS, type ThemeGroupId } from '../settings/controller-overlay.ts'
import type { LegacyZone } from './config.ts'

/** Which art of a pad each theme group colours. */

interface GroupModel {
  assetTargets: readonly string[]
  unsupportedReason?: string
  unsupportedGradientReason?: string
}

export interface ThemeGroupInfo extends GroupModel {
  id: ThemeGroupId
  label: string
  supported: boolean
  supportsGradient: boolean
}

const THEME_GROUP_LABELS: Record<ThemeGroupId, string> = {
  undercarriage: 'Undercarriage',
  shell: 'Controller Shell',
  buttons: 'D-pad / Buttons',
  joysticks: 'Joysticks',
  bumpersTriggers: 'Bumpers / Triggers',
  light: 'Light',
}

const targets = (...assetTargets: string[]): GroupModel => ({ assetTargets })

const CONTROLLER_CUSTOMIZATION_MODELS: Record<ControllerType, Record<ThemeGroupId, GroupModel>> = {
  ps5: {
    undercarriage: targets('ps5-stock-undercarriage'),
    shell: targets('ps5-stock-shell'),
    // They reach their group through their zones.
    buttons: targets(),
    joysticks: targets('ps5-ls-stock', 'ps5-rs-stock'),
    bumpersTriggers: targets('ps5-l1-stock', 'ps5-r1-stock', 'ps5-l2-fill-stock', 'ps5-r2-fill-stock'),
    light: targets('ps5-stock-light'),
  },
  ps4: {
    undercarriage: targets('ps4-bottom-grips', 'ps4-touchpad-stock'),
    shell: targets('ps4-base-image'),
    buttons: targets(
      ...['dup', 'ddown', 'dleft', 'dright', 'cross', 'circle', 'square', 'triangle', 'share', 'options'].map(
        button => `ps4-${button}-stock`,
      ),
    ),
    joysticks: targets('ps4-ls-image', 'ps4-rs-image'),
    bumpersTriggers: targets('ps4-l1-stock', 'ps4-r1-stock', 'ps4-l2-fill-stock', 'ps4-r2-fill-stock'),
    light: { assetTargets: [], unsupportedReason: 'PS4 profile has no customizable light group.' },
  },
  xbox: {
    undercarriage: targets('xbox-stock-undercarriage'),
    shell: targets('xbox-stock-shell'),
    buttons: targets('xbox-dpad-stock', 'xbox-face-buttons-stock'),
    joysticks: targets('xbox-ls-stock', 'xbox-rs-stock'),
    bumpersTriggers: targets('xbox-lb-stock', 'xbox-rb-stock', 'xbox-lt-fill-stock', 'xbox-rt-fill-stock'),
    light: {
      assetTargets: ['xbox-logo-light-stock'],
      unsupportedGradientReason:
        'Gradient is unavailable for the Xbox logo light because its source luminance is preserved.',
    },
  },
}

const LEGACY_ZONE_THEME_GROUP_MAP: Record<LegacyZone, ThemeGroupId> = {
  base: 'shell',
  dpad: 'buttons',
  faceRight: 'buttons',
  light: 'light',
}

export function getThemeGroups(type: ControllerType): ThemeGroupInfo[] {
  return THEME_GROUP_IDS.map(id => {
    const model = CONTROLLER_CUSTOMIZATION_MODELS[type][id]
    const supported = !model.unsupportedReason
    const supportsGradient = supported && !model.unsupportedGradientReason
    return { ...model, id, label: THEME_GROUP_LABELS[id], supported, supportsGradient }
  })
}

export function getCustomizerThemeGroups(type: ControllerType): ThemeGroupInfo[] {
  return getThemeGroups(type).filter(group => group.supported)
}

interface ColoredArt {
  zone?: LegacyZone | null
  lightCoreMode?: string
}

/** Null for art that keeps its own colours. */
export function getStockThemeGroupId(
  type: ControllerType,
  assetId: string,
  asset?: ColoredArt,
): ThemeGroupId | null {
  const groups = getCustomizerThemeGroups(type)
  const ofZone = asset?.zone && LEGACY_ZONE_THEME_GROUP_MAP[asset.zone]
  const group =
    groups.find(group => group.assetTargets.includes(assetId)) ?? groups.find(group => group.id === ofZone)
  return group?.id ?? null
}

export function getStockColorCarrierMode(
  type: ControllerType,
  assetId: string,
  asset?: ColoredArt,
): 'none' | 'preserveLuminance' | 'exact' {
  if (!getStockThemeGroupId(type, assetId, asset)) return 'none'
  return asset?.lightCoreMode === 'preserveLuminance' ? 'preserveLuminance' : 'exact'
}
