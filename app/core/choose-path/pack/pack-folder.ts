import { randomBytes } from 'node:crypto'
import { readFileSync, statSync } from 'node:fs'
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { renameWithRetry } from '../../files/rename-with-retry.ts'
import { tolerate } from '../../tolerate.ts'
import { assetsOf, type PackManifest, safeFileName, validateManifest } from './manifest.ts'

/** Below the root each version of the pack has a folder, and this file names the one that is installed. */
const POINTER = 'current.json'
/** Written last, so a folder without it is an unfinished download. */
const MANIFEST = 'manifest.json'

export interface InstalledPack {
  folder: string
  manifest: PackManifest
}

const folderName = ({ version, catalogSha256 }: PackManifest) =>
  `pack-${version}-${catalogSha256.slice(0, 12)}`

const readJson = (path: string) => JSON.parse(readFileSync(path, 'utf8'))

async function writeJson(path: string, value: object): Promise<void> {
  const temporary = `${path}.tmp-${process.pid}-${randomBytes(6).toString('hex')}`
  await writeFile(temporary, `${JSON.stringify(value, null, 2)}\n`, { mode: 0o600, flush: true })
  await renameWithRetry(temporary, path)
}

/** A file gets its name only after its hash has matched, so its size is all that is left to look at. */
export function isInPlace(path: string, bytes: number): boolean {
  const stats = statSync(path, { throwIfNoEntry: false })
  return stats?.isFile() === true && stats.size === bytes
}

/** Whatever is missing or damaged means the same: there is no pack, and a download mends it. */
export function readInstalled(root: string, host: string): InstalledPack | null {
  try {
    const dirName = safeFileName(readJson(join(root, POINTER)).dirName)
    if (!dirName) return null
    const folder = join(root, dirName)
    const manifest = validateManifest(readJson(join(folder, MANIFEST)), host)
    const isWhole = assetsOf(manifest).every(({ kind, fileName, bytes }) =>
      isInPlace(join(folder, kind, fileName), bytes),
    )
    return isWhole ? { folder, manifest } : null
  } catch {
    return null
  }
}

/** Answers the folder that this version's files go to. What an earlier attempt left in it stays. */
export async function prepareFolder(root: string, manifest: PackManifest): Promise<string> {
  const folder = join(root, folderName(manifest))
  for (const kind of ['doors', 'levels', 'sounds']) {
    await mkdir(join(folder, kind), { recursive: true, mode: 0o700 })
  }
  const leftovers = (await readdir(root)).filter(name => name.startsWith('.staging-'))
  for (const name of leftovers) {
    tolerate(`removing ${name}`, () => rm(join(root, name), { recursive: true, force: true }))
  }
  return folder
}

/** Until the last step of this, the earlier pack is the installed one. */
export async function install(root: string, manifest: PackManifest): Promise<void> {
  const dirName = folderName(manifest)
  await writeJson(join(root, dirName, MANIFEST), manifest)
  await writeJson(join(root, POINTER), { dirName })
}
