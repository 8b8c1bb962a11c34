/**
 * Installs media for Choose Your Path while no backend hands any out: `npm run path-pack -- <folder>`. The folder has
 * `doors/`, `levels/` and an `intro.mp3` (or another sound); docs/backend.md says what they may be. Without a folder it
 * makes a small sample.
 */
import { createHash } from 'node:crypto'
import { createReadStream, existsSync, mkdtempSync, openAsBlob, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { type AssetKind, PACK_ID, type PackAsset, validateAsset } from '#core/choose-path/pack/manifest.ts'
import { createPathPack, downloadHostOf } from '#core/choose-path/pack/pack.ts'
import { messageOf } from '#core/message-of.ts'
import { settings } from '#core/settings/store.ts'
import { makeSample } from './path-pack/sample.ts'

const host = downloadHostOf(settings.getSettings())

/** Not what the system itself leaves in a folder. */
const isMedia = (name: string) => !name.startsWith('.') && !/^(desktop\.ini|thumbs\.db)$/i.test(name)

function filesOf(folder: string): Record<AssetKind, string[]> {
  const namesIn = (path: string) => (existsSync(path) ? readdirSync(path).filter(isMedia) : [])
  const pathsIn = (kind: string) => namesIn(join(folder, kind)).map(name => join(folder, kind, name))
  return {
    doors: pathsIn('doors'),
    levels: pathsIn('levels'),
    sounds: namesIn(folder)
      .filter(name => name.startsWith('intro.'))
      .map(name => join(folder, name)),
  }
}

async function describeFile(path: string, kind: AssetKind): Promise<PackAsset> {
  const fileName = basename(path)
  const hash = createHash('sha256')
  await pipeline(createReadStream(path), hash)
  const url = `https://${host}/choose-your-path/${encodeURIComponent(fileName)}`
  const asset = { id: fileName, fileName, bytes: statSync(path).size, sha256: hash.digest('hex'), url }
  try {
    return validateAsset(asset, kind, host)
  } catch (error) {
    throw new Error(`${messageOf(error)}: ${path}`)
  }
}

/** The application's own installer does the work. We are the backend that it asks, and the host of the files. */
async function install(folder: string): Promise<void> {
  const files = filesOf(folder)
  for (const [kind, paths] of Object.entries(files)) {
    const wanted = kind === 'sounds' ? 'a sound called "intro"' : `a folder "${kind}" with files in it`
    if (paths.length === 0) throw new Error(`There must be ${wanted} in ${folder}.`)
  }
  const describeAll = (kind: AssetKind) => Promise.all(files[kind].map(path => describeFile(path, kind)))
  const [doors, levels, [intro]] = await Promise.all([
    describeAll('doors'),
    describeAll('levels'),
    describeAll('sounds'),
  ])
  const catalogSha256 = createHash('sha256')
    .update(JSON.stringify([doors, levels, intro]))
    .digest('hex')
  const manifest = { id: PACK_ID, version: 1, catalogSha256, doors, levels, intro }
  const paths = new Map(
    Object.values(files)
      .flat()
      .map(path => [basename(path), path]),
  )

  process.env.ZINTRA_BACKEND_URL ||= 'https://localhost'
  const pack = createPathPack({
    readSettings: settings.getSettings,
    async fetch(address) {
      const path = paths.get(decodeURIComponent(basename(String(address))))
      return path ? new Response(await openAsBlob(path)) : Response.json(manifest)
    },
  })
  const { state, message } = await pack.downloadPack()
  if (state !== 'ready') throw new Error(message)
  console.log(`${message} Zintra finds it within seconds, also while it runs.`)
  const introPath = pack.resolveAsset('sounds', intro!.fileName)!
  console.log(`What a backend would answer: ${join(dirname(dirname(introPath)), 'manifest.json')}`)
}

const [given] = process.argv.slice(2)
const folder = given
  ? // npm has changed to the repository's folder.
    resolve(process.env.INIT_CWD ?? '.', given)
  : mkdtempSync(join(tmpdir(), 'zintra-pack-'))
try {
  if (!given) {
    console.log('Drawing a small sample…')
    await makeSample(folder)
  }
  await install(folder)
} catch (error) {
  console.error(`No pack was installed. ${messageOf(error)}`)
  process.exitCode = 1
} finally {
  if (!given) rmSync(folder, { recursive: true, force: true })
}
