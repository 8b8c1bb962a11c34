import type { ComponentChildren } from 'preact'
import { Button } from './button.tsx'
import { Glyph, type GlyphName } from './glyph.tsx'

type EmptyStateProps = {
  title: string
  /** What to do next, or what went wrong. */
  text?: string
  /** Of the feature whose list is empty. */
  icon?: GlyphName
  /** A button for that next step. */
  children?: ComponentChildren
} & ({ state: 'loading' | 'empty' | 'nothing-found' } | { state: 'failed'; onRetry(): void })

const GLYPHS = { empty: 'tray', 'nothing-found': 'search', failed: 'warning' } as const

/** Stands where a list has nothing to show, and says why. */
export function EmptyState(props: EmptyStateProps) {
  const { state, title, text, icon, children } = props
  return (
    <div class="empty-state" data-state={state} role={state === 'failed' ? 'alert' : 'status'}>
      <span class="empty-state-mark">
        {state === 'loading' ? (
          <i class="spinner" />
        ) : (
          <Glyph name={(state === 'empty' && icon) || GLYPHS[state]} />
        )}
      </span>
      <h3>{title}</h3>
      {text && <p class="soft">{text}</p>}
      <div class="row">
        {props.state === 'failed' && (
          <Button icon="refresh" onClick={props.onRetry}>
            Try again
          </Button>
        )}
        {children}
      </div>
    </div>
  )
}
