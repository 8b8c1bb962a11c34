import { render } from 'preact'
import { Dashboard } from './dashboard.tsx'

let isBroken = true
function Broken() {
  if (isBroken) throw new Error('A feature has a fault')
  return <h1>Mended</h1>
}
addEventListener('mend', () => {
  isBroken = false
})

render(<Dashboard modules={[{ panels: { spotify: Broken, tts: () => <h1>Speech</h1> } }]} />, document.body)
