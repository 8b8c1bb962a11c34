import type { SocialsOverlaySettings } from '#contracts/settings/socials-overlay.ts'

interface ScreenTime {
  line: string
  sub: string
  /** When the badge is on, in per cent of a strip of time. */
  blocks: { left: number; width: number }[]
}

export const counted = (count: number, noun: string) => `${count} ${noun}${count === 1 ? '' : 's'}`

/** How much of a stream the badge takes up with this many accounts. */
export function screenTime(
  { enabled, presence }: Pick<SocialsOverlaySettings, 'enabled' | 'presence'>,
  count: number,
): ScreenTime {
  const { mode, holdSeconds: hold, waitMinutes } = presence
  if (!enabled)
    return { line: 'Turned off.', sub: 'Nothing shows on stream until Enabled is switched on.', blocks: [] }
  if (count === 0) {
    return {
      line: 'Add an account to get started.',
      sub: 'Nothing shows on stream until at least one account is on.',
      blocks: [],
    }
  }
  if (mode === 'always') {
    const sub = count > 1 ? `Rolls through ${count} accounts, ${hold} s each.` : 'Shows 1 account.'
    return { line: 'Always on screen.', sub, blocks: [{ left: 0, width: 100 }] }
  }
  // One second more for sliding in and out.
  const seconds = (mode === 'pulse' ? 1 : count) * hold + 1
  const wait = waitMinutes * 60
  const cycle = seconds + wait
  const share = Math.max(1, Math.round((100 * seconds) / cycle))
  const visit = mode === 'pulse' ? 'One account per visit,' : `${counted(count, 'account')} x`
  const ofStrip = (time: number) => (100 * time) / (3 * cycle)
  return {
    line: `About ${seconds} s on screen every ${waitMinutes} min, roughly ${share}% of your stream.`,
    sub: `${visit} ${hold} s each, plus the slide in and out.`,
    blocks: [0, 1, 2].map(index => ({
      left: ofStrip(index * cycle + wait / 2),
      width: Math.max(1.5, ofStrip(seconds)),
    })),
  }
}
