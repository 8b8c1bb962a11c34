import type { ComponentChildren } from 'preact'
import { Glyph, type GlyphName } from './glyph.tsx'

interface ButtonBase {
  /** One `primary` in sight at a time; `tinted` for the main one of each of many cards; `danger` for what can't be undone. */
  kind?: 'plain' | 'primary' | 'tinted' | 'quiet' | 'danger'
  small?: boolean
  disabled?: boolean
  /** Its work is under way: it shows so and takes no press, but keeps the focus. */
  busy?: boolean
  /** For one that opens and closes something: whether that is open. A double click opens it. */
  expanded?: boolean
  /** For one that switches something on and off: whether that is on. */
  pressed?: boolean
  autofocus?: boolean
  /**
   * For what adds, deletes or tries out: the second half of a double click would do so again, or to the next row. Nor does
   * it take the focus back from where the first has led.
   */
  once?: boolean
  /** For one that steps a number: a held Enter goes on stepping, as a held arrow key does in its field. */
  repeats?: boolean
  id?: string
  class?: string
  onClick?(): void
}

const isHeldEnter = ({ repeat, key, target }: KeyboardEvent) =>
  repeat && key === 'Enter' && !(target as Element).matches('textarea, [data-repeats]')

// It presses once, like a held mouse button, and nothing that the focus has gone on to.
addEventListener('keydown', event => isHeldEnter(event) && event.preventDefault(), true)

interface ButtonProps extends ButtonBase {
  icon?: GlyphName
  /** Sends the form or dialog that it stands in. */
  submit?: boolean
  title?: string
  /** What a screen reader says, where several buttons read the same. */
  label?: string
  children: ComponentChildren
}

function attributes(base: string, props: ButtonBase) {
  const { kind = 'plain', small, disabled, busy, autofocus, expanded, onClick } = props
  const { once = expanded !== undefined } = props
  return {
    id: props.id,
    class: [base, kind, small && 'small', props.class].filter(Boolean).join(' '),
    disabled,
    autofocus,
    'aria-busy': busy,
    'aria-expanded': expanded,
    'aria-pressed': props.pressed,
    'data-repeats': props.repeats,
    onMouseDown: (event: MouseEvent) => once && event.detail > 1 && event.preventDefault(),
    onClick: (event: MouseEvent) =>
      busy || (once && event.detail > 1) ? event.preventDefault() : onClick?.(),
  }
}

export function Button({ icon, submit, title, label, children, ...props }: ButtonProps) {
  return (
    <button
      type={submit ? 'submit' : 'button'}
      title={title}
      aria-label={label}
      {...attributes('button', props)}
    >
      {props.busy ? <i class="spinner" /> : icon && <Glyph name={icon} />}
      {children}
    </button>
  )
}

interface IconButtonProps extends ButtonBase {
  icon: GlyphName
  /** What a screen reader says, and its tooltip unless it has a `title`. */
  label: string
  title?: string
}

export function IconButton({ icon, label, title = label, ...props }: IconButtonProps) {
  return (
    <button type="button" title={title} aria-label={label} {...attributes('icon-button', props)}>
      {props.busy ? <i class="spinner" /> : <Glyph name={icon} />}
    </button>
  )
}
