/**
 * Copies the platforms' own marks out of the package that collects them, since an update should need no new package for
 * eleven kilobytes. Run `npm run art` after a platform was added here.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import {
  siBluesky,
  siDiscord,
  siFacebook,
  siInstagram,
  siKick,
  siPatreon,
  siReddit,
  siSnapchat,
  siSpotify,
  siSteam,
  siTelegram,
  siThreads,
  siTiktok,
  siTwitch,
  siX,
  siYoutube,
} from 'simple-icons'

const ICONS = [
  siTiktok,
  siInstagram,
  siYoutube,
  siTwitch,
  siKick,
  siX,
  siFacebook,
  siDiscord,
  siSnapchat,
  siThreads,
  siBluesky,
  siReddit,
  siPatreon,
  siSteam,
  siTelegram,
  siSpotify,
]

const lines = ICONS.map(({ slug, path }) => `export const ${slug} =\n  '${path}'\n`)
writeFileSync(
  join(import.meta.dirname, '..', '..', 'app', 'contracts', 'socials', 'marks.ts'),
  `/** Written by scripts/art/platform-marks.ts: one path each on a grid of 24. */\n${lines.join('')}`,
)
