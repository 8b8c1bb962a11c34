import './stage.css'
import { resolveFont } from '#contracts/fonts.ts'
import { element } from '../element.ts'
import { keepJoined } from '../joined-letters.ts'
import { isPreview } from '../page-mode.ts'

/** What the counter and the win/loss tally have in common: one view, in the middle, shrunk to fit the source. */

const MARGIN = 16
const SMALLEST_TITLE = 6
/** The share of its size down to which a title is shrunk before a word of it breaks. */
const LEAST_WHOLE = 0.5

export interface View {
  node: HTMLElement
  /** Before the view is measured. */
  fitInside?(): void
}

interface StageLook<Preset> {
  enabled: boolean
  preset: Preset
  title: string
  showTitle: boolean
  fontFamily: string
}

interface Styles {
  /** Each becomes `--name`, and `--name-rgb` for its translucent shades. */
  colors: Record<string, string>
  pixels: Record<string, number>
}

export function createStage<Preset extends string, Built extends View>(build: (preset: Preset) => Built) {
  const stage = element('main', 'stage')
  const set = (name: string, value: string) => stage.style.setProperty(`--${name}`, value)
  let view: Built | undefined

  function fitSource(): void {
    if (!view || stage.hidden) return
    for (const words of stage.querySelectorAll<HTMLElement>('.title, .caps')) keepJoined(words)
    view.fitInside?.()
    const room = (length: number) => Math.max(1, length - 2 * MARGIN)
    const scale = Math.min(1, room(innerWidth) / stage.offsetWidth, room(innerHeight) / stage.offsetHeight)
    stage.style.transform = `translate(-50%, -50%) scale(${scale})`
  }

  /** Answers the view, which is a new one only for another preset. */
  function apply(look: StageLook<Preset>, { colors, pixels }: Styles): Built {
    for (const [name, color] of Object.entries(colors)) {
      set(name, color)
      set(`${name}-rgb`, [1, 3, 5].map(at => Number.parseInt(color.slice(at, at + 2), 16)).join(', '))
    }
    for (const [name, size] of Object.entries(pixels)) set(name, `${size}px`)
    stage.style.fontFamily = resolveFont(look.fontFamily).cssFamily
    stage.hidden = !look.enabled

    if (!view || stage.dataset.preset !== look.preset) {
      view = build(look.preset)
      stage.dataset.preset = look.preset
      stage.replaceChildren(view.node)
    }
    for (const title of stage.querySelectorAll<HTMLElement>('.title')) {
      title.textContent = look.title
      title.hidden = !look.showTitle || !look.title
    }
    return view
  }

  document.body.classList.toggle('preview-mode', isPreview)
  document.body.append(stage)
  addEventListener('resize', fitSource)
  document.fonts.addEventListener('loadingdone', fitSource)
  return {
    apply,
    /** After each change of what the view shows. Nobody sees it before the first. */
    reveal(): void {
      fitSource()
      stage.classList.add('ready')
    },
  }
}

/** The stage fills it in. */
export function titleLine(): HTMLElement {
  const title = element('div', 'title')
  title.dir = 'auto'
  return title
}

/**
 * Breaks a long title into lines and shrinks it until it fits: nobody reads one that sticks out of a round view. A word
 * stays whole for as long as it can be read.
 */
export function fitTitle(title: HTMLElement, width: number, height: number): void {
  title.className = 'title fits'
  // Of the scripts that may break between any two letters, it alone has spaces between its words.
  title.classList.toggle('spaced', /\p{Script=Hangul}/u.test(title.textContent))
  title.style.width = `${width}px`
  title.style.fontSize = ''
  const wanted = Number.parseFloat(getComputedStyle(title).fontSize)
  let size = wanted
  while (size > SMALLEST_TITLE && (title.scrollWidth > title.clientWidth || title.offsetHeight > height)) {
    size = Math.max(SMALLEST_TITLE, size * 0.94)
    title.style.fontSize = `${size}px`
    title.classList.toggle('breaks', size < wanted * LEAST_WHOLE)
  }
}
