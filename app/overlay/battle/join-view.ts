import './views.css'
import type { BattlePlayer } from '#contracts/features/battle.ts'
import { element, setText } from '../shared/element.ts'
import { picture, pictureOr } from '../shared/pictures.ts'
import { COLORS, stableColor } from './players.ts'

export const DEMO_AVATAR = '/shared/demo-avatar.png'

const CIRCLE_LENGTH = 2 * Math.PI * 56
const TICK_MS = 200
const MAX_AVATARS = 24
const HURRY_SECONDS = 10

function face({ avatarUrl, displayName }: BattlePlayer): HTMLElement {
  if (avatarUrl === DEMO_AVATAR) return picture('', DEMO_AVATAR)
  return pictureOr('', avatarUrl, () => element('b', '', ([...displayName][0] ?? '').toUpperCase()))
}

function disc(player: BattlePlayer | undefined, index: number): HTMLElement {
  const node = element('span', 'avatar', player ? face(player) : '')
  node.title = player?.displayName ?? ''
  node.style.setProperty('--color', player ? stableColor(player.id) : COLORS[index % COLORS.length]!)
  node.style.animationDelay = `${Math.min(12 * index, 220)}ms`
  return node
}

export function createJoinView() {
  const seconds = element('b', 'seconds')
  const ring = element('div', 'ring')
  ring.innerHTML = `<svg viewBox="0 0 132 132"><circle cx="66" cy="66" r="56"/>
    <circle cx="66" cy="66" r="56" stroke-dasharray="${CIRCLE_LENGTH}"/></svg>`
  const arc = ring.querySelectorAll('circle')[1]!
  ring.append(seconds)
  const count = element('b', 'join-count', '0')
  const avatars = element('div', 'avatars')
  const call = element('p', 'call', 'Type ', element('b', '', '!join'), ' in chat')
  const full = element('p', 'call', 'The arena is ', element('b', '', 'full'))
  let ticker: ReturnType<typeof setInterval> | undefined

  const stopRing = () => clearInterval(ticker)

  return {
    node: element(
      'section',
      'join',
      element('p', 'kicker', 'A Zintra Mini-Tournament'),
      element('h1', '', 'Battle ', element('em', '', 'Starting')),
      element(
        'div',
        'entry',
        ring,
        element('div', '', call, full, element('p', 'tally', count, ' in the arena')),
      ),
      avatars,
    ),
    stopRing,

    /** Reckons from its start, so that it is right again after the page was hidden. It locks nothing. */
    startRing(secondsLeft: number, total: number): void {
      const endsAt = performance.now() + secondsLeft * 1000
      function draw(): void {
        const left = Math.max(0, (endsAt - performance.now()) / 1000)
        if (left === 0) stopRing()
        setText(seconds, String(Math.ceil(left)))
        arc.style.strokeDashoffset = String(CIRCLE_LENGTH * (1 - left / total))
        ring.classList.toggle('is-late', left <= HURRY_SECONDS)
      }
      stopRing()
      ticker = setInterval(draw, TICK_MS)
      draw()
    },

    /** Only the newcomers pop in. A page that missed some joins has plain discs for them. */
    showJoiners(total: number, isFull: boolean, playerAt: (index: number) => BattlePlayer | undefined): void {
      setText(count, String(total))
      call.hidden = isFull
      full.hidden = !isFull
      if (total < avatars.childElementCount) avatars.replaceChildren()
      for (let index = avatars.childElementCount; index < Math.min(total, MAX_AVATARS); index++) {
        avatars.append(disc(playerAt(index), index))
      }
    },
  }
}
