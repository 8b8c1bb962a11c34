import { cpSync, existsSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * Bundles every page into `dist/`. A page is a folder with an `index.html` and a `main.ts` (or `.tsx`);
 * `chat-feed/` becomes `chat-feed.html`, `chat-feed.js` and, where it imports styles, `chat-feed.css`.
 * Files of `overlay/shared` are built one by one as well, for pages that load them by address.
 */
const ROOT = dirname(dirname(fileURLToPath(import.meta.url)))
const DIST = join(ROOT, 'dist')
const STAMP = join(DIST, '.built')
const PAGE_ROOTS = [
  { source: 'app/overlay', target: 'overlay' },
  { source: 'app/shell/pages', target: 'shell' },
]
/** Everything that can end up in a page. */
const INPUTS = ['app/contracts', 'app/overlay', 'app/shell/pages', 'scripts/build.ts', 'package-lock.json']

function newestChange(path: string): number {
  const stat = statSync(path)
  if (!stat.isDirectory()) return stat.mtimeMs
  return readdirSync(path).reduce(
    (newest, name) => Math.max(newest, newestChange(join(path, name))),
    stat.mtimeMs,
  )
}

function isUpToDate(): boolean {
  if (!existsSync(STAMP)) return false
  const built = statSync(STAMP).mtimeMs
  return INPUTS.every(input => newestChange(join(ROOT, input)) <= built)
}

async function build(): Promise<void> {
  // Loaded here, so that an up-to-date start does not pay for it.
  const esbuild = await import('esbuild')
  const started = performance.now()
  const startedAt = new Date()
  rmSync(DIST, { recursive: true, force: true })
  for (const { source, target } of PAGE_ROOTS) {
    const outdir = join(DIST, target)
    mkdirSync(outdir, { recursive: true })
    const entryPoints: Record<string, string> = {}
    for (const name of readdirSync(join(ROOT, source))) {
      const folder = join(ROOT, source, name)
      if (!statSync(folder).isDirectory()) {
        cpSync(folder, join(outdir, name))
        continue
      }
      if (name === 'shared') {
        for (const file of readdirSync(folder)) {
          if (/\.(ts|tsx|css)$/.test(file) && !/\.(test|d)\.tsx?$/.test(file)) {
            const stem = file.replace(/\.\w+$/, '')
            entryPoints[`shared/${stem}${file.endsWith('.css') ? '-css' : ''}`] = join(folder, file)
          }
        }
        continue
      }
      if (!existsSync(join(folder, 'index.html'))) {
        cpSync(folder, join(outdir, name), { recursive: true })
        continue
      }
      cpSync(join(folder, 'index.html'), join(outdir, `${name}.html`))
      const main = ['main.ts', 'main.tsx'].map(file => join(folder, file)).find(existsSync)
      if (main) entryPoints[name] = main
    }
    if (Object.keys(entryPoints).length === 0) continue
    await esbuild.build({
      entryPoints,
      outdir,
      bundle: true,
      format: 'iife',
      target: 'chrome100',
      jsx: 'automatic',
      jsxImportSource: 'preact',
      minify: true,
      sourcemap: 'linked',
      loader: { '.woff2': 'file', '.woff': 'empty', '.svg': 'file', '.png': 'file' },
      assetNames: 'assets/[name]-[hash]',
      logLevel: 'warning',
    })
  }
  writeFileSync(STAMP, '')
  // A file saved while the build ran must count as newer than the build.
  const { utimesSync } = await import('node:fs')
  utimesSync(STAMP, startedAt, startedAt)
  console.log(`Pages built in ${Math.round(performance.now() - started)} ms`)
}

if (!isUpToDate()) await build()
