import './window-buttons.css'
import { desktop } from './desktop-api.ts'

declare global {
  interface Window {
    /** Set by a shell that can't take the system's title bar off its windows. */
    hasSystemFrame?: true
  }
}

if (window.hasSystemFrame) document.documentElement.classList.add('system-frame')

const BUTTONS = [
  { name: 'Minimize', act: () => desktop!.windowMinimize(), shape: 'M2 6h8' },
  { name: 'Maximize', act: () => desktop!.windowMaximize(), shape: 'M2.5 2.5h7v7h-7z' },
  { name: 'Close', act: () => desktop!.windowClose(), shape: 'm2.5 2.5 7 7m0-7-7 7' },
]

/** For a window without a frame. Opened outside the application, a page has no window to steer. */
export function WindowButtons({ resizable = true }: { resizable?: boolean }) {
  if (!desktop || window.hasSystemFrame) return null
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
