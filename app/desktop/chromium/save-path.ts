import { homedir } from 'node:os'
import nodePath from 'node:path'

/** Windows takes none of these in a name. After a colon it would even hide what is saved, in a stream of an empty file. */
const NOT_IN_NAMES = /[<>:"|?*]/
/** Its devices, which swallow whatever is written to them. */
const DEVICE = /^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i

/** As a streamer means it: a bare name stays where we proposed, and the file manager's quotes and the system's variables count. */
export function readPath(typed: string, proposed: string, path = nodePath): string {
  const named = typed
    .trim()
    .replace(/^"(.*)"$/, '$1')
    .replace(/^~(?=$|[/\\])/, () => homedir())
    .replace(/%([^%]+)%/g, (text, name) => process.env[name] ?? text)
  return path.resolve(path.dirname(proposed), named)
}

/** The typed name may lack the ending by which the system finds the file's program. */
export function withEnding(file: string, proposed: string, endings: string[], path = nodePath): string {
  const ending = path.extname(file).slice(1).toLowerCase()
  return !endings.length || endings.includes(ending) ? file : file + path.extname(proposed)
}

/** Why no file can have this name, as a sentence. */
export function findNameFault(file: string, path = nodePath): string | undefined {
  if (path.sep !== '\\') return undefined
  const name = path.basename(file)
  if (NOT_IN_NAMES.test(name)) return 'A file name can\'t contain any of these: < > : " | ? *'
  if (DEVICE.test(name)) return `Windows keeps the name ${name} for itself.`
  return undefined
}
