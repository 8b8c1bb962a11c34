import { FRESH_CLOCK_SECONDS, multiplierFor } from '#contracts/features/boss.ts'
import type { Fight } from './fight.ts'

const STEP_MS = 1400
const RESPAWN_MS = 900
const FIRST_HP = 120

const createDemoState = () => ({
  steps: 0,
  level: 1,
  hp: FIRST_HP,
  maxHp: FIRST_HP,
  coins: 0,
  viewers: [
    { username: 'PixelPanda', likes: 203 },
    { username: 'MochiMage', likes: 187 },
    { username: 'CaptainWaffle', likes: 142 },
  ],
})

/** A fight that a preview makes up, through the same operations as a real one. */
export function createDemo(fight: Fight) {
  let demo = createDemoState()
  let loop: ReturnType<typeof setInterval> | undefined
  let respawn: ReturnType<typeof setTimeout> | undefined

  function clearLevel(): void {
    fight.triggerVictory(demo.level)
    const maxHp = Math.round(FIRST_HP * (1 + demo.level * 0.3))
    demo = { ...demo, level: demo.level + 1, hp: maxHp, maxHp, coins: 0 }
    fight.startClock(FRESH_CLOCK_SECONDS)
    respawn = setTimeout(fight.spawnCharacter, RESPAWN_MS)
  }

  function step(): void {
    demo.steps += 1
    const every = (steps: number) => demo.steps % steps === 0
    demo.viewers[demo.steps % demo.viewers.length]!.likes += 2
    if (every(5)) {
      const damage = every(10) ? 14 : 8
      demo.hp = Math.max(0, demo.hp - damage)
      fight.triggerHitAnimation(damage, every(10))
    }
    if (every(8)) {
      demo.coins += 80
      fight.raiseMultiplier(multiplierFor(demo.coins))
    }
    if (demo.hp === 0) clearLevel()
    const { hp, maxHp, level, coins, viewers } = demo
    const totalLikes = viewers.reduce((sum, { likes }) => sum + likes, 0)
    const multiplier = multiplierFor(coins)
    fight.show({ hp, maxHp, level, isActive: true, multiplier, contributors: viewers, totalLikes })
  }

  function stop(): void {
    clearInterval(loop)
    clearTimeout(respawn)
    fight.stopClock()
  }

  function start(): void {
    stop()
    demo = createDemoState()
    fight.spawnCharacter()
    fight.startClock(FRESH_CLOCK_SECONDS)
    step()
    loop = setInterval(step, STEP_MS)
  }

  return { start, stop }
}
