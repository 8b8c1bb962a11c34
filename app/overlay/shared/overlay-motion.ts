/**
 * One motion tier for the whole page: style rules for `[data-motion='low']` shed what is costly or restless.
 * Loaded in the page's head, so that the first paint already keeps to the viewer's own preference.
 */
const preference = matchMedia('(prefers-reduced-motion: reduce)')
let setting: 'full' | 'low' = 'full'

export function setMotion(motion: unknown): void {
  setting = motion === 'low' ? 'low' : 'full'
  applyMotion()
}

function applyMotion(): void {
  const root = document.documentElement
  const tier = isMotionReduced() ? 'low' : setting
  if (root.dataset.motion !== tier) root.dataset.motion = tier
}

export function isMotionReduced(): boolean {
  return preference.matches
}

preference.addEventListener('change', applyMotion)
applyMotion()

export const ZintraMotion = { set: setMotion, apply: applyMotion, isReduced: isMotionReduced }
Object.assign(window, { ZintraMotion })
