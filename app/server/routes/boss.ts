import { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { type BossPublicState, type BossResult, LOCAL_BOSS_COMMANDS } from '#contracts/features/boss.ts'
import { recordOf, textOf } from '#contracts/readers.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'

export function createBossRouter({ boss, routing }: Pick<Engines, 'boss' | 'routing'>): Router {
  const router = Router()

  function runTest(test: () => BossPublicState): BossResult {
    if (!boss.canStartBossRun().can) return { status: 'ignored', reason: 'disabled', state: boss.getState() }
    return { status: 'ok', state: test() }
  }

  answer(router, 'GET /boss-status', () => boss.getState())
  answer(router, 'POST /boss/test-hit', () => runTest(boss.runTestHit))
  answer(router, 'POST /boss/test-gift', () => runTest(boss.runTestGift))

  answer(router, 'POST /boss/command', body => {
    const text = textOf(recordOf(body).command).trim().toLowerCase()
    const command = LOCAL_BOSS_COMMANDS.find(known => known === text)
    if (!command) throw new Refusal(400, 'Unknown command', { status: 'error', reason: 'invalid-command' })
    try {
      const result = routing.simulateBossCommand(command)
      return result ?? { status: 'ignored', reason: 'no-result', state: boss.getState() }
    } catch (error) {
      console.warn(`[BOSS] ${command} failed:`, error)
      throw new Refusal(500, 'The command failed', { status: 'error', reason: 'command-failed' })
    }
  })

  return router
}
