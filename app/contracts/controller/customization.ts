/*
 * Works out, for a pad type, which theme groups can be coloured and which can take a gradient. A
 * group counts as supported unless the limits table gives a reason against it, so a new
 * restriction needs just a reason text there. One function returns all groups, the other drops the
 * unsupported ones.
 */
import { type ControllerType, THEME_GROUP_IDS, type ThemeGroupId } from '../settings/controller-overlay.ts'

interface Limits {
  unsupportedReason?: string
  unsupportedGradientReason?: string
}

/** What can be chosen for one theme group of one pad. */
export interface ThemeGroupInfo extends Limits {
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

const LIMITS: Record<ControllerType, Partial<Record<ThemeGroupId, Limits>>> = {
  ps5: {},
  ps4: { light: { unsupportedReason: 'PS4 profile has no customizable light group.' } },
  xbox: {
    light: {
      unsupportedGradientReason:
        'Gradient is unavailable for the Xbox logo light because its source luminance is preserved.',
    },
  },
}

export function getThemeGroups(type: ControllerType): ThemeGroupInfo[] {
  return THEME_GROUP_IDS.map(id => {
    const limits = LIMITS[type][id] ?? {}
    // A missing reason means yes. The PS4 light has one, so both flags are false; the Xbox light
    // has a gradient reason alone, giving true and false.
    const supported = !limits.unsupportedReason
    const supportsGradient = supported && !limits.unsupportedGradientReason
    return { ...limits, id, label: THEME_GROUP_LABELS[id], supported, supportsGradient }
  })
}

export function getCustomizerThemeGroups(type: ControllerType): ThemeGroupInfo[] {
  return getThemeGroups(type).filter(group => group.supported)
}
