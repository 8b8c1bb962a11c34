import { Router } from 'express'
import type { BattlePlayer } from '#contracts/features/battle.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'
import { isVisit, refuseForeignSites } from '../http/caller-guard.ts'
import { sendPlainPage } from '../http/plain-page.ts'

const TEST_NAMES = ['Alpha', 'Bravo', 'Charlie', 'Delta', 'Echo', 'Foxtrot']
const PORTRAITS = 3

/** The button's own request is no visit, and so starts the battle. */
const ASK_FIRST = `<p>Six made-up players fight on your battle overlay. Chat hears nothing of it.</p>
<button style="font: inherit; padding: 8px 20px">Start</button>
<p role="status"></p>
<script>
  document.querySelector('button').onclick = async ({ detail }) => {
    // The second half of a double click would only hear that a battle is on.
    if (detail > 1) return
    const answer = await fetch('').then(response => response.json()).catch(() => ({ error: 'Zintra is closed.' }))
    document.querySelector('[role]').textContent = answer.status ?? answer.error
  }
</script>`

/** Overlays show pictures from whole addresses only. */
function testPlayers(host: string): BattlePlayer[] {
  return TEST_NAMES.map((name, index) => ({
    id: `test_${index}`,
    username: name,
    displayName: name,
    avatarUrl: index < PORTRAITS ? `http://${host}/images/portraits/${index + 1}.png` : '',
    isBot: false,
  }))
}

/** A battle that starts here speaks to the pages alone, never in the room. */
export function createBattleRouter({
  battle,
  broadcast,
  placement,
}: Pick<Engines, 'battle' | 'broadcast' | 'placement'>): Router {
  const router = Router()

  function startIfFree(status: string, start: () => void) {
    const check = battle.canStartBattle()
    if (!check.can) return { error: check.reason }
    start()
    return { status }
  }

  answer(router, 'GET /battle-status', battle.getBattleStatus)
  answer(router, 'POST /battle/start', () => startIfFree('Battle starting', battle.startBattle))
  answer(router, 'POST /battle/cancel', () => ({
    status: battle.cancelBattle() ? 'cancelled' : 'no active battle',
  }))

  router.get('/test-battle', refuseForeignSites, (request, response, next) => {
    if (isVisit(request)) sendPlainPage(response, 'Test battle', ASK_FIRST)
    else next()
  })
  answer(router, 'GET /test-battle', (_query, { host }) =>
    startIfFree('Test battle starting — watch localhost:3000', () => battle.runTestBattle(testPlayers(host))),
  )

  answer(router, 'GET /battle/placement-status', () => placement.status('battle'))
  answer(router, 'POST /battle/placement-test', () => {
    const durationMs = placement.start('battle')
    broadcast('battle-placement-test', { durationMs })
    return { status: 'ok', durationMs }
  })
  return router
}
