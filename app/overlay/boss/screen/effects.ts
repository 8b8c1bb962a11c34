import { element, setText } from '../../shared/element.ts'
import { replayable } from './replay.ts'

/** One batch of likes can be hundreds of hits, and more numbers than this can't be read. */
const MAX_NUMBERS = 5
const MAX_COMBO = 99
const COMBO_MS = 2400

const FLASH: Keyframe[] = [{ opacity: 0 }, { opacity: 1, offset: 0.25 }, { opacity: 0 }]
const VICTORY: Keyframe[] = [
  { opacity: 0, transform: 'translateY(28px)', easing: 'ease-out' },
  { opacity: 1, transform: 'none', offset: 0.12 },
  { opacity: 1, transform: 'none', offset: 0.78, easing: 'ease-in' },
  { opacity: 0, transform: 'translateY(-24px) scale(1.03)' },
]
const ESCAPE: Keyframe[] = [
  { opacity: 0 },
  { opacity: 1, offset: 0.08 },
  { opacity: 1, offset: 0.85 },
  { opacity: 0 },
]

const shakeBy = (px: number): Keyframe[] =>
  ['0, 0', `${-px}px, ${px / 2}px`, `${px}px, ${-px / 2}px`, `${-px / 2}px, ${-px}px`, '0, 0'].map(by => ({
    transform: `translate(${by})`,
  }))

const banner = (className: string, kicker: string, line: HTMLElement) =>
  element('div', `banner ${className}`, element('div', 'plate', element('small', '', kicker), line))

/** What flies and flashes over the fight. `shaken` is what a hit shakes. */
export function createEffects(shaken: HTMLElement) {
  const flash = element('div', 'flash')
  const numbers = element('div', 'numbers')
  const comboCount = element('b')
  const combo = element('div', 'combo', element('small', '', 'COMBO'), comboCount)
  const levelLine = element('b', 'inked')
  const victory = banner('victory', 'Boss Down', levelLine)
  const escaped = banner('escaped', 'Time expired', element('b', 'inked', 'Boss Escaped!'))
  combo.hidden = true

  const flashing = replayable(flash, FLASH, 420)
  const shakes = { hit: replayable(shaken, shakeBy(2), 150), crit: replayable(shaken, shakeBy(6), 200) }
  const showVictory = replayable(victory, VICTORY, 1700)
  const showEscape = replayable(escaped, ESCAPE, 2400)
  let numbersSoFar = 0
  let crits = 0
  let comboTimer: ReturnType<typeof setTimeout> | undefined

  function spawnDamageNumber(damage: number, isCrit: boolean): void {
    numbersSoFar += 1
    // Each in a lane of its own, since the hits of one batch come at the same moment.
    const dx = (((numbersSoFar * 2) % MAX_NUMBERS) - 2) * 14
    const dy = (numbersSoFar % 3) * 4
    const number = element('div', `damage inked${isCrit ? ' is-crit' : ''}`, `-${damage.toLocaleString()}`)
    if (isCrit) number.prepend(element('small', '', 'CRIT!'))
    number.style.left = `${50 + dx}%`
    number.style.top = `${(isCrit ? 33 : 37) + dy}%`
    if (numbers.childElementCount >= MAX_NUMBERS) numbers.firstElementChild?.remove()
    numbers.append(number)
    // Not at the end of its animation, which never comes in a source that is out of sight.
    setTimeout(() => number.remove(), isCrit ? 1200 : 1000)
  }

  function showComboSticker(): void {
    crits = Math.min(MAX_COMBO, crits + 1)
    setText(comboCount, `×${crits}`)
    combo.hidden = false
    clearTimeout(comboTimer)
    comboTimer = setTimeout(() => {
      crits = 0
      combo.hidden = true
    }, COMBO_MS)
  }

  return {
    node: element('div', 'effects', flash, numbers, combo, victory, escaped),

    hit(damage: number, isCrit: boolean): void {
      spawnDamageNumber(damage, isCrit)
      if (isCrit) showComboSticker()
      flashing.play()
      shakes[isCrit ? 'crit' : 'hit'].play()
    },

    victory(level: number): void {
      setText(levelLine, `Level ${level} Cleared`)
      showVictory.play()
    },

    escape: () => showEscape.play(),
  }
}
