export const SOCIALS_OPTIONS = {
  layouts: ['pill', 'lowerthird', 'dock', 'island'],
  skins: ['glass', 'brand', 'neon', 'esports', 'retro', 'mono'],
  transitions: ['fade', 'slide', 'roll', 'flip', 'pop', 'wipe'],
  positions: [
    'topLeft',
    'topCenter',
    'topRight',
    'middleLeft',
    'center',
    'middleRight',
    'bottomLeft',
    'bottomCenter',
    'bottomRight',
  ],
  modes: ['always', 'interval', 'pulse'],
  labelStyles: ['handle', 'platformHandle', 'followOn'],
  iconStyles: ['brand', 'mono'],
  motions: ['full', 'low'],
} as const

type Option<List extends keyof typeof SOCIALS_OPTIONS> = (typeof SOCIALS_OPTIONS)[List][number]

export interface SocialAccount {
  /** Not only the platforms known here: a newer release may have saved others. */
  platform: string
  handle: string
  label: string
  enabled: boolean
}

export interface SocialsOverlaySettings {
  enabled: boolean
  layout: Option<'layouts'>
  skin: Option<'skins'>
  transition: Option<'transitions'>
  position: Option<'positions'>
  /** Per cent. */
  scale: number
  margin: number
  font: string
  fontSize: number
  labelStyle: Option<'labelStyles'>
  iconStyle: Option<'iconStyles'>
  /** An empty colour leaves it to the skin. */
  textColor: string
  barColor: string
  borderColor: string
  iconColor: string
  motion: Option<'motions'>
  presence: { mode: Option<'modes'>; waitMinutes: number; holdSeconds: number; startDelaySeconds: number }
  accounts: SocialAccount[]
}

export const socialsOverlayDefaults: SocialsOverlaySettings = {
  enabled: true,
  layout: 'pill',
  skin: 'brand',
  transition: 'roll',
  position: 'bottomLeft',
  scale: 100,
  margin: 32,
  font: 'nunito',
  fontSize: 24,
  labelStyle: 'handle',
  iconStyle: 'brand',
  textColor: '',
  barColor: '',
  borderColor: '',
  iconColor: '',
  motion: 'full',
  presence: { mode: 'interval', waitMinutes: 2, holdSeconds: 4, startDelaySeconds: 30 },
  accounts: [],
}
