import { randomInt } from 'node:crypto'
import {
  type CreatorItem,
  type CreatorScreen,
  isWebhookItem,
  MAX_SCREEN_COUNT,
  type ScreenRenderData,
} from '#contracts/features/creator.ts'
import type { OverlayStore, StoreDeps } from './overlays.ts'

const MAX_SLUG_LENGTH = 80

const randomName = () => Array.from({ length: 10 }, () => randomInt(36).toString(36)).join('')

function slugify(name: string): string {
  const dashed = name.toLowerCase().replace(/[^a-z0-9]+/g, '-')
  return dashed.replace(/^-/, '').slice(0, MAX_SLUG_LENGTH).replace(/-$/, '')
}

function uniqueSlug(name: string, taken: string[]): string {
  const base = slugify(name) || `screen-${randomName()}`
  let slug = base
  for (let count = 2; taken.includes(slug); count++) {
    const ending = `-${count}`
    slug = base.slice(0, MAX_SLUG_LENGTH - ending.length) + ending
  }
  return slug
}

/** Screens, and which item is on which. Names have passed `cleanName`. */
export function createScreenStore({ db, wallNow, onChange }: StoreDeps, overlays: OverlayStore) {
  const selectScreens = db.prepare(`
    SELECT id, name, slug, created_at AS createdAt, updated_at AS updatedAt
    FROM creator_screens ORDER BY updated_at DESC, created_at DESC`)
  const selectAssigned = db.prepare(
    'SELECT overlay_id FROM creator_screen_overlays WHERE screen_id = ? ORDER BY assigned_at, overlay_id',
  )
  const insert = db.prepare(`
    INSERT INTO creator_screens (id, name, slug, created_at, updated_at) VALUES (:id, :name, :slug, :now, :now)`)
  const rename = db.prepare('UPDATE creator_screens SET name = ?, updated_at = ? WHERE id = ?')
  const touch = db.prepare('UPDATE creator_screens SET updated_at = ? WHERE id = ?')
  const remove = db.prepare('DELETE FROM creator_screens WHERE id = ?')
  // An item is on one Screen at most, so this also takes it off the one that it was on.
  const assign = db.prepare(
    'REPLACE INTO creator_screen_overlays (screen_id, overlay_id, assigned_at) VALUES (?, ?, ?)',
  )
  const unassign = db.prepare('DELETE FROM creator_screen_overlays WHERE screen_id = ? AND overlay_id = ?')

  /** The latest change first. */
  function listScreens(): CreatorScreen[] {
    return selectScreens.all().map(row => {
      const assignedOverlayIds = selectAssigned.all(row.id!).map(({ overlay_id }) => String(overlay_id))
      return { ...row, assignedOverlayIds } as CreatorScreen
    })
  }

  const getScreen = (id: string) => listScreens().find(screen => screen.id === id) ?? null

  function itemsOn(screen: CreatorScreen): CreatorItem[] {
    return screen.assignedOverlayIds.flatMap(id => overlays.getOverlay(id) ?? [])
  }

  return {
    listScreens,

    /** Null when there are as many as there may be. */
    createScreen(name: string): CreatorScreen | null {
      const slugs = listScreens().map(screen => screen.slug)
      if (slugs.length >= MAX_SCREEN_COUNT) return null
      const id = `scr_${randomName()}`
      insert.run({ id, name, slug: uniqueSlug(name, slugs), now: wallNow() })
      return getScreen(id)
    },

    renameScreen(id: string, name: string): CreatorScreen | null {
      rename.run(name, wallNow(), id)
      return getScreen(id)
    },

    deleteScreen(id: string): void {
      remove.run(id)
      onChange()
    },

    /** Null unless both exist. */
    assignOverlay(screenId: string, overlayId: string): CreatorScreen | null {
      if (!getScreen(screenId) || !overlays.getOverlay(overlayId)) return null
      assign.run(screenId, overlayId, wallNow())
      onChange()
      touch.run(wallNow(), screenId)
      return getScreen(screenId)
    },

    unassignOverlay(screenId: string, overlayId: string): void {
      unassign.run(screenId, overlayId)
      onChange()
    },

    assignedWebhookOverlays: () => listScreens().flatMap(itemsOn).filter(isWebhookItem),

    getRenderData(slug: string): ScreenRenderData | null {
      const screen = listScreens().find(candidate => candidate.slug === slug)
      return screen ? { screen, overlays: itemsOn(screen).filter(item => !isWebhookItem(item)) } : null
    },
  }
}

export type ScreenStore = ReturnType<typeof createScreenStore>
