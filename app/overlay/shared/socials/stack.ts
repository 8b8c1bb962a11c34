import type { SocialsLook } from '#contracts/socials/look.ts'
import { element } from '../element.ts'
import type { Chip } from './chip.ts'
import type { Alignment, Later, SocialsMountState } from './mount-state.ts'
import { alignOffset, capFor, forceLayout, setBg, setPixels, slicedBg, snap } from './sliced-background.ts'

/** The layouts in which accounts take turns in one place. */

const SWAP_MS = 560
const ISLAND_MS = { unfoldAfterEntry: 450, swap: 380, unfold: 560, foldBeforeExit: 480 }

function createStack(halves: readonly Chip[], later: Later) {
  const chips = halves.map(({ tile, text }) => element('div', 'chip', tile, text))
  const items = chips.map(chip => element('div', 'sc-item', element('div', 'sc-wipe', chip)))
  let active = items[0]!
  active.classList.add('is-in')

  function swapStack(index: number): void {
    const previous = active
    const next = items[index % items.length]!
    if (next === previous) return
    active = next
    // Back to the entry pose first, in case it has not finished leaving.
    next.className = 'sc-item'
    forceLayout(next)
    next.className = 'sc-item is-anim is-in'
    previous.className = 'sc-item is-anim is-out'
    later(SWAP_MS, () => {
      previous.classList.remove('is-anim', 'is-out')
      next.classList.remove('is-anim')
    })
  }

  return { chips, roll: element('div', 'sc-roll', ...items), swapStack }
}

export function mountStack(halves: readonly Chip[], look: SocialsLook, later: Later): SocialsMountState {
  const { roll, swapStack } = createStack(halves, later)
  const root =
    look.layout === 'pill'
      ? element('div', 'sc-pill', element('div', 'frame', roll))
      : element('div', 'sc-lt', roll)
  return { root, go: swapStack }
}

export function mountIsland(
  halves: readonly Chip[],
  look: SocialsLook,
  { alignment, later, expanded }: { alignment: Alignment; later: Later; expanded: boolean },
): SocialsMountState {
  const { chips, roll, swapStack } = createStack(halves, later)
  const root = element('div', expanded ? 'sc-island' : 'sc-island compact', slicedBg(), roll)
  const isFolded = () => root.classList.contains('compact')
  let active = 0
  let morph = () => {}

  function setFolded(folded: boolean): void {
    root.classList.toggle('compact', folded)
    morph()
  }

  function islandSetup(): void {
    const widths = chips.map(chip => chip.offsetWidth)
    const height = chips[0]!.offsetHeight
    const max = Math.max(...widths)
    const place = (width: number) => alignOffset(alignment, width, max)
    for (const [index, { tile }] of halves.entries()) {
      const folded = place(height) + (height - tile.offsetWidth) / 2
      setPixels(chips[index]!, { cs: folded - place(widths[index]!) - tile.offsetLeft })
    }
    morph = () => {
      const width = isFolded() ? height : widths[active]!
      setBg(root, { cap: capFor(look, height), max, width, offset: place(width) })
    }
    morph()
  }

  return {
    root,
    setup: () => snap(root, islandSetup),
    go(index) {
      const next = index % chips.length
      if (next === active) return
      setFolded(true)
      later(ISLAND_MS.swap, () => {
        active = next
        swapStack(next)
      })
      later(ISLAND_MS.unfold, () => setFolded(false))
    },
    enter: () => later(ISLAND_MS.unfoldAfterEntry, () => setFolded(false)),
    leave() {
      if (isFolded()) return 0
      setFolded(true)
      return ISLAND_MS.foldBeforeExit
    },
  }
}
