const TABLE_LIMIT = 4096

/** Writes an entry as the newest and lets the oldest go, so that a long stream can't fill the memory. */
export function remember<Value>(table: Map<string, Value>, key: string, value: Value): void {
  table.delete(key)
  table.set(key, value)
  if (table.size > TABLE_LIMIT) table.delete(table.keys().next().value!)
}
