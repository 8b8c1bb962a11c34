export type Dice = ReturnType<typeof createDice>

/** All the luck of a battle, from one source that a test can seed. */
export function createDice(random: () => number) {
  const indexIn = (list: readonly unknown[]) => Math.floor(random() * list.length)
  return {
    roll: random,
    getRandom: <Item>(list: readonly Item[]): Item => list[indexIn(list)]!,

    /** Every order is as likely as any other: who joins last is left without a team no more often than the rest. */
    shuffle<Item>(list: readonly Item[]): Item[] {
      const rest = [...list]
      return list.flatMap(() => rest.splice(indexIn(rest), 1))
    },
  }
}
