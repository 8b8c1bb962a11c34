import { globSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { locate } from '#test/lanes.ts'

/** What neither compiler nor linter notices: lines that a new feature lacks, and old names in the docs. */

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

/** A router, a dashboard module or a normaliser does nothing without its line in a list. */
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

const CODE_IN_TEXT = /^```ts$[\s\S]*?^```$|`[^`\n]+`/gm
const FILE_OR_NAME = /\w[\w./-]*\.(?:tsx?|mjs|css|grit)\b|\b[A-Za-z]+[a-z][A-Z]\w*/g

/** Those of the guide's example, a jar, exist nowhere else. */
function findOldNames(): string[] {
  const files = globSync('{app,scripts,test}/**/*.{ts,tsx,mjs,css,grit}')
  const names = new Set(files.flatMap(file => read(file).match(/\w+/g) ?? []))
  const paths = files.map(file => `/${file.replaceAll('\\', '/')}`)
  return ['README.md', ...globSync('docs/*.md')].flatMap(doc => {
    const code = read(doc).match(CODE_IN_TEXT)?.join('\n') ?? ''
    return (code.match(FILE_OR_NAME) ?? [])
      .filter(name => !names.has(name) && !paths.some(path => path.endsWith(`/${name}`)))
      .filter(name => !/jar/i.test(name))
      .map(name => `${doc}: there is no ${name}.`)
  })
}

const shipped = JSON.stringify(JSON.parse(read('app/config/default-settings.json')))
const forgotten = [...findUnused(), ...findOldNames()]
if (shipped !== JSON.stringify(defaultSettings))
  forgotten.push('app/config/default-settings.json: the defaults have changed. Run `npm run defaults`.')

for (const line of forgotten) console.error(line)
process.exitCode = forgotten.length > 0 ? 1 : 0
