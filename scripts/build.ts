import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { dirname, extname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'esbuild'

/**
 * Bundles every page into `dist/`. A page is a folder with an `index.html` and a `main.ts` (or `.tsx`);
 * `chat-feed/` becomes `chat-feed.html`, `chat-feed.js` and, where it imports styles, `chat-feed.css`.
 * Each script and stylesheet of `shared/` is built on its own as well, for pages that load them by address.
 * Pictures, sounds and other files outside of page folders are copied to the same place.
 */
const ROOT = dirname(dirname(fileURLToPath(import.meta.url)))
const DIST = join(ROOT, 'dist')
const STAMP = join(DIST, '.built')
const PAGE_ROOTS: PageRoot[] = [
  // Overlays are served at `/`, some of them at deeper paths, so what they load needs whole paths.
  { source: 'app/overlay', target: 'overlay', publicPath: '/', loadedByAddress: 'shared' },
  { source: 'app/shell/pages', target: 'shell' },
]
/** Run in a page before its own scripts. The shell's sandbox takes each as one file in Node's old module format. */
const PRELOADS = ['app/shell/bridge/preload.ts', 'app/shell/bridge/popup-preload.ts']
/** Everything that can end up in a page. */
const INPUTS = [
  'app/contracts',
  'app/overlay',
  'app/shell/pages',
  ...PRELOADS,
  'scripts/build.ts',
  'package-lock.json',
]
/** Copied as they are, and what a page gets when it imports one is its address. */
const ASSET_TYPES = [
  '.png',
  '.ico',
  '.jpg',
  '.webp',
  '.gif',
  '.svg',
  '.woff2',
  '.mp3',
  '.ogg',
  '.wav',
  '.webm',
]

interface PageRoot {
  source: string
  target: string
  publicPath?: string
  /** The folder whose scripts and stylesheets are also built one by one. */
  loadedByAddress?: string
}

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

function filesBelow(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => join(entry.parentPath, entry.name))
}

const isCode = (file: string) => /\.tsx?$/.test(file) && !/\.(test|d)\.tsx?$/.test(file)
const isAsset = (file: string) => ASSET_TYPES.includes(extname(file))

/**
 * The variable fonts come under names such as "Nunito Variable"; people and settings call them "Nunito". Older
 * font formats are for browsers that no page of ours runs in.
 */
const fontStyles: Plugin = {
  name: 'font-styles',
  setup(build) {
    build.onLoad({ filter: /@fontsource.*\.css$/ }, ({ path }) => ({
      contents: readFileSync(path, 'utf8')
        .replaceAll(" Variable'", "'")
        .replace(/, url\([^)]*\.woff\) format\('woff'\)/g, ''),
      loader: 'css',
    }))
  },
}

async function bundle(root: PageRoot): Promise<Map<string, Uint8Array>> {
  // Loaded here, so that an up-to-date start does not pay for it.
  const esbuild = await import('esbuild')
  const folder = join(ROOT, root.source)
  const outdir = join(DIST, root.target)
  const files = new Map<string, Uint8Array>()
  const entryPoints: Array<{ in: string; out: string }> = []
  function addPage(path: string, name: string): void {
    files.set(join(outdir, `${name}.html`), readFileSync(join(path, 'index.html')))
    const main = ['main.ts', 'main.tsx'].map(file => join(path, file)).find(existsSync)
    if (main) entryPoints.push({ in: main, out: name })
  }
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    if (entry.name === 'customize') {
      for (const page of readdirSync(path, { withFileTypes: true })) {
        if (page.isDirectory()) addPage(join(path, page.name), `customize-${page.name}`)
      }
    } else if (!entry.isDirectory()) {
      if (isAsset(path) || path.endsWith('.html')) files.set(join(outdir, entry.name), readFileSync(path))
    } else if (existsSync(join(path, 'index.html'))) {
      addPage(path, entry.name)
    } else {
      for (const file of filesBelow(path)) {
        const name = relative(folder, file)
        if (isAsset(file)) files.set(join(outdir, name), readFileSync(file))
        else if (entry.name === root.loadedByAddress && (isCode(file) || file.endsWith('.css')))
          entryPoints.push({ in: file, out: name.replace(/\.\w+$/, '') })
      }
    }
  }
  const { outputFiles } = await esbuild.build({
    entryPoints,
    outdir,
    publicPath: root.publicPath,
    write: false,
    bundle: true,
    format: 'iife',
    target: 'chrome100',
    jsx: 'automatic',
    jsxImportSource: 'preact',
    minify: true,
    sourcemap: 'linked',
    loader: Object.fromEntries(ASSET_TYPES.map(type => [type, 'file'] as const)),
    assetNames: 'assets/[name]-[hash]',
    plugins: [fontStyles],
    logLevel: 'warning',
  })
  for (const { path, contents } of outputFiles) files.set(path, contents)
  return files
}

async function bundlePreloads(): Promise<Map<string, Uint8Array>> {
  const esbuild = await import('esbuild')
  const { outputFiles } = await esbuild.build({
    entryPoints: PRELOADS.map(file => join(ROOT, file)),
    outdir: join(DIST, 'preload'),
    write: false,
    bundle: true,
    format: 'cjs',
    external: ['electron'],
    loader: { '.svg': 'dataurl' },
    minify: true,
    logLevel: 'warning',
  })
  return new Map(outputFiles.map(({ path, contents }) => [path, contents]))
}

/** File by file, each whole or not at all: a running page or a test may read `dist/` at any moment. */
function replaceFiles(folder: string, files: Map<string, Uint8Array>): void {
  for (const [path, contents] of files) {
    if (existsSync(path) && readFileSync(path).equals(contents)) continue
    mkdirSync(dirname(path), { recursive: true })
    const temporary = `${path}.${process.pid}.tmp`
    writeFileSync(temporary, contents)
    renameSync(temporary, path)
  }
  for (const path of filesBelow(folder)) {
    if (!files.has(path) && !path.endsWith('.tmp')) rmSync(path, { force: true })
  }
}

async function build(): Promise<void> {
  const started = performance.now()
  const startedAt = new Date()
  for (const root of PAGE_ROOTS) replaceFiles(join(DIST, root.target), await bundle(root))
  replaceFiles(join(DIST, 'preload'), await bundlePreloads())
  writeFileSync(STAMP, '')
  // A file saved while the build ran must count as newer than the build.
  utimesSync(STAMP, startedAt, startedAt)
  console.log(`Pages built in ${Math.round(performance.now() - started)} ms`)
}

if (!isUpToDate()) await build()
