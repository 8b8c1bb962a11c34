import { desktop } from './desktop-api.ts'

/** Our windows have no frame of their own. Opened elsewhere, a page has no window to steer and shows none. */
export function WindowButtons({ resizable = true }: { resizable?: boolean }) {
  if (!desktop) return null
  return (
    <div class="window-buttons">
      <button type="button" aria-label="Minimize" title="Minimize" onClick={desktop.windowMinimize}>
        <svg viewBox="0 0 12 12" aria-hidden="true">
          <path d="M2 6h8" />
        </svg>
      </button>
      {resizable && (
        <button type="button" aria-label="Maximize" title="Maximize" onClick={desktop.windowMaximize}>
          <svg viewBox="0 0 12 12" aria-hidden="true">
            <rect x="2" y="2" width="8" height="8" rx="1.5" />
          </svg>
        </button>
      )}
      <button type="button" class="close" aria-label="Close" title="Close" onClick={desktop.windowClose}>
        <svg viewBox="0 0 12 12" aria-hidden="true">
          <path d="m2.5 2.5 7 7m0-7-7 7" />
        </svg>
      </button>
    </div>
  )
}
