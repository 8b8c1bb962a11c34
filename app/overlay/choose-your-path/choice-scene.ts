import type { PathSide } from '#contracts/features/choose-path.ts'
import { clamp } from '#contracts/readers.ts'
import { element, setText } from '../shared/element.ts'

/** The doors, the seconds left and the vote. */
export function createChoiceScene() {
  const door = element('img', 'door-art')
  door.alt = 'Two mysterious doors'
  door.hidden = true
  door.onload = () => {
    door.hidden = door.naturalWidth === 0
  }
  door.onerror = () => {
    door.hidden = true
    door.removeAttribute('src')
  }

  const timer = element('div', 'timer', '30')
  const leftCount = element('b', 'left-count', '0')
  const rightCount = element('b', 'right-count', '0')
  const meter = element('div', 'meter', element('i', 'left-meter'), element('i', 'meter-seam'))
  meter.setAttribute('role', 'meter')
  meter.setAttribute('aria-label', 'Vote split')
  const label = (side: PathSide) => element('div', `door-label ${side}`, `!${side}`)

  const node = element(
    'section',
    'choice-scene',
    door,
    element('div', 'vignette'),
    element('header', '', element('p', '', 'CHAT DECIDES'), element('h1', '', 'CHOOSE YOUR PATH'), timer),
    label('left'),
    label('right'),
    element('div', 'winner-flash'),
    element(
      'div',
      'vote-panel',
      element(
        'div',
        'counts',
        element('span', '', 'LEFT'),
        leftCount,
        rightCount,
        element('span', '', 'RIGHT'),
      ),
      meter,
      element('p', '', 'Vote once • Change sides anytime before the door closes'),
    ),
  )

  /** Not the picture's own address, which is dropped when it fails: every vote would ask for it again. */
  let wantedDoor: string | undefined

  return {
    node,

    showDoor(url: string | undefined): void {
      if (url && url !== wantedDoor && url !== door.getAttribute('src')) door.src = url
      wantedDoor = url
    },

    showSeconds: (seconds: number) => setText(timer, String(Math.ceil(Math.max(0, seconds)))),

    showVotes(leftVotes: number, rightVotes: number): void {
      const left = clamp(leftVotes, 0, Infinity)
      const right = clamp(rightVotes, 0, Infinity)
      const share = left + right > 0 ? (left * 100) / (left + right) : 50
      setText(leftCount, String(left))
      setText(rightCount, String(right))
      meter.style.setProperty('--left-share', `${share}%`)
      meter.setAttribute('aria-valuenow', String(Math.round(share)))
    },
  }
}

export type ChoiceScene = ReturnType<typeof createChoiceScene>
