import './badge.css'
import { resolveFont } from '#contracts/fonts.ts'
import type { SocialAccount } from '#contracts/settings/socials-overlay.ts'
import { type SocialsLook, transitionFor } from '#contracts/socials/look.ts'
import { chipFor } from './chip.ts'
import { mountDock } from './dock.ts'
import type { Alignment, Later, SocialsMountState } from './mount-state.ts'
import { mountIsland, mountStack } from './stack.ts'

/** Draws the socials badge. When it shows, and for how long, is its page's to decide. */

type Position = SocialsLook['position']

export function hAlign(position: Position): Alignment {
  if (position.endsWith('Left')) return 'left'
  return position.endsWith('Right') ? 'right' : 'center'
}

export function vAlign(position: Position): 'top' | 'middle' | 'bottom' {
  if (position.startsWith('top')) return 'top'
  return position.startsWith('bottom') ? 'bottom' : 'middle'
}

/** It comes in from its nearest edge. */
function entryPose(position: Position): string {
  const middle = { left: 'translateX(-1.2em)', center: 'scale(0.92)', right: 'translateX(1.2em)' }
  return { top: 'translateY(-0.9em)', middle: middle[hAlign(position)], bottom: 'translateY(0.9em)' }[
    vAlign(position)
  ]
}

export function applyStyles(anchor: HTMLElement, look: SocialsLook): void {
  const transition = transitionFor(look.layout, look.transition)
  anchor.className = `sc-anchor skin-${look.skin} layout-${look.layout} tr-${transition} icons-${look.iconStyle} ha-${hAlign(look.position)}`
  anchor.classList.toggle('has-border', look.borderColor !== '')
  anchor.classList.toggle('bar-solid', look.barColor !== '')
  anchor.style.fontFamily = resolveFont(look.font, 'nunito').cssFamily
  anchor.style.fontSize = `${look.fontSize}px`
  // An empty value takes the property away, and the skin's own shows.
  const properties = {
    '--enter': look.motion === 'low' || transition === 'fade' ? 'none' : entryPose(look.position),
    '--text-u': look.textColor,
    '--bar-u': look.barColor,
    '--bc-u': look.borderColor,
    '--icon-u': look.iconColor,
    '--glow': look.skin === 'neon' && look.borderColor ? `0 0 0.7em ${look.borderColor}8c` : '',
  }
  for (const [name, value] of Object.entries(properties)) anchor.style.setProperty(name, value)
}

interface MountOptions {
  later?: Later
  /** The account that a dock opens first. */
  startIndex?: number
  /** An island starts unfolded. */
  expanded?: boolean
}

/** Fills the anchor with at least one account, each of a known platform. */
export function mount(
  anchor: HTMLElement,
  look: SocialsLook,
  accounts: readonly SocialAccount[],
  { later = (ms, run) => setTimeout(run, ms), startIndex = 0, expanded = false }: MountOptions,
): SocialsMountState {
  const chips = accounts.map(account => chipFor(account, look))
  const alignment = hAlign(look.position)
  const stack = () => mountStack(chips, look, later)
  const state = {
    pill: stack,
    lowerthird: stack,
    island: () => mountIsland(chips, look, { alignment, later, expanded }),
    dock: () => mountDock(chips, look, { alignment, startIndex }),
  }[look.layout]()
  anchor.replaceChildren(state.root)
  return state
}
