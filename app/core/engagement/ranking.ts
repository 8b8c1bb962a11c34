/** No page asks for more rows. */
export const MAX_ROWS = 25

interface Entry<Row> {
  key: string
  row: Row
  score: number
  /** Place in the order of first appearance, which decides between equal scores. */
  place: number
}

function isAhead(one: Entry<unknown>, other: Entry<unknown>): boolean {
  return one.score > other.score || (one.score === other.score && one.place < other.place)
}

/**
 * One row a viewer, and the best rows in order. The best are kept up to date row by row, so neither an update nor a
 * look at them costs more in a large room. That works because a score never falls within one ranking: what is taken
 * back was only ever counted in a copy.
 */
export class Ranking<Row> {
  readonly #entries = new Map<string, Entry<Row>>()
  readonly #score: (row: Row) => number
  /** A copy holds only the rows that changed since it was made, and reads the others from here. */
  readonly #original: Ranking<Row> | undefined
  readonly #best: Entry<Row>[]
  #size: number

  constructor(score: (row: Row) => number, original?: Ranking<Row>) {
    this.#score = score
    this.#original = original
    this.#best = original ? [...original.#best] : []
    this.#size = original ? original.#size : 0
  }

  /** As long as the copy is in use, every row must be set in the copy before it is set here. */
  copy(): Ranking<Row> {
    return new Ranking(this.#score, this)
  }

  get(key: string): Row | undefined {
    return this.#find(key)?.row
  }

  set(key: string, row: Row): void {
    const place = this.#find(key)?.place ?? this.#size++
    const entry = { key, row, score: this.#score(row), place }
    this.#entries.set(key, entry)

    const best = this.#best
    const before = best.findIndex(other => other.key === key)
    if (before >= 0) best.splice(before, 1)
    const rank = best.findIndex(other => isAhead(entry, other))
    if (rank >= 0) best.splice(rank, 0, entry)
    else best.push(entry)
    if (best.length > MAX_ROWS) best.pop()
  }

  top(count: number): Row[] {
    return this.#best.slice(0, count).map(entry => entry.row)
  }

  /** Equal scores share a rank. Counts every row, so it is not for the path of an event. */
  rankOf(key: string): number | null {
    const own = this.#find(key)
    if (!own) return null
    let rank = 1
    for (const entry of this.#all()) if (entry.score > own.score) rank += 1
    return rank
  }

  #find(key: string): Entry<Row> | undefined {
    const entry = this.#entries.get(key)
    return entry || !this.#original ? entry : this.#original.#find(key)
  }

  *#all(): Generator<Entry<Row>> {
    yield* this.#entries.values()
    if (!this.#original) return
    for (const entry of this.#original.#all()) if (!this.#entries.has(entry.key)) yield entry
  }
}
