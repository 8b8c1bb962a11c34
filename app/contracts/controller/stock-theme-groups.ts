/*
 * Decides which theme group colours a piece of pad art and how that colour is laid on. An asset is
 * looked up by id first and by its zone second; with neither, it stays uncoloured. The carrier
 * mode builds on that answer, so both functions agree on which art is coloured.
 */
import { type ControllerType, THEME_GROUP_IDS, type ThemeGroupId } from '../settings/controller-overlay.ts'
import type { StockAsset } from './pad-profile.ts'

/**
 * D-pad and face buttons had separate zones but share one group. `as const` keeps the values
 * literal, so that a lookup fits `ThemeGroupId`.
 */
export const LEGACY_ZONE_THEME_GROUP_MAP = {
  base: 'shell',
  dpad: 'buttons',
  faceRight: 'buttons',
  light: 'light',
} as const

/** The art that each group colours by name; other art reaches a group through its zone. */
export const ASSET_TARGETS: Record<ControllerType, Record<ThemeGroupId, string[]>> = {
  ps5: {
    undercarriage: ['ps5-stock-undercarriage'],
    shell: ['ps5-stock-shell'],
    buttons: [],
    joysticks: ['ps5-ls-stock', 'ps5-rs-stock'],
    bumpersTriggers: ['ps5-l1-stock', 'ps5-r1-stock', 'ps5-l2-fill-stock', 'ps5-r2-fill-stock'],
    light: ['ps5-stock-light'],
  },
  ps4: {
    undercarriage: ['ps4-bottom-grips', 'ps4-touchpad-stock'],
    shell: ['ps4-base-image'],
    buttons: [
      'ps4-dup-stock',
      'ps4-ddown-stock',
      'ps4-dleft-stock',
      'ps4-dright-stock',
      'ps4-cross-stock',
      'ps4-circle-stock',
      'ps4-square-stock',
      'ps4-triangle-stock',
      'ps4-share-stock',
      'ps4-options-stock',
    ],
    joysticks: ['ps4-ls-image', 'ps4-rs-image'],
    bumpersTriggers: ['ps4-l1-stock', 'ps4-r1-stock', 'ps4-l2-fill-stock', 'ps4-r2-fill-stock'],
    light: [],
  },
  xbox: {
    undercarriage: ['xbox-stock-undercarriage'],
    shell: ['xbox-stock-shell'],
    buttons: ['xbox-dpad-stock', 'xbox-face-buttons-stock'],
    joysticks: ['xbox-ls-stock', 'xbox-rs-stock'],
    bumpersTriggers: ['xbox-lb-stock', 'xbox-rb-stock', 'xbox-lt-fill-stock', 'xbox-rt-fill-stock'],
    light: ['xbox-logo-light-stock'],
  },
}

/** Null for art that keeps its own colours. */
export function getStockThemeGroupId(
  type: ControllerType,
  assetId: string,
  asset: StockAsset,
): ThemeGroupId | null {
  // The id lists win over the zone, and if an id stood in two lists, the group that comes first in
  // `THEME_GROUP_IDS` would win.
  const named = THEME_GROUP_IDS.find(group => ASSET_TARGETS[type][group].includes(assetId))
  // `ps5-dup-stock` is in no list, so its zone `dpad` gives `buttons`. `ps4-ps-stock` has no zone
  // either and gives null.
  return named ?? (asset.zone && LEGACY_ZONE_THEME_GROUP_MAP[asset.zone])
}

/** An `exact` carrier shows the very colour at full intensity, and a gradient can take its place. */
export function getStockColorCarrierMode(
  type: ControllerType,
  assetId: string,
  asset: StockAsset,
): 'none' | 'preserveLuminance' | 'exact' {
  if (!getStockThemeGroupId(type, assetId, asset)) return 'none'
  // Coloured art is exact unless it asks for something else, as the Xbox logo light does.
  return asset.lightCoreMode ?? 'exact'
}
