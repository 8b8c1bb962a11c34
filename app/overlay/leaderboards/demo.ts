import type { Standing } from './row.ts'

export type Boards = Record<'likes' | 'gifters', Standing[]>

const VIEWERS = ['lunafox', 'MiloKeepsOrder', 'sunny_side', 'pixelpaula', 'deniz1907', 'WaveRiderJo']
const TICK_MS = 2500

const below = (limit: number) => Math.floor(Math.random() * limit)

function demoBoard(step: number): Standing[] {
  return VIEWERS.map((username, index) => ({ user: { username }, value: (VIEWERS.length - index) * step }))
}

/** What previews show in place of a live room. */
export function startDemo(draw: (boards: Boards) => void): void {
  const boards = { likes: demoBoard(1500), gifters: demoBoard(1000) }
  function tickDemo(): void {
    for (const board of Object.values(boards)) {
      board[below(board.length)]!.value += 50 + below(400)
      board.sort((one, other) => other.value - one.value)
    }
    draw(boards)
  }
  draw(boards)
  setInterval(tickDemo, TICK_MS)
}
