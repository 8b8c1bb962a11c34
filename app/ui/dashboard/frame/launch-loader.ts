import './launch-loader.css'

/**
 * The loader stands in the page's own markup, so that it is the first thing on the screen. This module gives it
 * its small differences from start to start and takes it away.
 */
const RARE_LINES = [
  'Untangling the confetti',
  'Teaching the bubbles some manners',
  'Asking the coins to line up',
  'Warming up the applause',
]
const RARE_CHANCE = 0.05
const POP_MS = 360
const FADE_MS = 350
/** A browser's window can be narrower until it is shown. */
const SLIVER_WIDTH = 300

const loader = document.getElementById('launch-loader')
const isPreview = new URLSearchParams(location.search).get('loaderPreview') === '1'

const between = (min: number, max: number) => min + Math.random() * (max - min)

export function personalizeLaunchLoader(): void {
  const line = loader?.querySelector('.loader-line')
  if (!loader || !line) return
  if (Math.random() < RARE_CHANCE) {
    line.textContent = RARE_LINES[Math.floor(Math.random() * RARE_LINES.length)]!
  }

  const sizes = [between(7.5, 10), between(10, 12.5), between(12.5, 16)].sort(() => Math.random() - 0.5)
  for (const [index, bubble] of loader.querySelectorAll<HTMLElement>('.loader-bubbles i').entries()) {
    const look = {
      '--size': `${sizes[index]!.toFixed(1)}px`,
      '--pulse': `${between(2.15, 3.3).toFixed(2)}s`,
      '--offset': `${between(-1.3, 0).toFixed(2)}s`,
      '--smallest': between(0.78, 0.9).toFixed(2),
      '--largest': between(1.08, 1.3).toFixed(2),
      '--lift': `${between(-4.5, -1.5).toFixed(1)}px`,
    }
    for (const [name, value] of Object.entries(look)) bubble.style.setProperty(name, value)
  }
}

export function hideLaunchLoader(): void {
  if (isPreview || !loader?.isConnected) return
  loader.classList.add('popping')
  setTimeout(() => {
    loader.classList.add('hidden')
    setTimeout(() => loader.remove(), FADE_MS)
  }, POP_MS)
}

/** A load event that never comes must not hold the dashboard. */
export function waitForWindowLoadOrTimeout(ms = 1800): Promise<void> {
  if (document.readyState === 'complete') return Promise.resolve()
  return new Promise(resolve => {
    addEventListener('load', () => resolve(), { once: true })
    setTimeout(resolve, ms)
  })
}

/** A window that stays minimised, as behind the consent gate, paints nothing. */
export function waitForPaintOrTimeout(ms = 600): Promise<void> {
  return new Promise(resolve => {
    function awaitFrame(): void {
      if (innerWidth < SLIVER_WIDTH) addEventListener('resize', awaitFrame, { once: true })
      else requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve)))
    }
    awaitFrame()
    setTimeout(resolve, ms)
  })
}
