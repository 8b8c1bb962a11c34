/** For `upgradeTables`. The first step also meets files from before the steps were counted, which have these tables. */
export const TABLES = [
  `
  CREATE TABLE IF NOT EXISTS tiktok_gifts (
    gift_id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    coin_count INTEGER NOT NULL DEFAULT 0,
    image_url TEXT NOT NULL DEFAULT '',
    image_urls_json TEXT NOT NULL DEFAULT '[]',
    original_source TEXT NOT NULL DEFAULT 'seed',
    last_source TEXT NOT NULL DEFAULT 'seed',
    first_seen_at INTEGER,
    last_seen_at INTEGER,
    last_catalog_refresh_at INTEGER,
    seen_count INTEGER NOT NULL DEFAULT 0,
    is_seeded INTEGER NOT NULL DEFAULT 0,
    is_active INTEGER NOT NULL DEFAULT 1,
    raw_sample_json TEXT NOT NULL DEFAULT '{}',
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_tiktok_gifts_name ON tiktok_gifts (name COLLATE NOCASE);
  CREATE INDEX IF NOT EXISTS idx_tiktok_gifts_coin_count ON tiktok_gifts (coin_count);
  CREATE INDEX IF NOT EXISTS idx_tiktok_gifts_last_seen ON tiktok_gifts (last_seen_at);
  CREATE INDEX IF NOT EXISTS idx_tiktok_gifts_updated ON tiktok_gifts (updated_at);
  CREATE INDEX IF NOT EXISTS idx_tiktok_gifts_source ON tiktok_gifts (last_source);
  CREATE TABLE IF NOT EXISTS catalog_refreshes (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    refreshed_at INTEGER NOT NULL,
    gift_count INTEGER NOT NULL DEFAULT 0,
    status TEXT NOT NULL,
    error_message TEXT NOT NULL DEFAULT ''
  );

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
  `,
]
