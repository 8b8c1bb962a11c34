import type { SocialsLook } from '#contracts/socials/look.ts'
import { element } from '../element.ts'
import type { Chip } from './chip.ts'
import type { Alignment, SocialsMountState } from './mount-state.ts'
import { alignOffset, capFor, setBg, setPixels, slicedBg, snap } from './sliced-background.ts'

/** Every icon stays in sight, and the active one opens to show its text. */
export function mountDock(
  halves: readonly Chip[],
  look: SocialsLook,
  { alignment, startIndex }: { alignment: Alignment; startIndex: number },
): SocialsMountState {
  const entries = halves.map(({ tile, text }) => ({
    icon: element('div', 'dk-ic', tile),
    label: element('div', 'dk-lab', text),
  }))
  const track = element('div', 'dk-track', ...entries.flatMap(({ icon, label }) => [icon, label]))
  const root = element('div', 'sc-dock', slicedBg(), track)
  let active = startIndex
  let morph = () => {}

  const em = look.fontSize
  const iconSize = 2 * em
  const inset = 0.3 * em
  const gap = 0.4 * em
  const extra = 0.2 * em
  const height = iconSize + 2 * inset
  const closedWidth = 2 * inset + entries.length * (iconSize + gap) - gap
  const slot = (index: number) => inset + index * (iconSize + gap)

  function dockSetup(): void {
    const openings = entries.map(({ label }) => label.offsetWidth + extra)
    const max = closedWidth + Math.max(...openings)
    const offsets = openings.map(opening => alignOffset(alignment, closedWidth + opening, max))
    setPixels(root, { height })
    for (const [index, { label }] of entries.entries()) {
      setPixels(label, { x: offsets[index]! + slot(index) + iconSize + extra / 2 })
    }
    morph = () => {
      const opening = openings[active]!
      const offset = offsets[active]!
      for (const [index, { icon, label }] of entries.entries()) {
        setPixels(icon, { x: offset + slot(index) + (index > active ? opening : 0) })
        icon.classList.toggle('on', index === active)
        label.classList.toggle('on', index === active)
      }
      setBg(root, { cap: capFor(look, height), max, width: closedWidth + opening, offset })
    }
    morph()
  }

  return {
    root,
    setup: () => snap(root, dockSetup),
    go(index) {
      active = index % entries.length
      morph()
    },
  }
}
