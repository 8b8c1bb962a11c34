import type { BattlePlayer } from '#contracts/features/battle.ts'
import { element } from '../shared/element.ts'

export const COLORS = ['#ff6fb5', '#7c5cff', '#33d6e6', '#ffc23a', '#36d99a', '#ff8a43', '#ff5d6c', '#58d3ea']

// biome-ignore format: a palette
const USER_COLORS = [
  '#7dd3fc', '#f9a8d4', '#fde68a', '#86efac', '#c4b5fd', '#fdba74', '#67e8f9', '#fda4af', '#bef264', '#93c5fd',
]

/** Names are found inside words too, and a nickname such as "e" would speckle every line. */
const SHORTEST_NICKNAME = 3

/** The same for a viewer in every battle. */
export function stableColor(id: string): string {
  const hash = id.split('').reduce((sum, unit) => (Math.imul(sum, 31) + unit.charCodeAt(0)) >>> 0, 0)
  return USER_COLORS[hash % USER_COLORS.length]!
}

export type Names = ReturnType<typeof createNames>

/** Gives each player's name its colour wherever a text has it. */
export function createNames() {
  const colors = new Map<string, string>()

  function colored(text: string): Array<Node | string> {
    if (colors.size === 0) return [text]
    const longestFirst = [...colors.keys()].sort((one, other) => other.length - one.length)
    const escaped = longestFirst.map(name => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'))
    return text.split(new RegExp(`(${escaped.join('|')})`, 'i')).map(piece => {
      const color = colors.get(piece.toLowerCase())
      if (!color) return piece
      const name = element('bdi', 'name', piece)
      name.style.color = color
      return name
    })
  }

  return {
    colored,
    forgetAll: () => colors.clear(),
    remember({ id, username, displayName }: BattlePlayer): void {
      if (displayName.length >= SHORTEST_NICKNAME) colors.set(displayName.toLowerCase(), stableColor(id))
      colors.set(username.toLowerCase(), stableColor(id))
    },
  }
}
