/** Reads the commentary back: the lines are all that the page is told of rounds, matches and the champion. */

const MARKERS = [
  ['⚽', 'goal', 'GOAL!'],
  ['✅', 'advance', 'ADV'],
  ['🚨', 'dq', 'DQ'],
  ['💀', 'chaos', 'CHAOS'],
  ['🔄', 'counter', 'CTR'],
  ['🧱', 'save', 'SAVE'],
  ['🚀', 'attack', 'ATK'],
  ['🎲', 'attack', 'ATK'],
  ['⏭️', 'bye', 'BYE'],
] as const

export interface Match {
  round: string
  left: string
  right: string
  stadium: string
}

export type Meaning =
  | { is: 'opening'; seconds?: number }
  | { is: 'lock'; players?: number }
  | { is: 'match'; match: Match }
  | { is: 'champion'; name: string }
  | { is: 'refusal' | 'play' }

const markerOf = (line: string) => MARKERS.find(([marker]) => line.startsWith(marker))

export function classifyLine(line: string): { kind: string; tag: string } {
  const known = markerOf(line)
  if (known) return { kind: known[1], tag: known[2] }
  return line.includes('[BOT]') ? { kind: 'counter', tag: 'BOT' } : { kind: 'attack', tag: 'LIVE' }
}

export function stripLeadIcon(line: string): string {
  return line.replace(/^[^\p{L}\p{N}_@#]+/u, '').trim()
}

function parseMatchAnnouncement(line: string): Match | undefined {
  const form = /^(?<round>.+?) is about to start,\s+(?<left>.+?)\s+vs\s+(?<right>.+?)\s+at\s+(?<stadium>.+)!$/
  return form.exec(stripLeadIcon(line))?.groups as Match | undefined
}

/** A hyphen ends the name only between blanks: one of the bots is called "C-Block". */
function extractChampion(line: string): string {
  const text = stripLeadIcon(line)
  return (/^WINNER:\s*(.+?)(?:\s*—|\s+-\s|$)/.exec(text)?.[1] ?? text) || 'Champion'
}

const numberIn = (line: string, form: RegExp) => Number(form.exec(line)?.[1]) || undefined

/** Lines that carry names are recognised first, so that a viewer called "UNLOCKED" locks nothing. */
export function readLine(line: string): Meaning {
  if (markerOf(line)) return { is: 'play' }
  if (line.startsWith('🏆')) return { is: 'champion', name: extractChampion(line) }
  const match = parseMatchAnnouncement(line)
  if (match) return { is: 'match', match }
  if (/Chat Battle starting|Type !join/.test(line))
    return { is: 'opening', seconds: numberIn(line, /(\d+) seconds/) }
  if (line.includes('Not enough players')) return { is: 'refusal' }
  if (/LOCKED|TEST BATTLE/.test(line)) return { is: 'lock', players: numberIn(line, /(\d+)\s+player/i) }
  return { is: 'play' }
}
