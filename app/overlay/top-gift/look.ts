import { choice, clamp } from '#contracts/readers.ts'
import type { HighlightConfig } from './modes.ts'

/** From stored settings, which may hold anything, to the values that the picture is drawn with. */

const PRESETS = {
  a: { width: 360, height: 380, gift: 180, top: 26, name: 22, value: 30, float: 3.6, pulse: 4, seed: 11 },
  b: { width: 380, height: 400, gift: 200, top: 28, name: 22, value: 34, float: 3.8, pulse: 4.4, seed: 23 },
  c: { width: 380, height: 400, gift: 200, top: 24, name: 20, value: 30, float: 4, pulse: 4.2, seed: 41 },
}

// biome-ignore format: one palette a line
const PALETTES = {
  zintra: { glow1: '#ff6fa8', glow2: '#9d6fff', glow3: '#5fb8ff', accent: '#ffd166', stroke: 'rgba(157,111,255,0.55)' },
  candy: { glow1: '#ff9ec7', glow2: '#c9b1ff', glow3: '#a8d4ff', accent: '#ffe28a', stroke: 'rgba(201,177,255,0.55)' },
  twilight: { glow1: '#b572ff', glow2: '#7b6cff', glow3: '#4ea3ff', accent: '#ffc857', stroke: 'rgba(123,108,255,0.6)' },
  rose: { glow1: '#ff7ab8', glow2: '#ff9fcf', glow3: '#ffd1e8', accent: '#fff0a3', stroke: 'rgba(255,122,184,0.55)' },
}

function normalizePreset(stored: unknown): keyof typeof PRESETS {
  const name = String(stored).toLowerCase()
  if (name === 'a' || name === 'classic') return 'a'
  return name === 'c' || name === 'halo' ? 'c' : 'b'
}

function normalizeTopMode(stored: unknown) {
  return choice(String(stored).toLowerCase(), ['zintra', 'gold', 'silver', 'bronze'], 'none')
}

function normalizeTopColor(stored: string): string {
  return /^#[0-9a-f]{3,8}$/i.test(stored) ? stored : '#ffffff'
}

const offset = (stored: unknown) => clamp(stored || 0, -80, 80)

export type Look = ReturnType<typeof readLook>

export function readLook(config: HighlightConfig) {
  const preset = normalizePreset(config.preset)
  const presetDefaults = PRESETS[preset]
  return {
    preset,
    layout: presetDefaults,
    palette: Object.hasOwn(PALETTES, config.palette) ? PALETTES[config.palette] : PALETTES.zintra,
    topMode: normalizeTopMode(config.topTextMode),
    textColor: normalizeTopColor(config.topTextColor),
    topSize: clamp(config.topTextSize || presetDefaults.top, 14, 48),
    nameSize: clamp(config.usernameSize || presetDefaults.name, 12, 40),
    valueSize: clamp(config.coinAmountSize || presetDefaults.value, 16, 56),
    topOffset: offset(config.topTextOffsetY),
    nameOffset: offset(config.usernameOffsetY),
    valueOffset: offset(config.coinAmountOffsetY),
    speed: clamp(config.speed || 1, 0.3, 2.5),
    sparkleCount: config.showSparkles === false ? 0 : Math.round(clamp(config.sparkleCount ?? 14, 0, 40)),
    hasGlow: config.showGlow !== false,
    hasHalo: preset === 'c' && config.showHalo !== false,
  }
}
