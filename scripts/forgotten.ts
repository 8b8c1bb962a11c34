import { globSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { locate } from '#test/lanes.ts'

/**
 * Names the lines that a new feature still lacks. A router, a dashboard module or a normaliser does nothing without its
 * line in a list, and the compiler says nothing of a file that nobody names.
 */
const IMPORT = /^(?:import|export) (?:type )?(?:\{([^}]*)\}|\* as \w+) from '([^']+)'|\bimport\('([^']+)'\)/gm
const EXPORT = /^export (?:async )?(?:function|const|class) (\w+)/gm

const read = (file: string) => readFileSync(file, 'utf8')

/** As `path name`, or `path *` where a file is imported whole. */
function findImported(): Set<string> {
  const imported = new Set<string>()
  for (const file of globSync('{app,scripts,test}/**/*.{ts,tsx}')) {
    for (const [, names = '*', from, lazy = ''] of read(file).matchAll(IMPORT)) {
      for (const name of names.split(','))
        imported.add(`${locate(from ?? lazy, file)} ${name.trim().replace(/^type | as .*/g, '')}`)
    }
  }
  return imported
}

function findUnused(): string[] {
  const imported = findImported()
  return globSync('app/**/*.{ts,tsx}').flatMap(file => {
    const code = read(file).replace(/'[^'\n]*'/g, '')
    return Array.from(code.matchAll(EXPORT), ([, name]) => name!)
      .filter(name => !imported.has(`${resolve(file)} ${name}`) && !imported.has(`${resolve(file)} *`))
      .filter(name => code.match(new RegExp(`\\b${name}\\b`, 'g'))!.length === 1)
      .map(name => `${file}: nobody uses ${name}. Does it lack its line in a list?`)
  })
}

const shipped = JSON.stringify(JSON.parse(read('app/config/default-settings.json')))
const forgotten = findUnused()
if (shipped !== JSON.stringify(defaultSettings))
  forgotten.push('app/config/default-settings.json: the defaults have changed. Run `npm run defaults`.')

for (const line of forgotten) console.error(line)
process.exitCode = forgotten.length > 0 ? 1 : 0
