import type { ComponentChildren } from 'preact'
import type { TimerOverlaySettings } from '#contracts/settings/timer-overlay.ts'

/** What each section of the form is handed. */
export interface SectionProps {
  config: TimerOverlaySettings
  change(patch: Partial<TimerOverlaySettings>): void
}

export function Section({ title, children }: { title: string; children: ComponentChildren }) {
  return (
    <fieldset class="group timer-section">
      <legend>{title}</legend>
      {children}
    </fieldset>
  )
}

interface EntryProps {
  name: string
  /** Why Save would leave it out. */
  problem?: string
  isTarget?: boolean
  children: ComponentChildren
}

/** A gift box or a trigger. */
export function Entry({ name, problem, isTarget, children }: EntryProps) {
  return (
    <fieldset class="entry" aria-label={name} data-target={isTarget || undefined}>
      {children}
      {problem && (
        <p class="soft" role="status">
          {problem}, or this will not be saved.
        </p>
      )}
    </fieldset>
  )
}

export const NO_SECONDS = 'Set the seconds to more or less than 0'
