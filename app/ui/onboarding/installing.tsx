import logo from '../zintra-logo.svg'

const PROGRESS_MS = 3500

/** A moment to breathe before the dashboard; nothing is being done. */
export function runProgress(show: (percent: number) => void): Promise<void> {
  const started = performance.now()
  return new Promise(resolve => {
    function step() {
      const percent = Math.min(100, Math.round(((performance.now() - started) / PROGRESS_MS) * 100))
      show(percent)
      if (percent === 100) resolve()
      else requestAnimationFrame(step)
    }
    show(0)
    requestAnimationFrame(step)
  })
}

export function Installing({ percent }: { percent: number }) {
  return (
    <main class="installing">
      <img src={logo} alt="" width="112" height="112" />
      <h1>Installing Zintra</h1>
      <p class="soft">Preparing your first launch...</p>
      <div class="progress" role="progressbar" aria-valuenow={percent} aria-label="Setting things up">
        <i style={{ width: `${percent}%` }} />
      </div>
      <p class="progress-label">
        <span>Setting things up</span>
        <span>{percent}%</span>
      </p>
    </main>
  )
}
