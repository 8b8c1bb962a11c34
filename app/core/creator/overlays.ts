import type { DatabaseSync } from 'node:sqlite'
import { type CreatorItem, isWebhookItem, type WebhookStatus } from '#contracts/features/creator.ts'
import { isRecord } from '#contracts/readers.ts'
import { withoutWaitingForDisk } from '../database/database.ts'

export interface StoreDeps {
  db: DatabaseSync
  wallNow(): number
  /** After every write that can change which webhooks are live. */
  onChange(): void
}

/** A damaged row reads as missing, and stays for whoever wants to rescue it. */
function parseRow(row: Record<string, unknown> | undefined): CreatorItem | null {
  if (!row) return null
  try {
    const item: unknown = JSON.parse(String(row.overlay_json))
    if (isRecord(item)) return item as unknown as CreatorItem
  } catch {
    // Told below, like any other text that is no item.
  }
  console.warn(`[creator] The stored item ${row.id} can't be read.`)
  return null
}

/** Alert designs and webhooks, one row each. It takes what `validateOverlay` has let through. */
export function createOverlayStore({ db, wallNow, onChange }: StoreDeps) {
  const selectOne = db.prepare('SELECT id, overlay_json FROM creator_overlays WHERE id = ?')
  const selectAll = db.prepare(
    'SELECT id, overlay_json FROM creator_overlays ORDER BY saved_at DESC, updated_at DESC',
  )
  // Not REPLACE, which deletes the row first and so would take the item off its Screen.
  const upsert = db.prepare(`
    INSERT INTO creator_overlays (id, name, overlay_json, saved_at, created_at, updated_at)
    VALUES (:id, :name, :json, :savedAt, :now, :now)
    ON CONFLICT (id) DO UPDATE SET name = :name, overlay_json = :json, saved_at = :savedAt, updated_at = :now`)
  const remove = db.prepare('DELETE FROM creator_overlays WHERE id = ?')

  const getOverlay = (id: string) => parseRow(selectOne.get(id))

  function write(item: CreatorItem): void {
    const { id, name, savedAt } = item
    upsert.run({ id, name, json: JSON.stringify(item), savedAt: Math.floor(savedAt), now: wallNow() })
  }

  return {
    getOverlay,

    /** The latest save first. */
    listOverlays: (): CreatorItem[] => selectAll.all().flatMap(row => parseRow(row) ?? []),

    upsertOverlay(item: CreatorItem): void {
      write(item)
      onChange()
    },

    deleteOverlay(id: string): void {
      remove.run(id)
      onChange()
    },

    /** Into the item as it is stored now: the streamer may have saved or deleted it since the request left. */
    updateWebhookStatus(id: string, lastStatus: WebhookStatus): void {
      const item = getOverlay(id)
      if (!item || !isWebhookItem(item)) return
      withoutWaitingForDisk(db, () => write({ ...item, webhook: { ...item.webhook, lastStatus } }))
    },
  }
}

export type OverlayStore = ReturnType<typeof createOverlayStore>
