import {
  applyColorway,
  ensureColorwayState,
  factorySlot,
  saveColorway,
} from '#contracts/controller/colorways.ts'
import { syncLegacyColorConfigFromThemeGroups } from '#contracts/controller/theme-groups.ts'
import {
  type ColorwayName,
  type ControllerOverlaySettings,
  type ControllerType,
  controllerOverlayDefaults,
} from '#contracts/settings/controller-overlay.ts'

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

/**
 * The dashboard changes the pad and leaves the colours, so the window may open with those of another pad. Unless they
 * were edited, they are none of this pad's own.
 */
export function withActiveSlotSaved(draft: Draft, unedited: Draft): Draft {
  const { controllerType, activeColorway, themeGroups } = draft
  if (JSON.stringify(themeGroups) === JSON.stringify(unedited.themeGroups)) return draft
  return complete(saveColorway(draft, controllerType, activeColorway, themeGroups))
}

/** Resets what the window shows. The other colourways and pads are out of sight, and stay. */
export function reset(draft: Draft): Draft {
  const { colorwayPresets, pressFeedback, finish, showLabel, idleFade } = controllerOverlayDefaults
  const themeGroups =
    colorwayPresets[draft.controllerType]?.[draft.activeColorway] ?? factorySlot(draft.activeColorway)
  return complete({ ...draft, themeGroups, pressFeedback, finish, showLabel, idleFade })
}
