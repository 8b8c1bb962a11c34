import type { ComponentType } from 'preact'
import type { CustomizeId } from '#contracts/customize-windows.ts'
import type { PlacementOverlayId } from '#contracts/features/placement.ts'
import type { PageSettings } from '#contracts/features/settings.ts'
import type { OverlayPath } from '#contracts/overlay-address.ts'
import type { PreviewShape } from '../../../shared/overlay-preview.tsx'
import type { PanelId } from '../navigation.ts'
import type { Stored } from '../saving/use-stored.ts'
import type { SimulateItem } from '../simulate/catalog.ts'
import type { SimulateOptions } from '../simulate/simulate-dialog.tsx'

/** What hands an overlay out: its address, a preview, its switch, and ways to try and to change it. */
export type OverlayCard = CardBody & CardName

/** What other places on the page find a card and its button by. */
export const cardId = (card: string) => `ov-${card}-card`
export const simulateButtonId = (card: string) => `ov-${card}-sim-btn`

/**
 * The card is `#ov-<id>-card`. The gear and "Customize" open the window that has the same id in
 * `contracts/customize-windows.ts`, unless another is named here; when false, there is none.
 */
type CardName = { id: CustomizeId; customize?: undefined } | { id: string; customize: CustomizeId | false }

interface CardBody {
  /** The Overlays panel unless given. */
  panel?: PanelId
  /** Among the cards of its panel, lower comes first. */
  order: number
  name: string
  description: string
  /** Path and query of the address that the streamer copies. */
  path: OverlayPath | `${OverlayPath}?${string}`
  preview: CardPreview
  /** Its toasts name the card unless they are given. */
  toggle?: CardToggle
  simulate?: CardMenu
  /** Controls of its own: below the preview, and after the buttons. */
  Controls?: ComponentType<CardState>
  Actions?: ComponentType<CardState>
  /** In its head, after the name. */
  Status?: ComponentType
  /** A `SetupCard` that shares its row. */
  Beside?: ComponentType
}

export type CardToggle = Pick<Stored<boolean>, 'read' | 'patch'> & Partial<Stored<boolean>>

export interface CardPreview {
  /** Follows the path: the flag by which the page knows that it is a preview. */
  query?: string
  /** A card is some 350 px wide, so a view much wider than 600 px makes text of 22 px too small to read. */
  shape: PreviewShape | ((settings: PageSettings) => PreviewShape)
  /** In the corner: "Preview" unless given, none when false. A signal's value may be read in the function. */
  label?: string | false | (() => string | false)
  /** A new page is on its way: what the last one has said no longer holds. */
  onLoading?(): void
  /** The page has loaded, as it does anew whenever it comes near the view. */
  onLoad?(preview: PreviewHandle): void
  /** Window messages of this very frame, by their `type`. */
  messages?: Record<string, (message: Record<string, unknown>) => void>
}

export interface PreviewHandle {
  /** Lost while the preview holds no page. Saved settings need no telling: the page follows them itself. */
  tell(message: { type: string; [field: string]: unknown }): void
  reload(): void
}

export interface CardState {
  /** As they are stored now; the defaults until they have been read. */
  settings: PageSettings
  preview: PreviewHandle
}

export interface CardMenu extends Omit<SimulateOptions, 'extras'> {
  extras?(card: CardState): readonly SimulateItem[]
  /** The preview plays a demo that events don't change, and the menu says so. */
  demoPreview?: boolean
  /** Adds "Show where it sits". */
  placement?: PlacementOverlayId
  /** Of the button that opens it, in place of the usual one. */
  tooltip?: string
}

type Switchable = {
  [Name in keyof PageSettings]-?: PageSettings[Name] extends { enabled: boolean } ? Name : never
}[keyof PageSettings]

/** The usual switch: `enabled` of a section, which is on unless it says otherwise. */
export function enabledOf(section: Switchable): CardToggle {
  return {
    read: settings => settings[section]?.enabled !== false,
    patch: enabled => ({ [section]: { enabled } }),
  }
}
