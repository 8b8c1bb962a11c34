import type { BattleFormat, BattlePlayer } from '#contracts/features/battle.ts'
import type { BattleSettings, KeyMoment } from '#contracts/settings/battle.ts'
import { COMMENTARY, fill } from './commentary.ts'
import type { Dice } from './dice.ts'

const MAX_SAVES = 3
/** How often chaos goes against the attacking team. */
const CHAOS_SPLIT = 0.6

export type Team = readonly BattlePlayer[]

export interface Line {
  text: string
  /** For the room, whose lines may be too short for the names of two teams. */
  short?: string
  /** What the streamer's choice of "Chat Commentary" goes by. A `notice` tells the room that a battle is on, or off. */
  kind: KeyMoment | 'notice' | 'play'
  /** How many players are still in, when the line tells that somebody is out. */
  remaining?: number
}

type Chances = Pick<BattleSettings, 'ddosChance' | 'chaosChance' | 'defenderSaveChance'>

/** The values of a line about an outcome: `winner`, `w1` to `w3`, and the same for the losers. */
export function outcomeNames(winners: Team, losers: Team = []): Record<string, string> {
  const numbered = (team: Team, letter: string) =>
    Object.fromEntries(team.map((player, index) => [letter + (index + 1), player.username]))
  const names = { ...numbered(winners, 'w'), ...numbered(losers, 'l') }
  return { ...names, winner: names.w1 ?? '', loser: names.l1 ?? '' }
}

/** A team by its first player. */
export const shortName = ([first]: Team): string => `${first!.username}'s team`

/** One attack and all that follows from it. It decides a match. */
export function simulateExchange(
  attacking: Team,
  defending: Team,
  format: BattleFormat,
  { ddosChance, chaosChance, defenderSaveChance }: Chances,
  { roll, getRandom, shuffle }: Dice,
): { winner: Team; lines: Line[] } {
  const attacker = getRandom(attacking)
  const names = {
    attacker: attacker.username,
    bot: attacker.username,
    defender: getRandom(defending).username,
  }
  const play = (template: string, values = {}): Line => ({
    kind: 'play',
    text: fill(template, { ...names, ...values }),
  })
  const from = (pool: readonly string[]) => play(getRandom(pool))

  const fate = roll()
  if (fate < ddosChance) return { winner: defending, lines: [from(COMMENTARY.ddos)] }
  if (fate < ddosChance + chaosChance) {
    const [winner, pool] =
      roll() < CHAOS_SPLIT
        ? [defending, COMMENTARY.chaosAttackerLoses]
        : [attacking, COMMENTARY.chaosDefenderLoses]
    return { winner, lines: [from(pool), from(COMMENTARY.crowd)] }
  }

  const lines = attacker.isBot ? [from(COMMENTARY.botPersonality)] : []
  lines.push(from(COMMENTARY.kickoff), from(COMMENTARY.attacking))
  const saves = shuffle(COMMENTARY.defending)
  const counters = shuffle(COMMENTARY.counter)
  let [onBall, inGoal] = [attacking, defending]
  for (let save = 0; roll() < defenderSaveChance && save < MAX_SAVES; save++) {
    for (const template of [saves[save]!, counters[save]!]) {
      lines.push(
        play(template, { attacker: getRandom(onBall).username, defender: getRandom(inGoal).username }),
      )
    }
    ;[onBall, inGoal] = [inGoal, onBall]
  }
  const goal = fill(getRandom(COMMENTARY.score[format]), outcomeNames(onBall, inGoal))
  const short = fill(COMMENTARY.score['1v1'][0], { w1: shortName(onBall), l1: shortName(inGoal) })
  lines.push({ kind: 'goals', text: goal, short }, from(COMMENTARY.crowd))
  return { winner: onBall, lines }
}
