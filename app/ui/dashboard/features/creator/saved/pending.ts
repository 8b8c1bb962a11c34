import { signal } from '@preact/signals'
import {
  type CreatorItem,
  type CreatorTrigger,
  type ItemToSave,
  isWebhookItem,
  NOT_TESTED,
} from '#contracts/features/creator.ts'
import { failureText, inTurn } from './in-turn.ts'
import { findItem, putItem, removeItem } from './items.ts'

/** What can be done to a saved item outside the design editor. */
interface Change {
  name?: string
  savedAt?: number
  trigger?: CreatorTrigger
  /** Of a webhook. Saving it begins a new status. */
  url?: string
  isDeletion?: boolean
}

interface Pending {
  change: Change
  /** Why it is not stored; none while it is under way. */
  failure?: string
}

/** By item. A change stays here until the server has taken it or the streamer gives it up. */
export const pending = signal<ReadonlyMap<string, Pending>>(new Map())

function setPending(id: string, entry?: Pending): void {
  const next = new Map(pending.value)
  if (entry) next.set(id, entry)
  else next.delete(id)
  pending.value = next
}

function withChange(item: CreatorItem, { url, isDeletion: _isDeletion, ...fields }: Change): ItemToSave {
  if (!isWebhookItem(item)) return { ...item, ...fields }
  // Sent without a status, it keeps the server's, which a live event may have renewed.
  const webhook = url === undefined ? { url: item.webhook.url } : { url, lastStatus: NOT_TESTED }
  return { ...item, ...fields, webhook }
}

/** Takes all that has gathered by its turn, so a burst of keystrokes is few requests. */
async function send(id: string): Promise<void> {
  const entry = pending.value.get(id)
  if (!entry || entry.failure) return
  const { change } = entry
  const item = findItem(id)
  let outcome: Pending | undefined
  try {
    if (change.isDeletion) await removeItem(id)
    else if (item) await putItem(withChange(item, change))
  } catch (error) {
    outcome = { change, failure: failureText(error, 'Zintra is not answering.') }
  }
  if (pending.value.get(id) === entry) setPending(id, outcome)
}

/** Never rejects: see `pending`. Without a change, it tries the pending one again. */
export function patchSavedItem(id: string, change: Change = {}): Promise<void> {
  setPending(id, { change: { ...pending.value.get(id)?.change, ...change } })
  return inTurn(() => send(id))
}

export const discardChange = (id: string) => setPending(id)

export const deleteOverlay = (id: string) => patchSavedItem(id, { isDeletion: true })

/** As the streamer last typed it, stored or not. */
export const nameOf = (item: CreatorItem) => pending.value.get(item.id)?.change.name ?? item.name

export const renameOverlay = (id: string, name: string) => patchSavedItem(id, { name })

/** Settles once nothing is under way, and rejects if a change is still not stored. */
export async function flushChanges(): Promise<void> {
  for (const id of pending.value.keys()) void patchSavedItem(id)
  await inTurn(async () => {
    if (pending.value.size > 0) throw new Error('A change in Zintra Create is not saved.')
  })
}
