import type { Announcement } from '#contracts/features/news.ts'
import { isRecord, recordOf } from '#contracts/readers.ts'
import { acceptAddress } from './accept-address.ts'

const textUpTo = (value: unknown, limit: number) =>
  typeof value === 'string' && value.length <= limit ? value : undefined

/** The announcement in the file, if it is switched on, valid and meant for the installed version. */
export function readAnnouncement(
  file: unknown,
  installedVersion: string,
  downloadHost: string,
): Announcement | undefined {
  if (!isRecord(file) || file.show !== true) return undefined
  const title = textUpTo(file.title, 80)
  const body = textUpTo(file.body, 200)
  const version = textUpTo(file.version, 32)
  if (title === undefined || body === undefined || version === undefined) return undefined

  const mode = file.mode === 'whatsnew' ? 'whatsnew' : 'update'
  const isForUs = mode === 'whatsnew' ? version === installedVersion : version !== installedVersion
  if (!isForUs) return undefined

  const details = recordOf(file.details)
  const lines: unknown[] = Array.isArray(details.changelog) ? details.changelog : []
  const url = mode === 'update' ? acceptAddress(file.url, [downloadHost]) : undefined
  return {
    mode,
    version,
    title,
    body,
    kicker: textUpTo(details.kicker, 40),
    changelog: lines.flatMap(line => textUpTo(line, 120) || []).slice(0, 8),
    download: url ? { url, label: textUpTo(details.ctaLabel, 40) || 'Download' } : undefined,
  }
}
