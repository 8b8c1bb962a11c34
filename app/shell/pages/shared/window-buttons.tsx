import { desktop } from './desktop-api.ts'

const BUTTONS = [
  { name: 'Minimize', act: () => desktop!.windowMinimize(), shape: 'M2 6h8' },
  { name: 'Maximize', act: () => desktop!.windowMaximize(), shape: 'M2.5 2.5h7v7h-7z' },
  { name: 'Close', act: () => desktop!.windowClose(), shape: 'm2.5 2.5 7 7m0-7-7 7' },
]

/** Our windows have no frame of their own. Opened elsewhere, a page has no window to steer and shows none. */
export function WindowButtons({ resizable = true }: { resizable?: boolean }) {
  if (!desktop) return null
  return (
    <div class="window-buttons">
      {BUTTONS.filter(({ name }) => resizable || name !== 'Maximize').map(({ name, act, shape }) => (
        <button type="button" key={name} title={name} aria-label={name} onClick={act}>
          <svg viewBox="0 0 12 12" aria-hidden="true">
            <path d={shape} />
          </svg>
        </button>
      ))}
    </div>
  )
}
