import type { BossEvents } from '#contracts/features/boss.ts'
import type { Fight } from './fight.ts'

/** What a preview does while the engine has no level to show. */
interface Interlude {
  start(): void
  stop(): void
}

/** Turns the engine's events into the fight. */
export function followEngine(fight: Fight, interlude?: Interlude): BossEvents {
  /** Of the level on the stage; none between runs. */
  let generation: number | undefined

  const isCurrentBossEvent = (event: { generation: number }) => event.generation === generation

  function enterLevel(next: number, seconds: number): void {
    generation = next
    interlude?.stop()
    fight.spawnCharacter()
    fight.startClock(seconds)
  }

  return {
    'boss-state'({ boss, multiplier, contributors, lps }) {
      if (boss.presentation === 'hidden' || boss.presentation === 'intro') {
        if (generation !== undefined) interlude?.start()
        generation = undefined
      }
      // A page that was loaded or cut off meanwhile has missed the spawn, and would show a fight without a boss.
      if (boss.isActive && !isCurrentBossEvent(boss)) enterLevel(boss.generation, boss.timeRemaining)
      if (interlude && generation === undefined) return
      fight.show({ ...boss, multiplier, contributors, totalLikes: lps.totalLikes })
      fight.syncClock(boss.isActive ? boss.timeRemaining : 0)
    },

    'boss-spawn'(spawn) {
      const { level, maxHp, timer } = spawn
      fight.show({ presentation: 'active', level, maxHp, hp: maxHp, isActive: true })
      enterLevel(spawn.generation, timer)
      fight.sounds.soundSpawn()
    },

    'boss-hit'(hit) {
      if (!isCurrentBossEvent(hit)) return
      fight.show({ hp: hit.hp, maxHp: hit.maxHp })
      fight.triggerHitAnimation(hit.damage, hit.isCrit)
    },

    'boss-defeated'(defeat) {
      if (!isCurrentBossEvent(defeat)) return
      fight.show({ hp: 0, isActive: false })
      fight.triggerVictory(defeat.level)
    },

    'boss-escaped': fight.triggerEscapeFeedback,

    'boss-stop'() {
      if (!interlude || generation !== undefined) fight.freeze()
    },

    'boss-multiplier': fight.raiseMultiplier,
  }
}
