import { SOCIALS_OPTIONS, type SocialsOverlaySettings } from '../settings/socials-overlay.ts'

/** What the customize window edits. The switch, the timing and the accounts are the dashboard's. */
export type SocialsLook = Omit<SocialsOverlaySettings, 'enabled' | 'presence' | 'accounts'>

export function lookOf({ enabled, presence, accounts, ...look }: SocialsOverlaySettings): SocialsLook {
  return look
}

type Lists = typeof SOCIALS_OPTIONS

export const OPTION_NAMES: {
  [List in Exclude<keyof Lists, 'motions'>]: Record<Lists[List][number], string>
} = {
  layouts: { pill: 'Rolling Pill', lowerthird: 'Lower Third', dock: 'Icon Dock', island: 'Island' },
  skins: {
    glass: 'Glass',
    brand: 'Brand Tile',
    neon: 'Neon',
    esports: 'Esports',
    retro: 'Retro Tab',
    mono: 'Mono',
  },
  transitions: { fade: 'Fade', slide: 'Slide', roll: 'Roll', flip: 'Flip', pop: 'Pop', wipe: 'Wipe' },
  positions: {
    topLeft: 'Top left',
    topCenter: 'Top center',
    topRight: 'Top right',
    middleLeft: 'Middle left',
    center: 'Center',
    middleRight: 'Middle right',
    bottomLeft: 'Bottom left',
    bottomCenter: 'Bottom center',
    bottomRight: 'Bottom right',
  },
  modes: { always: 'Always on', interval: 'Pop in', pulse: 'Pulse' },
  labelStyles: { handle: '@handle', platformHandle: 'Platform + handle', followOn: 'Follow on {platform}' },
  iconStyles: { brand: 'Brand colors', mono: 'One color' },
}

/** These draw icons in their own colours, whatever the icon style says. */
export const FIXED_ICON_SKINS: readonly SocialsLook['skin'][] = ['neon', 'retro', 'mono']

export const LAYOUT_TRANSITIONS: Record<SocialsLook['layout'], readonly SocialsLook['transition'][]> = {
  pill: SOCIALS_OPTIONS.transitions,
  lowerthird: ['fade', 'slide', 'roll', 'flip', 'wipe'],
  dock: ['fade', 'slide', 'pop'],
  island: ['fade', 'roll'],
}

/** The stored transition is kept as it is, so that it comes back with a layout that can play it. */
export function transitionFor(layout: SocialsLook['layout'], transition: SocialsLook['transition']) {
  return LAYOUT_TRANSITIONS[layout].includes(transition) ? transition : 'fade'
}
