import {
  applyColorway,
  ensureColorwayState,
  factorySlot,
  saveColorway,
} from '../../../../contracts/controller/colorways.ts'
import { syncLegacyColorConfigFromThemeGroups } from '../../../../contracts/controller/theme-groups.ts'
import {
  type ColorwayName,
  type ControllerOverlaySettings,
  type ControllerType,
  controllerOverlayDefaults,
} from '../../../../contracts/settings/controller-overlay.ts'

export type Draft = ControllerOverlaySettings

/** Every edit passes here, so a draft always has six whole colours, every slot, and old zones that mirror them. */
export function complete(section: unknown): Draft {
  return {
    ...ensureColorwayState(syncLegacyColorConfigFromThemeGroups(section)),
    styleMode: 'outline',
  } as Draft
}

export const withColorway = (draft: Draft, type: ControllerType, name: ColorwayName): Draft =>
  complete(applyColorway(draft, type, name))

export const withActiveSlotSaved = (draft: Draft): Draft =>
  complete(saveColorway(draft, draft.controllerType, draft.activeColorway, draft.themeGroups))

/** Resets what the window shows. The other colourways and pads are out of sight, and stay. */
export function reset(draft: Draft): Draft {
  const { colorwayPresets, pressFeedback, finish, showLabel, idleFade } = controllerOverlayDefaults
  const themeGroups =
    colorwayPresets[draft.controllerType]?.[draft.activeColorway] ?? factorySlot(draft.activeColorway)
  return complete({ ...draft, themeGroups, pressFeedback, finish, showLabel, idleFade })
}
