import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { streamerCardDefaults } from '#contracts/settings/streamer-card.ts'
import { createRankCards } from './card-store.ts'

const path = join(process.env.ZINTRA_USER_DATA_ROOT!, 'cards.json')
const streamerCard = { ...streamerCardDefaults, lookup: { platform: 'epic', username: 'nova' } } as const
const open = () => createRankCards({ readSettings: () => ({ streamerCard }), broadcast() {}, path })
const cardOf = (username: string, mmr: unknown, mode = 'mode2v2') => ({
  lookup: { platform: 'epic', username },
  username,
  modes: { [mode]: { rank: 'Gold I', division: '', mmr } },
})

test("a peak is one player's own, and outlasts other players and restarts", () => {
  open().publish(cardOf('Nova', 900))
  open().publish(cardOf('Other', 1500))
  expect(open().getCard()).toBeNull()
  open().publish(cardOf('Nova', 850))
  expect(open().getCard()?.modes.mode2v2).toMatchObject({ mmr: 850, peak: 900 })
})

test.each([cardOf('Nova', 1.5), cardOf('Nova', 10_001), cardOf('Nova', '9'), cardOf('Nova', 9, 'golf'), []])(
  '%j is no card',
  given => expect(open().publish(given)).toBeUndefined(),
)

test.each(['{"lookup":', '{"modes":7}'])('the damaged file %s means no card', text => {
  writeFileSync(path, text)
  expect(open().getCard()).toBeNull()
})
