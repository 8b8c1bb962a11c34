import { COUNTDOWN_MS, DOORS_PREVIEW } from '#contracts/features/choose-path.ts'
import type { ChoiceScene } from './choice-scene.ts'

const VOTE_SECONDS = COUNTDOWN_MS / 1000
const HOLD_SECONDS = 4

/** A vote that sways and never ends. It needs neither a pack nor the server's state. */
export function playDemo(scene: ChoiceScene): void {
  const startedAt = Date.now()
  function draw(): void {
    const seconds = (Date.now() - startedAt) / 1000
    const swing = 0.5 + 0.22 * Math.sin(seconds / 3)
    scene.showSeconds(VOTE_SECONDS - (seconds % (VOTE_SECONDS + HOLD_SECONDS)))
    scene.showVotes(Math.round(58 * swing * 2), Math.round(46 * (1 - swing) * 2))
  }
  scene.showDoor(DOORS_PREVIEW)
  draw()
  setInterval(draw, 250)
}
