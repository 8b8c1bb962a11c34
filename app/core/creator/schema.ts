export const CREATOR_SCHEMA = `
  CREATE TABLE IF NOT EXISTS creator_overlays (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    overlay_json TEXT NOT NULL,
    saved_at INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_creator_overlays_saved_at ON creator_overlays (saved_at);

  CREATE TABLE IF NOT EXISTS creator_screens (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    slug TEXT NOT NULL UNIQUE,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_creator_screens_updated ON creator_screens (updated_at);

  CREATE TABLE IF NOT EXISTS creator_screen_overlays (
    screen_id TEXT NOT NULL REFERENCES creator_screens (id) ON DELETE CASCADE,
    overlay_id TEXT NOT NULL UNIQUE REFERENCES creator_overlays (id) ON DELETE CASCADE,
    assigned_at INTEGER NOT NULL,
    PRIMARY KEY (screen_id, overlay_id)
  );
  CREATE INDEX IF NOT EXISTS idx_creator_screen_overlays_screen ON creator_screen_overlays (screen_id, assigned_at);
`
